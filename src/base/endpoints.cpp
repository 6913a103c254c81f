#include "base/endpoints.h"

#include "base/app_log.h"
#include "base/files.h"
#include "base/json.h"

#include <QCoreApplication>
#include <mutex>

namespace {

std::mutex mutex;
std::optional<Endpoints> current;

Json readFile() {
  for (const QString& folder : {Paths::data(), QCoreApplication::applicationDirPath()}) {
    const auto content = files::read(folder + "/endpoints.json");
    if (!content) continue;
    if (const auto parsed = json::parse(*content)) return *parsed;
    AppLog::add("err", "endpoints.json is not JSON");
  }
  return {};
}

Endpoints load() {
  const Json file = readFile();
  const auto value = [&](const char* member, const char* variable) {
    QString text = qEnvironmentVariable(variable, json::text(json::at(file, member))).trimmed();
    while (text.endsWith(u'/')) text.chop(1);
    return text;
  };
  return {.backend = value("backend", "TAVLO_BACKEND"),
          .token = value("token", "TAVLO_TOKEN"),
          .rootsFile = value("roots", "TAVLO_ROOTS"),
          .site = value("site", "TAVLO_SITE"),
          .logos = value("logos", "TAVLO_LOGOS")};
}

} // namespace

Endpoints Endpoints::get() {
  const std::scoped_lock lock(mutex);
  if (!current) current = load();
  return *current;
}

void Endpoints::set(const Endpoints& endpoints) {
  const std::scoped_lock lock(mutex);
  current = endpoints;
}
