#include "base/json_array_elements.h"

void JsonArrayElements::feed(std::string_view chunk) {
  size_t at = _state == State::Before ? skipToArray(chunk) : 0;
  size_t start = 0;
  while (_state == State::Inside && at < chunk.size()) {
    if (_inString) {
      at = skipString(chunk, at);
      continue;
    }
    const char c = chunk[at++];
    if (c == '"') {
      _inString = true;
    } else if (c == '[' || c == '{') {
      if (_depth++ == 0) start = at - 1;
    } else if ((c == ']' || c == '}') && _depth > 0) {
      if (--_depth == 0) deliver(chunk.substr(start, at - start));
    } else if (c == ']') {
      _state = State::Complete;
    }
  }
  if (_depth > 0) _carry += chunk.substr(start);
}

size_t JsonArrayElements::skipToArray(std::string_view chunk) {
  constexpr std::string_view blanksAndByteOrderMark = "\t\n\r \xEF\xBB\xBF";
  const size_t first = chunk.find_first_not_of(blanksAndByteOrderMark);
  if (first == std::string_view::npos) return chunk.size();
  _state = chunk[first] == '[' ? State::Inside : State::NotAnArray;
  return first + 1;
}

size_t JsonArrayElements::skipString(std::string_view chunk, size_t at) {
  if (_escaped) ++at;
  while (at < chunk.size() && chunk[at] != '"') at += chunk[at] == '\\' ? 2 : 1;
  _escaped = at > chunk.size();
  _inString = at >= chunk.size();
  return at + 1;
}

void JsonArrayElements::deliver(std::string_view lastPiece) {
  if (_carry.empty()) return _onElement(lastPiece);
  _onElement(_carry += lastPiece);
  _carry.clear();
}
