#pragma once

#include <QString>
#include <iterator>

/// Random choices that are the same on every machine and in every run.
class Dice {
public:
  explicit Dice(quint64 seed) : _state(seed) {}
  explicit Dice(const QString& seed) {
    for (const QChar letter : seed) _state = (_state ^ letter.unicode()) * 0x100000001b3;
  }

  /// From 0 to `count` - 1.
  int below(qsizetype count) { return int(roll() % quint64(count)); }
  /// Both ends included.
  int between(int low, int high) { return low + below(high - low + 1); }
  double real(double low = 0, double high = 1) {
    return low + (high - low) * below(1'000'000) / 1'000'000;
  }
  bool oneIn(int count) { return below(count) == 0; }
  auto pick(const auto& list) { return list[below(qsizetype(std::size(list)))]; }

private:
  /// SplitMix64.
  quint64 roll() {
    quint64 bits = _state += 0x9e3779b97f4a7c15;
    bits = (bits ^ bits >> 30) * 0xbf58476d1ce4e5b9;
    bits = (bits ^ bits >> 27) * 0x94d049bb133111eb;
    return bits ^ bits >> 31;
  }

  quint64 _state = 0xcbf29ce484222325;
};
