/*
 * Takes apart and puts together addresses that may carry request headers, as in
 * "address|Name=value&Name=value" with percent-encoded values. `bare`, `headersOf` and
 * `withHeaders` find the dividing bar through the same function, so they agree on where the
 * address ends. The rest recognises schemes, escapes parts, splits lists and adds queries.
 */
#include "base/address.h"

#include "base/pattern.h"

#include <QUrl>

#include <algorithm>

namespace {

/// Where the headers begin: at the "|". A bar in the address itself is followed by no "name=".
qsizetype endOfBare(QStringView address) {
  static const Pattern start(uR"(\|[A-Za-z][\w-]*=)");
  if (!address.contains(u'|')) return address.size();
  const Match found = start.match(address);
  return found ? found.start() : address.size();
}

/// The rest is the connection's own business, such as "Host" and "Range", or no header at all.
bool isPlayersHeader(QStringView name) {
  static const Pattern allowed(
      uR"(^(User-Agent|Referer|Origin|Cookie|Authorization|Accept-Language|X-[\w-]+)$)",
      Pattern::IgnoreCase);
  return allowed.test(name);
}

} // namespace

bool Address::isHttp(QStringView address) {
  static const Pattern scheme(u"^https?://", Pattern::IgnoreCase);
  return scheme.test(address);
}

bool Address::isStream(QStringView address) {
  static const Pattern scheme(u"^(https?|rtmps?|rtsp|rtp|udp|mms|srt)://", Pattern::IgnoreCase);
  return scheme.test(address);
}

QString Address::encoded(const QString& component) {
  // These five stay as they are, as in JavaScript's `encodeURIComponent`.
  return QString::fromLatin1(QUrl::toPercentEncoding(component, "!*'()"));
}

QString Address::inPath(QString segment) {
  static const Pattern looksEscaped(u"%(?=[0-9A-Fa-f]{2})");
  // Must come first, or the escapes added below would be escaped again. "a%20b#1" becomes
  // "a%2520b%231", while the sign in "100%" stays.
  segment = looksEscaped.replaced(segment, u"%25");
  return segment.replace(u'#', u"%23"_qs).replace(u'?', u"%3F"_qs).replace(u'/', u"%2F"_qs);
}

QString Address::bare(const QString& address) {
  const qsizetype end = endOfBare(address);
  return end == address.size() ? address : address.first(end);
}

Address::Headers Address::headersOf(const QString& address) {
  Headers headers;
  // Starts with the bar, or is empty without headers; `mid` below allows for both.
  const QStringView written = QStringView(address).sliced(endOfBare(address));
  for (const QStringView field : written.mid(1).split(u'&', Qt::SkipEmptyParts)) {
    const qsizetype equals = field.indexOf(u'=');
    // A field without "=" gets an empty name, which `isPlayersHeader` turns down.
    QStringView name = field.first(std::max<qsizetype>(equals, 0));
    if (name.compare(u"Referrer", Qt::CaseInsensitive) == 0) name = u"Referer";
    const QByteArray value = QByteArray::fromPercentEncoding(field.sliced(equals + 1).toUtf8());
    // Looks at the decoded value, where "%0D%0A" has become a line break that would end the
    // header. Without `uchar`, UTF-8 bytes could count as negative and be taken for control
    // characters.
    const bool isPlain = std::ranges::none_of(
        value, [](char letter) { return uchar(letter) < ' ' || letter == '\x7F'; });
    if (isPlain && !value.isEmpty() && isPlayersHeader(name))
      headers.append({name.toLatin1(), value});
  }
  return headers;
}

QString Address::withHeaders(const QString& address, const Headers& headers) {
  QStringList fields;
  for (auto header = headers.begin(); header != headers.end(); ++header) {
    // Of headers with the same name in any case, the last one stays.
    const bool isReplaced = std::any_of(header + 1, headers.end(), [&](const auto& later) {
      return later.first.compare(header->first, Qt::CaseInsensitive) == 0;
    });
    if (!isReplaced)
      fields << QString::fromLatin1(header->first) + u'=' +
                    encoded(QString::fromUtf8(header->second));
  }
  return fields.isEmpty() ? bare(address) : bare(address) + u'|' + fields.join(u'&');
}

QStringList Address::listed(const QString& addresses) {
  static const Pattern separator(uR"(\s*,\s*(?=https?://)|\s+)", Pattern::IgnoreCase);
  QStringList found = separator.split(addresses.trimmed());
  found.removeIf([](const QString& address) { return !isHttp(address); });
  return found;
}

QString Address::withQuery(const QString& base, const Query& query) {
  QString whole = base;
  // Looks at the text grown so far: the first pair adds the "?", and later ones find it and take
  // "&".
  for (const auto& [name, value] : query)
    whole += (whole.contains(u'?') ? u'&' : u'?') + encoded(name) + u'=' + encoded(value);
  return whole;
}
