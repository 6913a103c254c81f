#pragma once

#include <functional>
#include <string>
#include <string_view>

/// Cuts a JSON array into its elements while it arrives in chunks of any size.
///
/// It only follows strings and the depth of brackets, and validates nothing. Objects and arrays
/// are handed on; other elements are skipped. One instance serves one document.
class JsonArrayElements {
public:
  /// The bytes are valid during the call only.
  using Callback = std::function<void(std::string_view element)>;

  explicit JsonArrayElements(Callback onElement) : _onElement(std::move(onElement)) {}

  void feed(std::string_view chunk);

  /// The opening bracket was seen.
  bool isArray() const { return _state == State::Inside || complete(); }
  /// The closing bracket was seen.
  bool complete() const { return _state == State::Complete; }

private:
  enum class State { Before, Inside, Complete, NotAnArray };

  [[nodiscard]] size_t skipToArray(std::string_view chunk);
  size_t skipString(std::string_view chunk, size_t at);
  void deliver(std::string_view lastPiece);

  Callback _onElement;
  State _state = State::Before;
  size_t _depth = 0;
  bool _inString = false;
  bool _escaped = false;
  std::string _carry; ///< The beginning of an element that started in an earlier chunk.
};
