/*
 * Turns the backend's reply into an UpdateInfo, or into nothing when address or build is unusable.
 */
#include "update/update_info.h"

#include "base/pattern.h"

#include <QUrl>

std::optional<UpdateInfo> UpdateInfo::fromJson(const Json& reply) {
  UpdateInfo info{
      .version = json::text(json::at(reply, "version")),
      .build = json::text(json::first(reply, {"build", "versionCode"})).toInt(),
      .url = json::text(json::at(reply, "url")),
      .mandatory = json::boolean(json::at(reply, "mandatory"), true),
  };
  if (info.url.isEmpty() || info.build < 1) return std::nullopt;

  static const Pattern checksum(u"^[0-9a-fA-F]{64}$"_qs);
  // A missing or malformed checksum leaves `sha256` empty, and the updater then refuses to
  // download.
  const Json& named = json::at(json::at(reply, "sha256"), QUrl(info.url).fileName());
  if (named.is_string() && checksum.test(json::text(named)))
    info.sha256 = json::text(named).toLower();
  return info;
}
