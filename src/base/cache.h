#pragma once

#include "base/bounded_map.h"

/// Rules for how long a `Cache` keeps an answer. Any function of the answer is one.
namespace Keep {

constexpr Millis always = Millis::max();
constexpr Millis never = 0ms;

/// Every answer alike.
inline auto all(Millis span) {
  return [span](const auto&) { return span; };
}
/// For a `Result` or an optional: what worked for one span, a failure for another.
inline auto results(Millis span, Millis failures = never) {
  return [=](const auto& answer) { return answer ? span : failures; };
}

} // namespace Keep

/// Answers by key: bounded (the oldest key goes first), each kept as long as a rule says, and asked
/// only once however many callers wait. One thread only; who waits may outlive the cache.
///
///     Cache<QString, Result<Person>> _people{40, Keep::results(Keep::always, 60s)};
///     co_return co_await _people.get(id, [&] { return fetchPerson(id); });
template <class Key, class Value> class Cache {
public:
  using Rule = std::function<Millis(const Value&)>;

  explicit Cache(qsizetype most, Rule rule = Keep::all(Keep::always))
      : _kept(most), _rule(std::move(rule)) {}

  /// What is kept; else the answer that is under way; else that of the task which `start` gives.
  /// `start` is called at once or not at all.
  template <class Start> QCoro::Task<Value> get(const Key& key, Start&& start) {
    if (const Value* kept = find(key)) return ready(*kept);
    return refresh(key, std::forward<Start>(start));
  }

  /// Like `get`, whatever is kept. An answer that the rule doesn't keep leaves the older one.
  template <class Start> QCoro::Task<Value> refresh(const Key& key, Start&& start) {
    if (const auto flight = _flights.value(key)) return asTask(*flight);
    const auto flight = std::make_shared<Pending<Value>>();
    _flights.insert(key, flight);
    const auto isCurrent = [this, key, flight, alive = _life.now()] {
      return alive() && _flights.value(key) == flight;
    };
    whenDone(
        start(),
        [this, key, flight, isCurrent](Value answer) {
          if (isCurrent()) put(key, answer);
          flight->resolve(std::move(answer));
        },
        [this, key, flight, isCurrent](std::exception_ptr error) {
          if (isCurrent()) _flights.remove(key);
          flight->fail(std::move(error));
        });
    return asTask(*flight);
  }

  /// Null when nothing is kept, or it has expired. Valid until the next change.
  const Value* find(const Key& key) const {
    const Kept* kept = _kept.find(key);
    return kept && Clock::steady() - kept->since < kept->span ? &kept->value : nullptr;
  }
  bool isUnderWay(const Key& key) const { return _flights.contains(key); }

  // After these three, an answer that was under way still reaches its callers, but isn't kept.

  void put(const Key& key, Value value) {
    _flights.remove(key);
    if (const Millis span = _rule(value); span > Keep::never)
      _kept.put(key, {std::move(value), Clock::steady(), span});
  }
  void remove(const Key& key) {
    _flights.remove(key);
    _kept.remove(key);
  }
  void clear() {
    _flights.clear();
    _kept.clear();
  }

private:
  struct Kept {
    Value value;
    Millis since{};
    Millis span{};
  };

  static QCoro::Task<Value> ready(Value value) { co_return value; }

  BoundedMap<Key, Kept> _kept;
  QHash<Key, std::shared_ptr<Pending<Value>>> _flights;
  Rule _rule;
  Turn _life;
};
