#pragma once

#include <QString>
#include <variant>

/// Why something didn't work. Safe to log and to show: the detail is masked when it is made.
struct Failure {
  enum Kind {
    Refused,     ///< 401, 403, a wrong login
    Expired,     ///< a login whose subscription has ended
    Moved,       ///< to the address in `detail`, which was given no login
    NotFound,    ///< 404, 410
    Limited,     ///< 429
    Server,      ///< 5xx
    Unreachable, ///< no connection, or one that broke
    Untrusted,   ///< the server's certificate doesn't hold, and it was told nothing
    Timeout,
    Unreadable, ///< an answer, but not of the kind that was asked for
    Storage,    ///< the disk: full, locked, forbidden
    Cancelled,  ///< nobody wants the answer any more
    Other,
  };

  Failure(Kind kind, const QString& detail = {});
  /// "HTTP 401", with the kind that the status stands for.
  static Failure ofStatus(int status);

  /// The same question may well get its answer within minutes. A router without a line answers
  /// everything with a page of its own, which nobody can read as a list.
  bool isPassing() const {
    return kind == Limited || kind == Server || kind == Unreachable || kind == Untrusted ||
           kind == Timeout || kind == Unreadable;
  }

  Kind kind;
  int status = 0; ///< of HTTP; 0 when there was none
  QString detail; ///< a few English words, for the journal
};

/// A value, or the reason why there is none. `Result<>` is plain success: `return {};`.
template <class T = std::monostate> class [[nodiscard]] Result {
public:
  Result() = default;
  Result(T value) : _outcome(std::in_place_index<0>, std::move(value)) {}
  Result(Failure failure) : _outcome(std::in_place_index<1>, std::move(failure)) {}

  bool ok() const { return _outcome.index() == 0; }
  explicit operator bool() const { return ok(); }

  T& operator*() & { return std::get<0>(_outcome); }
  const T& operator*() const& { return std::get<0>(_outcome); }
  T operator*() && { return std::get<0>(std::move(_outcome)); }
  T* operator->() { return &std::get<0>(_outcome); }
  const T* operator->() const { return &std::get<0>(_outcome); }
  T valueOr(T fallback) const& { return ok() ? **this : std::move(fallback); }
  T valueOr(T fallback) && { return ok() ? std::move(**this) : std::move(fallback); }

  const Failure& failure() const { return std::get<1>(_outcome); }

private:
  std::variant<T, Failure> _outcome;
};
