#include "base/json.h"

#include "base/pattern.h"

#include <cmath>

namespace {

/// The library reads, copies and writes by recursion, and no honest document is nested deeper.
bool isTooDeep(QByteArrayView utf8) {
  int depth = 0;
  bool inText = false;
  for (qsizetype i = 0; i < utf8.size(); ++i) {
    const char c = utf8[i];
    if (c == '"')
      inText = !inText;
    else if (inText)
      i += c == '\\';
    else if (c == ']' || c == '}')
      --depth;
    else if ((c == '[' || c == '{') && ++depth > 200)
      return true;
  }
  return false;
}

std::optional<Json> parseStrictly(QByteArrayView utf8) {
  Json value = Json::parse(utf8.begin(), utf8.end(), nullptr, false);
  if (value.is_discarded()) return std::nullopt;
  return std::optional<Json>(std::in_place, std::move(value));
}

QByteArray repaired(QByteArrayView utf8) {
  static const Pattern escape(
      uR"(\\\\|\\ud[89ab][0-9a-f]{2}\\ud[c-f][0-9a-f]{2}|(\\ud[89a-f][0-9a-f]{2}))",
      Pattern::IgnoreCase);
  const auto withoutLoneHalf = [](const Match& match) {
    return match.has(1) ? u"\ufffd"_qs : match.text();
  };
  return escape.replaced(QString::fromUtf8(utf8), withoutLoneHalf).toUtf8();
}

} // namespace

void to_json(Json& json, const QString& text) { json = text.toStdString(); }

void from_json(const Json& json, QString& text) { text = json::text(json); }

std::optional<Json> json::parse(QByteArrayView utf8) {
  if (isTooDeep(utf8)) return std::nullopt;
  if (auto value = parseStrictly(utf8)) return value;
  return parseStrictly(repaired(utf8));
}

std::optional<Json> json::parse(const QString& text) { return parse(text.toUtf8()); }

QByteArray json::bytes(const Json& value) {
  return QByteArray::fromStdString(value.dump(-1, ' ', false, Json::error_handler_t::replace));
}

QString json::dump(const Json& value) { return QString::fromUtf8(bytes(value)); }

const Json& json::at(const Json& object, std::string_view key) {
  static const Json null;
  if (object.is_object())
    for (const auto& [name, value] : object.get_ref<const Json::object_t&>())
      if (name == key) return value;
  return null;
}

const Json& json::at(const Json& object, const QString& key) {
  return at(object, std::string_view(key.toStdString()));
}

const Json& json::first(const Json& object, std::initializer_list<std::string_view> keys) {
  static const Json null;
  for (const auto key : keys)
    if (const Json& value = at(object, key); !value.is_null()) return value;
  return null;
}

const Json& json::array(const Json& value) {
  static const Json empty = Json::array();
  return value.is_array() ? value : empty;
}

const Json& json::object(const Json& value) {
  static const Json empty = Json::object();
  return value.is_object() ? value : empty;
}

QString json::text(const Json& value, const QString& fallback) {
  if (value.is_string()) return QString::fromStdString(value.get_ref<const std::string&>());
  return value.is_null() ? fallback : dump(value);
}

std::optional<qint64> json::integer(const Json& value) {
  if (value.is_number_integer()) return value.get<qint64>();
  if (value.is_number_float() && std::abs(value.get<double>()) < 9e18)
    return qint64(value.get<double>());
  bool ok = false;
  const qint64 parsed = value.is_string() ? text(value).toLongLong(&ok) : 0;
  return ok ? std::optional(parsed) : std::nullopt;
}

std::optional<double> json::number(const Json& value) {
  bool ok = value.is_number();
  const double parsed = ok                  ? value.get<double>()
                        : value.is_string() ? text(value).toDouble(&ok)
                                            : 0;
  return ok && std::isfinite(parsed) ? std::optional(parsed) : std::nullopt;
}

bool json::boolean(const Json& value, bool fallback) {
  return value.is_boolean() ? value.get<bool>() : fallback;
}

QStringList json::texts(const Json& value) {
  QStringList texts;
  for (const Json& element : array(value)) texts << text(element);
  return texts;
}
