#pragma once

#include "base/result.h"

#include <QByteArray>
#include <QString>

#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;
class Sqlite;

/// SQL text that grows together with its parameters. Outside text only ever goes into those.
class Sql {
public:
  using Value = std::variant<qint64, double, QString>;

  Sql() = default;
  Sql(const char* text, std::vector<Value> values = {}) // NOLINT(google-explicit-constructor)
      : _text(text), _values(std::move(values)) {}
  /// `term`, which has one "?", once for each value, with `separator` between.
  static Sql repeated(const char* term, const char* separator, const QStringList& values);

  bool isEmpty() const { return _text.empty(); }
  Sql& operator+=(const Sql& more);
  friend Sql operator+(Sql sql, const Sql& more) { return std::move(sql += more); }

private:
  friend class Sqlite;
  std::string _text;
  std::vector<Value> _values;
};

/// A prepared statement. It must not outlive its connection.
class Statement {
public:
  /// Moves to the next row; false at the end, and after any failure of the connection.
  [[nodiscard]] bool next();
  /// Runs with these parameters, and is ready to run again. UTF-8 texts are not copied.
  template <class... Values> void run(const Values&... values) {
    (bind(values), ...);
    runBound();
  }
  /// The two halves of `run`. Texts must live until `runBound` returns.
  void bind(qint64 value);
  void bind(int value) { bind(qint64(value)); }
  void bind(double value);
  void bind(const QString& text);
  void bind(const std::string& utf8);
  template <class T> void bind(const std::optional<T>& value) { value ? bind(*value) : bindNull(); }
  void runBound();

  qint64 integer(int column) const;
  std::optional<double> real(int column) const;
  QString text(int column) const;
  /// Valid until the next row.
  QByteArrayView bytes(int column) const;

private:
  friend class Sqlite;
  Statement(Sqlite& db, sqlite3_stmt* handle);
  void bindNull();

  Sqlite* _db;
  std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> _handle;
  int _bound = 0;
};

/// One connection, for one thread at a time. Its `LOWER` knows all of Unicode.
///
/// The first failure sticks: later statements do nothing and find no rows, until `outcome` hands
/// the failure over. So a sequence of statements is written straight, and judged once at its end.
class Sqlite {
public:
  enum class Mode { ReadOnly, ReadWrite };

  Sqlite(const QString& path, Mode mode);
  ~Sqlite();
  Q_DISABLE_COPY_MOVE(Sqlite)

  /// Lets statements call `name(text)`. No statement may be running.
  void defineTest(const char* name, bool (*test)(const QString& text));
  /// The same for `name(text, other)`, in UTF-8: for tests that run on every row.
  void defineTest(const char* name, bool (*test)(QByteArrayView text, QByteArrayView other));

  /// Any number of statements without parameters.
  void runScript(const char* script);
  void run(const Sql& sql);
  Statement prepare(const Sql& sql);
  /// The first column of the first row; 0 or empty when there is no row.
  qint64 integer(const Sql& sql);
  QString text(const Sql& sql);

  bool hasFailed() const { return _failure.has_value(); }
  /// The file turned out to be corrupt, or no database at all.
  bool isDamaged() const { return _damaged; }
  /// Rolls back a transaction that was not committed, and hands the failure over.
  Result<> outcome();
  template <class T> Result<T> outcome(T value) {
    if (const Result<> result = outcome(); !result) return result.failure();
    return value;
  }

private:
  friend class Statement;
  /// Notes the code if it is a failure.
  void check(int code);

  sqlite3* _handle = nullptr;
  std::optional<Failure> _failure;
  bool _damaged = false;
};
