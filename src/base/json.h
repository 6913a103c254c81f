#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>
#include <nlohmann/json.hpp>
#include <optional>

/// JSON that keeps its member order and tells whole numbers from decimal ones.
/// Mind `Json x{y}`: braces make an array. Read outside data only through the functions below,
/// which never throw, whatever the type.
using Json = nlohmann::ordered_json;

void to_json(Json& json, const QString& text);
void from_json(const Json& json, QString& text);

namespace json {

/// None when it isn't JSON. A byte-order mark, broken UTF-8 and half an emoji get through.
std::optional<Json> parse(QByteArrayView utf8);
std::optional<Json> parse(const QString& text);
inline std::optional<Json> parse(const QByteArray& utf8) { return parse(QByteArrayView(utf8)); }
inline std::optional<Json> parse(const char* utf8) { return parse(QByteArrayView(utf8)); }
/// Compact.
QByteArray bytes(const Json& value);
QString dump(const Json& value);

/// The member, or null when `object` lacks it or is no object.
const Json& at(const Json& object, std::string_view key);
const Json& at(const Json& object, const QString& key);
inline const Json& at(const Json& object, const char* key) {
  return at(object, std::string_view(key));
}
/// The first of these members that is not null.
const Json& first(const Json& object, std::initializer_list<std::string_view> keys);
/// The value when it is of that type, else an empty one.
const Json& array(const Json& value);
const Json& object(const Json& value);

/// The text form: a text itself, a number's digits, "true"; `fallback` for null.
QString text(const Json& value, const QString& fallback = {});
/// A number (cut to a whole one), or a text that holds a whole number.
std::optional<qint64> integer(const Json& value);
/// A finite number, or a text that holds one.
std::optional<double> number(const Json& value);
/// `fallback` unless the value is true or false.
bool boolean(const Json& value, bool fallback = false);
/// The text forms of an array's elements.
QStringList texts(const Json& value);

} // namespace json
