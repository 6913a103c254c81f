/*
 * Asks the movie proxy for a title's pictures, goes on to shortened titles while the answers are
 * empty, and caches the outcome by kind, year and title. `forItem` draws these three from an item
 * and passes them to `fetch`; `known` builds the same key but merely looks into the cache. A title
 * that can't be asked for gives an empty result on both ways, without a request.
 */
#include "metadata/artwork_lookup.h"

#include "base/cache.h"
#include "base/pattern.h"
#include "media/part_words.h"
#include "media/quality.h"
#include "metadata/movie_proxy.h"
#include "metadata/tmdb.h"

namespace {

Cache<QString, Result<ArtworkResult>>& cache() {
  static Cache<QString, Result<ArtworkResult>> one(2000,
                                                   Keep::results(Keep::always, failureMemory));
  return one;
}

bool canBeAsked(const QString& title) {
  return Tmdb::isAvailable() && !title.trimmed().isEmpty() && !Quality::isTagOnly(title);
}

// Case and outer blanks don't count: " Up" and "up" of 2009 share "movie|2009|up". `fetch` and
// `known` must both use this key, or `known` would miss what was fetched.
QString keyOf(const QString& title, const QString& year, const QString& kind) {
  return kind + u'|' + year + u'|' + title.trimmed().toLower();
}

QCoro::Task<Result<ArtworkResult>> fetchOne(QString title, QString year, QString kind) {
  Address::Query query{{"title", title}};
  if (!year.isEmpty()) query.append({"year", year});
  query.append({"kind", kind});
  const auto reply = co_await askMovieProxy("/artwork", query, 10s);
  if (!reply) co_return reply.failure();
  // A status such as 404 comes as a reply without a body. It is read as null JSON here and isn't a
  // failure.
  const Json body = reply->value_or(Json());
  co_return ArtworkResult{json::text(json::at(body, "poster")),
                          json::text(json::at(body, "backdrop"))};
}

/// A failure ends it: a shorter title's picture would be kept in place of the right one.
QCoro::Task<Result<ArtworkResult>> fetchWithVariants(QString title, QString year, QString kind) {
  auto found = co_await fetchOne(title, year, kind);
  const QStringList shorter = Artwork::variants(title);
  for (const QString& variant : shorter) {
    if (!found || !found->isEmpty()) break;
    // A shortened title is asked for without the year, yet its answer is cached under the full
    // title and year.
    found = co_await fetchOne(variant, {}, kind);
  }
  co_return found;
}

} // namespace

QCoro::Task<ArtworkResult> Artwork::forItem(MediaItem item) {
  return fetch(titleOf(item), Quality::yearOf(item), kindOf(item));
}

QCoro::Task<ArtworkResult> Artwork::fetch(QString title, QString year, QString kind) {
  if (!canBeAsked(title)) co_return ArtworkResult();
  const auto found = co_await cache().get(
      keyOf(title, year, kind), [&] { return fetchWithVariants(title.trimmed(), year, kind); });
  co_return found.valueOr({});
}

std::optional<ArtworkResult> Artwork::known(const MediaItem& item) {
  const QString title = titleOf(item);
  // An empty result instead of none: the answer is settled, and waiting for `fetch` would bring
  // the same.
  if (!canBeAsked(title)) return ArtworkResult();
  const auto* kept = cache().find(keyOf(title, Quality::yearOf(item), kindOf(item)));
  // The first test is for an entry, the second for its success.
  return kept && *kept ? std::optional(**kept) : std::nullopt;
}

QString Artwork::titleOf(const MediaItem& item) { return Quality::displayTitle(item); }

QString Artwork::kindOf(const MediaItem& item) {
  return item.kind == MediaKind::series ? u"series"_qs : u"movie"_qs;
}

QStringList Artwork::variants(const QString& title) {
  // Needs a blank before the year, so a film called "2012" keeps its title.
  static const Pattern year(uR"(\s+(19|20)\d{2}$)");
  static const Pattern part(
      uR"(\s+(%1|%2)\.?\s+\d+.*$)"_qs.arg(PartWords::ofFilms, PartWords::ofSeries),
      Pattern::IgnoreCase);
  // Cuts at the first number that stands alone: "Rocky 4 Extended" becomes "Rocky".
  static const Pattern beforeNumber(uR"(^(.+?)\s+\d+(\s|$))");

  QStringList found;
  // The order is that of the requests. "Dune 2021" gives "Dune" from the first pattern, itself
  // from the second and "Dune" from the third, which leaves one variant.
  for (const QString& shorter :
       {year.replaced(title, u""), part.replaced(title, u""), beforeNumber.match(title).text(1)}) {
    const QString variant = shorter.trimmed();
    if (variant.size() >= 2 && variant.compare(title, Qt::CaseInsensitive) != 0 &&
        !found.contains(variant))
      found << variant;
  }
  return found;
}
