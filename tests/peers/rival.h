#pragma once

#include "base/http.h"
#include "base/waiting.h"

/// Somebody in another room. Like a stubborn player he asks again whenever his stream is cut, after
/// a short rest.
class Rival {
public:
  explicit Rival(QString url, Millis rest = 100ms) : _rest(rest) {
    detach(watch(std::move(url), _life.now()));
  }

  int cuts() const { return _cuts; }
  /// From now on he takes a cut for an answer.
  void giveIn() { _insists = false; }

private:
  QCoro::Task<> watch(QString url, std::function<bool()> isHere) {
    do {
      HttpStream stream({.url = url, .timeout = 0s});
      bool isServed = bool(co_await stream.head());
      while (isServed && isHere()) {
        const auto piece = co_await stream.read();
        isServed = piece && !piece->isEmpty();
      }
      if (!isHere()) co_return;
      ++_cuts;
      co_await delay(_rest);
    } while (isHere() && _insists);
  }

  const Millis _rest;
  int _cuts = 0;
  bool _insists = true;
  Turn _life;
};
