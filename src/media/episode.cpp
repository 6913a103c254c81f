#include "media/episode.h"

#include "media/html_entities.h"
#include "media/media_item.h"
#include "media/media_meta.h"

Episode Episode::fromXtream(const Json& row, int season) {
  const Json& info = json::at(row, "info");
  const QString still = json::text(json::at(info, "movie_image"));
  return {.id = json::text(json::at(row, "id")),
          .title = withoutEntities(json::text(json::first(row, {"title", "episode_num"}), u"?"_qs)),
          .season = season,
          .episodeNum = json::text(json::at(row, "episode_num")).toInt(),
          .containerExtension = containerNamed(json::text(json::at(row, "container_extension"))),
          .cover = still.isEmpty() ? json::text(json::at(row, "cover")) : still,
          .plot = json::text(json::at(info, "plot")),
          .seconds = MediaMeta::fromInfo(info).seconds};
}
