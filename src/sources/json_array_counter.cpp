/*
 * Scans JSON text byte by byte and keeps its state between calls, so a chunk may end anywhere,
 * even after a backslash.
 */
#include "sources/json_array_counter.h"

void JsonArrayCounter::feed(QByteArrayView bytes) {
  for (const char byte : bytes) {
    if (_inText) {
      _inText = _escaped || byte != '"';
      _escaped = !_escaped && byte == '\\';
    } else if (byte == ']' || byte == '}') {
      --_depth;
    } else if (byte == ',') {
      // In [1,[2,3]] just the first comma is at depth 1, so count() gives 2.
      _commas += _depth == 1;
    } else if (uchar(byte) > ' ') {
      if (!_opening && uchar(byte) < 0x80) _opening = byte; // a byte order mark is passed over
      _sawElement |= _depth == 1;
      _inText = byte == '"';
      _depth += byte == '[' || byte == '{';
    }
  }
}
