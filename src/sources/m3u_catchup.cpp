#include "sources/m3u_catchup.h"

#include "base/address.h"
#include "base/clock.h"
#include "base/pattern.h"

#include <QUrl>

namespace {

QString epochSeconds(const QDateTime& time) { return QString::number(time.toSecsSinceEpoch()); }

/// Y, m, d, H, M and S stand for the parts of the time; everything else for itself.
QString format(const QDateTime& time, QStringView layout) {
  const auto two = [](int part) { return u"%1"_qs.arg(part, 2, 10, QChar(u'0')); };
  QString text;
  for (const QChar letter : layout) {
    switch (letter.unicode()) {
    case u'Y': text += QString::number(time.date().year()); break;
    case u'm': text += two(time.date().month()); break;
    case u'd': text += two(time.date().day()); break;
    case u'H': text += two(time.time().hour()); break;
    case u'M': text += two(time.time().minute()); break;
    case u'S': text += two(time.time().second()); break;
    default: text += letter;
    }
  }
  return text;
}

QString fill(const QString& pattern, const QDateTime& start, const QDateTime& end) {
  static const Pattern placeholder(uR"(\$?\{([A-Za-z]+)(?::([^}]*))?\})");
  const QDateTime now = Clock::now();
  return placeholder.replaced(pattern, [&](const Match& match) {
    const QStringView name = match.view(1);
    bool isInteger = false;
    const qint64 argument = match.view(2).toLongLong(&isInteger);
    const qint64 divisor = argument == 0 ? 1 : argument;
    const auto moment = [&](const QDateTime& time) {
      return match.has(2) && !isInteger ? format(time.toUTC(), match.view(2)) : epochSeconds(time);
    };
    if (name == u"utc" || name == u"start") return moment(start);
    if (name == u"utcend" || name == u"end") return moment(end);
    if (name == u"lutc" || name == u"now" || name == u"timestamp") return epochSeconds(now);
    if (name == u"duration") return QString::number(start.secsTo(end) / divisor);
    if (name == u"offset") return QString::number(start.secsTo(now) / divisor);
    if (name.size() == 1 && QStringView(u"YmdHMS").contains(name))
      return format(start.toLocalTime(), name);
    return match.text();
  });
}

QStringList segmentsOf(const QUrl& url) { return url.path(QUrl::FullyEncoded).mid(1).split(u'/'); }

QString withSegments(QUrl url, const QStringList& segments) {
  url.setPath(u'/' + segments.join(u'/'), QUrl::TolerantMode);
  return url.toString(QUrl::FullyEncoded);
}

std::optional<QString> flussonic(const QUrl& stream, const QDateTime& start, const QDateTime& end) {
  QStringList path = segmentsOf(stream);
  if (path.size() < 2) return std::nullopt;
  QString& file = path.last();
  if (file.endsWith(u".m3u8"))
    file = u"%1-%2-%3.m3u8"_qs.arg(file.chopped(5), epochSeconds(start),
                                   QString::number(start.secsTo(end)));
  else if (file == u"mpegts" || file.endsWith(u".ts"))
    file = u"timeshift_abs-%1.ts"_qs.arg(epochSeconds(start));
  else
    return std::nullopt;
  return withSegments(stream, path);
}

/// Rounds the minutes up, where a panel's own client cuts them off.
std::optional<QString> xc(const QUrl& stream, const QDateTime& start, const QDateTime& end) {
  QStringList path = segmentsOf(stream);
  if (path.first() == u"live") path.removeFirst();
  if (path.size() < 3) return std::nullopt;
  path = path.last(3);
  return withSegments(
      stream, {u"timeshift"_qs, path[0], path[1], QString::number((start.secsTo(end) + 59) / 60),
               format(start.toLocalTime(), u"Y-m-d:H-M"), path[2].section(u'.', 0, 0) + u".ts"_qs});
}

bool isFlussonic(QStringView mode) {
  return mode == u"flussonic" || mode == u"flussonic-hls" || mode == u"flussonic-ts" ||
         mode == u"fs";
}

std::optional<QString> byMode(const QString& stream, const Json& fields, const QDateTime& start,
                              const QDateTime& end) {
  const QString mode = json::text(json::at(fields, "catchup"));
  const QString pattern = json::text(json::at(fields, "catchup-source"));
  if (mode == u"default" && !pattern.isEmpty()) return fill(pattern, start, end);
  if (mode == u"append" && !pattern.isEmpty()) return stream + fill(pattern, start, end);
  if (mode == u"shift" || mode == u"timeshift")
    return Address::withQuery(stream,
                              {{"utc", epochSeconds(start)}, {"lutc", epochSeconds(Clock::now())}});
  if (isFlussonic(mode)) return flussonic(QUrl(stream), start, end);
  if (mode == u"xc") return xc(QUrl(stream), start, end);
  return std::nullopt;
}

/// Whether `byMode` finds an address. Asked for every channel of a list, so it makes none.
bool canWork(const QString& stream, const QString& mode, QStringView pattern) {
  const QStringView path = QStringView(stream).left(stream.indexOf(u'?'));
  const qsizetype segments = path.count(u'/') - 2; // behind "http://host"
  if (mode == u"default") return Address::isStream(pattern);
  if (mode == u"append") return !pattern.isEmpty();
  if (mode == u"shift" || mode == u"timeshift") return true;
  if (mode == u"xc") return segments >= (path.contains(u"/live/") ? 4 : 3);
  return isFlussonic(mode) && segments >= 2 &&
         (path.endsWith(u".m3u8") || path.endsWith(u".ts") || path.endsWith(u"/mpegts"));
}

} // namespace

std::optional<QStringView> M3uAttributes::find(QStringView name) const {
  for (auto pair = _pairs.crbegin(); pair != _pairs.crend(); ++pair)
    if (pair->first == name) return pair->second;
  return std::nullopt;
}

Json M3uCatchup::fieldsOf(const M3uAttributes& entry, const M3uAttributes& header,
                          const QString& stream) {
  const auto attribute = [&](QStringView name) {
    return entry.find(name).value_or(header.value(name)).trimmed();
  };
  QString mode = attribute(u"catchup").toString().toLower();
  const QStringView pattern = attribute(u"catchup-source");
  QStringView days = attribute(u"catchup-days");
  if (days.isEmpty()) days = attribute(u"tvg-rec");
  if (days.isEmpty()) days = attribute(u"timeshift");

  if (mode.isEmpty() && !pattern.isEmpty()) mode = u"default"_qs;
  if (mode.isEmpty() && days.toLongLong() > 0) mode = u"shift"_qs;
  Json fields = Json::object();
  if (mode.isEmpty() || mode == u"disabled" || mode == u"none") return fields;
  fields["catchup"] = mode;
  if (!pattern.isEmpty()) fields["catchup-source"] = pattern.toString();
  if (!days.isEmpty()) fields["catchup-days"] = days.toString();
  return canWork(stream, mode, pattern) ? fields : Json::object();
}

std::optional<QString> M3uCatchup::urlFor(const QString& stream, const Json& fields,
                                          const QDateTime& start, const QDateTime& end) {
  // The template is the provider's: it could name a local file.
  const QString address = Address::bare(stream);
  const auto url = byMode(address, fields, start, end);
  if (!url || !Address::isStream(*url)) return std::nullopt;
  return *url + stream.sliced(address.size());
}
