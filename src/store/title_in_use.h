#pragma once

#include "base/waiting.h"

/// For a page or a player, which knows its title by the provider's id as long as it is open. A list
/// with which that id may become another title's waits until nobody has one.
class TitleInUse {
public:
  TitleInUse() { ++_count; }
  ~TitleInUse() {
    if (--_count == 0) std::exchange(_none, {}).resolve();
  }
  Q_DISABLE_COPY_MOVE(TitleInUse)

  static QCoro::Task<> none() {
    while (_count > 0) co_await Pending(_none);
  }

private:
  static inline int _count = 0;
  static inline Pending<> _none;
};
