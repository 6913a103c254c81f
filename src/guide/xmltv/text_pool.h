#pragma once

#include <memory_resource>
#include <string_view>
#include <unordered_set>

/// Keeps each different text once. Guides repeat themselves: series, reruns, and the same channel
/// in several qualities.
class TextPool {
public:
  /// Lives as long as the pool. Equal texts have the same address.
  const std::string_view* keep(std::string_view text) {
    if (const auto known = _texts.find(text); known != _texts.end()) return &*known;
    char* const copy = static_cast<char*>(_memory.allocate(text.size() + 1, 1));
    return &*_texts.emplace(copy, text.copy(copy, text.size())).first;
  }

private:
  std::pmr::monotonic_buffer_resource _memory;
  std::pmr::unordered_set<std::string_view> _texts{&_memory};
};
