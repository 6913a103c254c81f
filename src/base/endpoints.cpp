#include "base/endpoints.h"

#include "base/app_log.h"
#include "base/files.h"
#include "base/json.h"

#include <QCoreApplication>
#include <mutex>

namespace {

struct Field {
  QString Endpoints::* member;
  const char* name;
  QStringView usual;

  QByteArray variable() const { return "TAVLO_" + QByteArray(name).toUpper(); }
};

constexpr Field fields[] = {
    {&Endpoints::backend, "backend"},
    {&Endpoints::token, "token"},
    {&Endpoints::rootsFile, "roots"},
    {&Endpoints::site, "site"},
    {&Endpoints::logos, "logos", u"https://cdn.jsdelivr.net"},
    {&Endpoints::weatherSearch, "weather_search", u"https://geocoding-api.open-meteo.com"},
    {&Endpoints::weather, "weather", u"https://api.open-meteo.com"},
    {&Endpoints::subtitles, "subtitles", u"https://api.opensubtitles.com"},
    {&Endpoints::segments, "segments", u"https://api.theintrodb.org"},
    {&Endpoints::moreSegments, "more_segments", u"https://api.introdb.app"},
    {&Endpoints::sports, "sports", u"https://www.thesportsdb.com"},
    {&Endpoints::videos, "videos", u"https://www.youtube.com"},
    {&Endpoints::castSearch, "cast_search", u"224.0.0.251:5353"},
};

std::mutex mutex;
std::optional<Endpoints> current;

Json readFile() {
  for (const QString& folder : {Paths::data(), QCoreApplication::applicationDirPath()}) {
    const auto content = Files::read(folder + "/endpoints.json");
    if (!content) continue;
    if (const auto parsed = json::parse(*content)) return *parsed;
    AppLog::add("err", "endpoints.json is not JSON");
  }
  return {};
}

Endpoints load() {
  const Json file = readFile();
  Endpoints endpoints;
  for (const Field& field : fields) {
    const Json& written = json::at(file, field.name);
    const QString usual = written.is_null() ? field.usual.toString() : json::text(written);
    QString text = qEnvironmentVariable(field.variable().constData(), usual).trimmed();
    while (text.endsWith(u'/')) text.chop(1);
    endpoints.*field.member = text;
  }
  return endpoints;
}

} // namespace

QList<std::pair<QByteArray, QString>> Endpoints::variables() const {
  QList<std::pair<QByteArray, QString>> all;
  for (const Field& field : fields) all.emplaceBack(field.variable(), this->*field.member);
  return all;
}

Endpoints Endpoints::get() {
  const std::scoped_lock lock(mutex);
  if (!current) current = load();
  return *current;
}

void Endpoints::set(const Endpoints& endpoints) {
  const std::scoped_lock lock(mutex);
  current = endpoints;
}
