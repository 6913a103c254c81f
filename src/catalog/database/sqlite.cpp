#include "catalog/database/sqlite.h"

#include <QStringList>
#include <sqlite3.h>

namespace {

constexpr int busyTimeoutMs = 5000;

void lowerCase(sqlite3_context* context, int, sqlite3_value** arguments) {
  const auto* const text = reinterpret_cast<const char*>(sqlite3_value_text(arguments[0]));
  if (!text) return sqlite3_result_null(context);
  const QByteArray lower = QString::fromUtf8(text).toLower().toUtf8();
  sqlite3_result_text(context, lower.constData(), int(lower.size()), SQLITE_TRANSIENT);
}

Failure::Kind kindOf(int code) {
  switch (code) {
  case SQLITE_FULL:
  case SQLITE_IOERR:
  case SQLITE_CANTOPEN:
  case SQLITE_READONLY:
  case SQLITE_PERM:
  case SQLITE_BUSY: return Failure::Storage;
  default: return Failure::Other;
  }
}

} // namespace

Sql Sql::repeated(const char* term, const char* separator, const QStringList& values) {
  Sql sql;
  for (const QString& value : values) {
    if (!sql.isEmpty()) sql._text += separator;
    sql += Sql(term, {value});
  }
  return sql;
}

Sql& Sql::operator+=(const Sql& more) {
  _text += more._text;
  _values.insert(_values.end(), more._values.begin(), more._values.end());
  return *this;
}

Statement::Statement(Sqlite& db, sqlite3_stmt* handle)
    : _db(&db), _handle(handle, sqlite3_finalize) {}

bool Statement::next() {
  if (_db->hasFailed()) return false;
  const int code = sqlite3_step(_handle.get());
  _db->check(code);
  return code == SQLITE_ROW;
}

void Statement::runBound() {
  while (next()) {
  }
  sqlite3_reset(_handle.get());
  _bound = 0;
}

void Statement::bind(qint64 value) {
  _db->check(sqlite3_bind_int64(_handle.get(), ++_bound, value));
}

void Statement::bind(double value) {
  _db->check(sqlite3_bind_double(_handle.get(), ++_bound, value));
}

void Statement::bind(const QString& text) {
  const QByteArray utf8 = text.toUtf8();
  _db->check(sqlite3_bind_text(_handle.get(), ++_bound, utf8.constData(), int(utf8.size()),
                               SQLITE_TRANSIENT));
}

void Statement::bind(const std::string& utf8) {
  _db->check(
      sqlite3_bind_text(_handle.get(), ++_bound, utf8.data(), int(utf8.size()), SQLITE_STATIC));
}

void Statement::bindNull() { _db->check(sqlite3_bind_null(_handle.get(), ++_bound)); }

qint64 Statement::integer(int column) const { return sqlite3_column_int64(_handle.get(), column); }

std::optional<double> Statement::real(int column) const {
  if (sqlite3_column_type(_handle.get(), column) == SQLITE_NULL) return std::nullopt;
  return sqlite3_column_double(_handle.get(), column);
}

QString Statement::text(int column) const { return QString::fromUtf8(bytes(column)); }

QByteArrayView Statement::bytes(int column) const {
  const unsigned char* const text = sqlite3_column_text(_handle.get(), column);
  return {text, sqlite3_column_bytes(_handle.get(), column)};
}

Sqlite::Sqlite(const QString& path, Mode mode) {
  const int access =
      mode == Mode::ReadOnly ? SQLITE_OPEN_READONLY : SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE;
  check(
      sqlite3_open_v2(path.toUtf8().constData(), &_handle, access | SQLITE_OPEN_NOMUTEX, nullptr));
  if (hasFailed()) return;
  check(sqlite3_busy_timeout(_handle, busyTimeoutMs));
  check(sqlite3_create_function(_handle, "LOWER", 1, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr,
                                lowerCase, nullptr, nullptr));
}

Sqlite::~Sqlite() { sqlite3_close(_handle); }

void Sqlite::runScript(const char* script) {
  if (!hasFailed()) check(sqlite3_exec(_handle, script, nullptr, nullptr, nullptr));
}

void Sqlite::run(const Sql& sql) { prepare(sql).runBound(); }

Statement Sqlite::prepare(const Sql& sql) {
  sqlite3_stmt* handle = nullptr;
  if (!hasFailed()) check(sqlite3_prepare_v2(_handle, sql._text.c_str(), -1, &handle, nullptr));
  Statement statement(*this, handle);
  for (const Sql::Value& value : sql._values)
    std::visit([&](const auto& typed) { statement.bind(typed); }, value);
  return statement;
}

qint64 Sqlite::integer(const Sql& sql) {
  Statement row = prepare(sql);
  return row.next() ? row.integer(0) : 0;
}

QString Sqlite::text(const Sql& sql) {
  Statement row = prepare(sql);
  return row.next() ? row.text(0) : QString();
}

Result<> Sqlite::outcome() {
  if (_handle && !sqlite3_get_autocommit(_handle))
    sqlite3_exec(_handle, "ROLLBACK", nullptr, nullptr, nullptr);
  if (!_failure) return {};
  return *std::exchange(_failure, std::nullopt);
}

void Sqlite::check(int code) {
  if (code == SQLITE_OK || code == SQLITE_ROW || code == SQLITE_DONE || hasFailed()) return;
  _damaged |= code == SQLITE_CORRUPT || code == SQLITE_NOTADB;
  _failure.emplace(kindOf(code), QString::fromUtf8(sqlite3_errmsg(_handle)));
}

void Sqlite::defineTest(const char* name, bool (*test)(const QString&)) {
  if (hasFailed()) return;
  const auto call = [](sqlite3_context* context, int, sqlite3_value** arguments) {
    const auto* text = reinterpret_cast<const char*>(sqlite3_value_text(arguments[0]));
    const auto defined = reinterpret_cast<decltype(test)>(sqlite3_user_data(context));
    sqlite3_result_int(context, defined(QString::fromUtf8(text)));
  };
  check(sqlite3_create_function(_handle, name, 1, SQLITE_UTF8 | SQLITE_DETERMINISTIC,
                                reinterpret_cast<void*>(test), call, nullptr, nullptr));
}

void Sqlite::defineTest(const char* name, bool (*test)(QByteArrayView, QByteArrayView)) {
  if (hasFailed()) return;
  const auto call = [](sqlite3_context* context, int, sqlite3_value** arguments) {
    const auto bytes = [&](int place) {
      const unsigned char* const text = sqlite3_value_text(arguments[place]);
      return QByteArrayView(text, sqlite3_value_bytes(arguments[place]));
    };
    const auto defined = reinterpret_cast<decltype(test)>(sqlite3_user_data(context));
    sqlite3_result_int(context, defined(bytes(0), bytes(1)));
  };
  check(sqlite3_create_function(_handle, name, 2, SQLITE_UTF8 | SQLITE_DETERMINISTIC,
                                reinterpret_cast<void*>(test), call, nullptr, nullptr));
}
