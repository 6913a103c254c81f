/*
 * Reads and edits a JSON object directly in its compact text, without building a tree for it.
 * Look-ups and edits rest on findMember, which steps from key to value to the next comma and hands
 * out views into the text. Those views hold only until the text changes, so edits either work with
 * offsets or build a new text before they assign it. An object without members is stored as an
 * empty text, not as "{}", and isEmpty and the appending code depend on that.
 */
#include "media/raw_fields.h"

#include <algorithm>

namespace {

std::string_view viewOf(const QByteArray& bytes) {
  return {bytes.constData(), size_t(bytes.size())};
}

/// One member of a compact JSON object. The key is without its quotes, and still escaped.
struct Member {
  std::string_view key;
  std::string_view value;
  std::string_view whole;
};

/// The position after the string whose opening quote is at `at`.
size_t endOfString(std::string_view text, size_t at) {
  // A backslash skips the character behind it, so an escaped quote does not end the string.
  // Without a closing quote the result is the text's size.
  for (++at; at < text.size(); ++at) {
    if (text[at] == '"') return at + 1;
    if (text[at] == '\\') ++at;
  }
  return text.size();
}

size_t endOfValue(std::string_view text, size_t at) {
  int depth = 0;
  while (at < text.size()) {
    const char c = text[at];
    // Only a comma or brace outside nested values ends the value. Strings are jumped over whole,
    // so brackets inside them do not change the depth.
    if (depth == 0 && (c == ',' || c == '}')) break;
    if (c == '{' || c == '[') ++depth;
    if (c == '}' || c == ']') --depth;
    at = c == '"' ? endOfString(text, at) : at + 1;
  }
  return at;
}

/// Shows the members to `visit` until it answers true, and gives that member.
template <typename Visit> std::optional<Member> findMember(std::string_view object, Visit visit) {
  for (size_t at = 1; at < object.size() && object[at] == '"';) {
    // Compact text has the colon right behind the key. In {"a":1,"b":2} the first key starts at 1,
    // colon is 4 and end is 6, which gives key a, value 1 and the next key at 7.
    const size_t colon = endOfString(object, at);
    const size_t end = endOfValue(object, colon + 1);
    // Even the last value has a closing brace behind it, so reaching the end means the text was
    // cut off, and the partial member is not shown.
    if (end >= object.size()) break;
    const Member member{.key = object.substr(at + 1, colon - at - 2),
                        .value = object.substr(colon + 1, end - colon - 1),
                        .whole = object.substr(at, end - at)};
    if (visit(member)) return member;
    at = end + 1;
  }
  return std::nullopt;
}

std::optional<Member> memberNamed(std::string_view object, std::string_view key) {
  return findMember(object, [key](const Member& member) { return member.key == key; });
}

/// Leaves the text, and so its sharing, alone when nothing is to be removed.
template <typename Unwanted> void removeMembers(QByteArray& object, Unwanted unwanted) {
  if (!findMember(viewOf(object), [&](const Member& member) { return unwanted(member.key); }))
    return;
  // The kept members are copied into a separate string, because the views still point into
  // `object` until it is assigned below.
  std::string kept;
  // Answering false makes the walk go on to the last member. Removing b from {"a":1,"b":2,"c":3}
  // gives {"a":1,"c":3}.
  findMember(viewOf(object), [&](const Member& member) {
    if (!unwanted(member.key)) (kept += kept.empty() ? '{' : ',') += member.whole;
    return false;
  });
  object = kept.empty() ? QByteArray() : QByteArray::fromStdString(kept += '}');
}

std::string encoded(const Json& value) {
  // The indent of -1 gives the compact form that findMember needs. Invalid UTF-8 is replaced,
  // where the default handler would throw.
  return value.dump(-1, ' ', false, Json::error_handler_t::replace);
}

Json decoded(std::string_view text) { return json::parse(QByteArrayView(text)).value_or(Json()); }

QString textOfEncoded(std::string_view value) {
  if (value.empty()) return {};
  // A string without a backslash has nothing to unescape, so cutting off its quotes is enough and
  // no parser runs.
  if (value.size() >= 2 && value.front() == '"' && value.find('\\') == std::string_view::npos)
    return QString::fromUtf8(value.data() + 1, qsizetype(value.size()) - 2);
  // Plain digits and dots are shown as written. Other values, such as -1, true or an escaped
  // string, go through the parser.
  if (value.find_first_not_of("0123456789.") == std::string_view::npos)
    return QString::fromLatin1(QByteArrayView(value));
  return json::text(decoded(value));
}

void appendEscaped(std::string& out, char c) {
  constexpr std::string_view hex = "0123456789abcdef";
  if (c == '"' || c == '\\')
    (out += '\\') += c;
  else if (uchar(c) < 0x20)
    ((out += "\\u00") += hex[uchar(c) >> 4]) += hex[uchar(c) & 15];
  else
    out += c;
}

} // namespace

void appendJsonString(std::string& out, std::string_view utf8) {
  out += '"';
  const auto isPlain = [](char c) { return uchar(c) >= 0x20 && c != '"' && c != '\\'; };
  if (std::ranges::all_of(utf8, isPlain))
    out += utf8;
  else
    for (const char c : utf8) appendEscaped(out, c);
  out += '"';
}

void appendJsonString(std::string& out, QStringView text) {
  const auto isPlain = [](QChar c) { return c >= u' ' && c < u'\x80' && c != u'"' && c != u'\\'; };
  // The short way below writes one byte for each character, which holds for ASCII alone; other
  // text takes the UTF-8 overload.
  if (!std::ranges::all_of(text, isPlain)) return appendJsonString(out, viewOf(text.toUtf8()));
  const size_t start = out.size();
  // Filling with quotes puts both of them in place at once; the characters then overwrite what
  // lies between. A text of 3 adds 5 bytes.
  out.resize(start + size_t(text.size()) + 2, '"');
  std::ranges::transform(text, out.data() + start + 1, [](QChar c) { return char(c.unicode()); });
}

RawFields::RawFields(const Json& object) {
  if (object.is_object() && !object.empty()) _text = QByteArray::fromStdString(encoded(object));
}

RawFields RawFields::fromText(QByteArray compactObject) {
  RawFields fields;
  // "{}" fails this test as well, so an object without members ends up as the empty text.
  if (compactObject.startsWith("{\"")) fields._text = std::move(compactObject);
  return fields;
}

QString RawFields::text(std::string_view key) const { return textOfEncoded(find(key)); }

QString RawFields::firstText(std::initializer_list<std::string_view> keys,
                             const QString& fallback) const {
  // The order of `keys` decides, not that of the members. A present but empty string still counts,
  // as its JSON text is two quotes long.
  for (const std::string_view key : keys)
    if (const std::string_view value = find(key); !value.empty()) return textOfEncoded(value);
  return fallback;
}

Json RawFields::value(std::string_view key) const {
  const std::string_view value = find(key);
  return value.empty() ? Json() : decoded(value);
}

void RawFields::set(std::string_view key, const Json& value) { setEncoded(key, encoded(value)); }

void RawFields::setText(std::string_view key, QStringView value) {
  std::string text;
  appendJsonString(text, value);
  setEncoded(key, text);
}

void RawFields::remove(std::initializer_list<std::string_view> keys) {
  removeMembers(_text, [keys](std::string_view key) { return std::ranges::count(keys, key) > 0; });
}

void RawFields::keepOnly(std::span<const std::string_view> keys) {
  removeMembers(_text, [keys](std::string_view key) { return std::ranges::count(keys, key) == 0; });
}

Json RawFields::toJson() const {
  Json object = isEmpty() ? Json() : decoded(viewOf(_text));
  // The whole text must parse here, so damaged text gives an empty object even where find still
  // reads its first members.
  return object.is_object() ? object : Json::object();
}

std::string_view RawFields::find(std::string_view key) const {
  const auto member = memberNamed(viewOf(_text), key);
  return member && member->value != "null" ? member->value : std::string_view();
}

void RawFields::setEncoded(std::string_view key, std::string_view value) {
  // This look-up also finds a member that is null, which find hides, so setting it replaces the
  // null in its place and adds no second member.
  if (const auto old = memberNamed(viewOf(_text), key)) {
    _text.replace(old->value.data() - _text.constData(), qsizetype(old->value.size()),
                  QByteArrayView(value));
    return;
  }
  // Adding b with 2 to {"a":1} joins the head {"a":1 without its brace and the tail ,"b":2} to one
  // text. With no fields the tail brings the opening brace itself.
  std::string tail(1, isEmpty() ? '{' : ',');
  appendJsonString(tail, key);
  ((tail += ':') += value) += '}';
  const QByteArrayView head = QByteArrayView(_text).chopped(isEmpty() ? 0 : 1);
  QByteArray longer;
  longer.reserve(head.size() + qsizetype(tail.size()));
  _text = std::move(longer.append(head).append(QByteArrayView(tail)));
}

RawFields::Index::Index(const RawFields& fields) {
  findMember(viewOf(fields._text), [this](const Member& member) {
    // These are views into the text of `fields`, so that text must stay unchanged while the index
    // is in use. Leaving nulls out here makes them absent for firstText.
    if (member.value != "null") _values.emplace_back(member.key, member.value);
    return false;
  });
}

QString RawFields::Index::firstText(std::initializer_list<std::string_view> keys,
                                    const QString& fallback) const {
  for (const std::string_view wanted : keys)
    for (const auto& [key, value] : _values)
      if (key == wanted) return textOfEncoded(value);
  return fallback;
}
