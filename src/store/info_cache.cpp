#include "store/info_cache.h"

#include "base/files.h"
#include "base/worker.h"

#include <QDir>

namespace {

const QString preferencePrefix = u"tavlo_cache_"_qs;
constexpr qsizetype longestPreference = 16384;

/// By `InfoCache::OfSource`.
constexpr std::array<QLatin1StringView, 4> families{
    QLatin1StringView("vodinfo_"), QLatin1StringView("livecats_"), QLatin1StringView("livech_"),
    QLatin1StringView("st_totals_")};

QString folder() { return Paths::data(u"infocache"_qs); }

/// Jenkins' one-at-a-time hash, cut to 30 bits.
quint32 hashOf(const QString& key) {
  quint32 hash = 0;
  for (const QChar unit : key) {
    hash += unit.unicode();
    hash += hash << 10;
    hash ^= hash >> 6;
  }
  hash += hash << 3;
  hash ^= hash >> 11;
  hash += hash << 15;
  return std::max(hash & 0x3FFFFFFFU, 1U);
}

QString fileOf(const QString& key) {
  return u"%1/%2_%3.json"_qs.arg(folder(), Files::safeName(key), QString::number(hashOf(key), 16));
}

QString legacyFileOf(const QString& key) {
  return folder() + u'/' + Files::safeName(key) + ".json";
}

/// The value of a record {"ts": time of the write, "d": value}, when it is fresh and of that type.
std::optional<Json> valueOf(QByteArrayView text, Millis ttl, Json::value_t type) {
  auto record = json::parse(text);
  if (!record || json::at(*record, "d").type() != type) return std::nullopt;
  const Json& time = json::at(*record, "ts");
  if (!time.is_number() || Clock::nowMs() - time.get<double>() > double(ttl.count()))
    return std::nullopt;
  return std::move((*record)["d"]);
}

QCoro::Task<int> removeFiles(std::function<bool(const QFileInfo&)> isMeant) {
  return inBackground([isMeant] {
    int count = 0;
    for (const QFileInfo& file : QDir(folder()).entryInfoList(QDir::Files))
      count += isMeant(file) && QFile::remove(file.filePath());
    return count;
  });
}

} // namespace

QString InfoCache::keyOf(OfSource what, const QString& sourceId, const QString& detail) {
  const QString key = families[what] + sourceId;
  return detail.isEmpty() ? key : key + u'_' + detail;
}

QCoro::Task<std::optional<Json>> InfoCache::read(QString key, Millis ttl, Json::value_t type,
                                                 CredentialMarks marks) const {
  return inBackground(
      [key, ttl, type, marks, old = _prefs.text(preferencePrefix + key)]() -> std::optional<Json> {
        auto text = old ? old->toUtf8() : Files::read(fileOf(key));
        if (!text && text.failure().kind == Failure::NotFound)
          text = Files::read(legacyFileOf(key));
        auto value = text ? valueOf(*text, ttl, type) : std::nullopt;
        if (!value) return std::nullopt;
        return marks.fillIn(std::move(*value));
      });
}

QCoro::Task<std::optional<Json>> InfoCache::readMap(QString key, Millis ttl,
                                                    CredentialMarks marks) const {
  return read(key, ttl, Json::value_t::object, marks);
}

QCoro::Task<std::optional<Json>> InfoCache::readList(QString key, CredentialMarks marks) const {
  return read(key, std::chrono::days(7), Json::value_t::array, marks);
}

QCoro::Task<> InfoCache::write(QString key, Json value, CredentialMarks marks) {
  _prefs.remove(preferencePrefix + key);
  return inBackground([key, value = std::move(value), marks, now = Clock::nowMs()]() mutable {
    Json record{{"ts", now}};
    record["d"] = marks.hideIn(std::move(value));
    std::ignore = Files::writeAtomic(fileOf(key), json::bytes(record));
  });
}

QCoro::Task<> InfoCache::remove(QString key) {
  _prefs.remove(preferencePrefix + key);
  return inBackground([key] {
    QFile::remove(fileOf(key));
    QFile::remove(legacyFileOf(key));
  });
}

QCoro::Task<> InfoCache::removeSource(QString sourceId) {
  QStringList prefixes;
  for (const QLatin1StringView family : families)
    prefixes << family + Files::safeName(sourceId) + u'_';
  co_await removeFiles([prefixes](const QFileInfo& file) {
    return std::ranges::any_of(
        prefixes, [&](const QString& prefix) { return file.fileName().startsWith(prefix); });
  });
}

QCoro::Task<int> InfoCache::purgeStale() {
  int count = co_await removeFiles([limit = Clock::now().addDays(-30)](const QFileInfo& file) {
    return !file.fileName().startsWith(families[PortalTotals]) && file.lastModified() <= limit;
  });
  for (const QString& key : _prefs.keys(preferencePrefix)) {
    if (_prefs.text(key).value_or(QString()).size() <= longestPreference) continue;
    _prefs.remove(key);
    ++count;
  }
  co_return count;
}

QCoro::Task<int> InfoCache::movePreferenceEntriesToDisk() {
  int count = 0;
  const QStringList entries = _prefs.keys(preferencePrefix);
  for (const QString& entry : entries) {
    const QString key = entry.sliced(preferencePrefix.size());
    const QByteArray record = _prefs.text(entry).value_or(QString()).toUtf8();
    const bool isHandled = co_await inBackground([key, record] {
      const bool isObsolete = record.isEmpty() || key.startsWith(u"tmdbfiche_");
      return isObsolete || QFile::exists(fileOf(key)) || Files::writeAtomic(fileOf(key), record);
    });
    if (!isHandled) continue;
    _prefs.remove(entry);
    ++count;
  }
  co_return count;
}
