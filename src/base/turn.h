#pragma once

#include <memory>

/// Says, after a wait, whether the work that waited is still wanted.
/// A newer turn ends the older ones; so does the end of the owner.
///
///     const auto wanted = _selection.next();
///     const auto channels = co_await _catalog.channels(category);
///     if (!wanted()) co_return;
class Turn {
public:
  Turn() = default;
  Turn(const Turn&) = delete;
  Turn& operator=(const Turn&) = delete;

  /// Joins the current turn.
  [[nodiscard]] auto now() const {
    return [seen = std::weak_ptr<int>(_count), mine = *_count] {
      const auto count = seen.lock();
      return count && *count == mine;
    };
  }
  /// Ends the current turn and begins the next.
  [[nodiscard]] auto next() {
    end();
    return now();
  }
  void end() { ++*_count; }

private:
  std::shared_ptr<int> _count = std::make_shared<int>(0);
};
