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
  [[nodiscard]] bool isArray() const { return _state == State::inside || complete(); }
  /// The closing bracket was seen.
  [[nodiscard]] bool complete() const { return _state == State::complete; }

private:
  enum class State { before, inside, complete, notAnArray };

  [[nodiscard]] size_t skipToArray(std::string_view chunk);
  [[nodiscard]] size_t skipString(std::string_view chunk, size_t at);
  void deliver(std::string_view lastPiece);

  Callback _onElement;
  State _state = State::before;
  size_t _depth = 0;
  bool _inString = false;
  bool _escaped = false;
  std::string _carry; ///< The beginning of an element that started in an earlier chunk.
};
