/*
 * Builds the cards of an editorial collection for a source and an audience, picks the collection
 * for a given day and words the line under a card. `of` hands playableCollection to a shared
 * MatchedCards, and `ofTheDay` calls `of` for one name after another until a list isn't empty. The
 * names are plain strings that tie these functions together: a new one for the rotation also needs
 * its branch in `title` and `reason`.
 */
#include "curation/collections.h"

#include "curation/matched_cards.h"
#include "curation/top_ten.h"
#include "media/quality.h"
#include "metadata/tmdb.h"
#include "ui/texts/format.h"

namespace {

// `isFinal` decides whether MatchedCards may keep the titles; the default leaves an empty result
// open to another try.
struct PlayableCollection {
  QList<AvailableTitle> titles;
  bool isFinal = false;
};

QCoro::Task<PlayableCollection> playableCollection(QString sourceId, QString name,
                                                   Audience audience) {
  const auto collection = co_await Tmdb::collection(name);
  const MediaKind kind = name == u"minis" ? MediaKind::series : MediaKind::vod;
  auto titles = co_await availableTitles(sourceId, collection.titles, audience, kind);
  const auto suits = co_await TopTen::profileFilter(sourceId, kind, audience);
  titles.removeIf([&](const AvailableTitle& title) {
    const int listed = title.ref.year.toShort();
    const int offered = Collections::catalogYear(title.group.item);
    // An unknown year is 0 and rules nothing out. One year of difference passes: listed as 1994, a
    // film offered as 1995 stays and one of 1996 goes.
    const bool isRemake = listed != 0 && offered != 0 && std::abs(listed - offered) > 1;
    return isRemake || !suits(title.group);
  });
  // Counted after the filter. Too short a list is given up as not final, even if the collection
  // itself was complete.
  if (titles.size() < 5) co_return PlayableCollection();
  co_return PlayableCollection{titles.mid(0, 15), collection.complete};
}

QString dotted(QStringList parts) {
  // A null QString equals an empty one, so both drop out and leave no separator behind.
  parts.removeAll(QString());
  return parts.join(u" · ");
}

QString lengthOfMiniSeries(const TmdbRef& ref) {
  QStringList parts;
  if (ref.episodes > 0)
    parts << I18n::counted(ref.episodes, I18n::l("%1 épisode", "%1 episode"),
                           I18n::l("%1 épisodes", "%1 episodes"));
  if (ref.minutes > 0) parts << durationLabel(ref.minutes);
  return parts.isEmpty() ? I18n::l("Mini-série", "Mini-series") : dotted(parts);
}

} // namespace

QCoro::Task<QList<AvailableTitle>> Collections::of(QString sourceId, QString name,
                                                   Audience audience) {
  static MatchedCards<PlayableCollection> collections(
      [](const PlayableCollection& found) { return found.isFinal ? Keep::always : Keep::never; });
  const auto found = co_await collections.get(sourceId + u'|' + name, audience, [&] {
    return playableCollection(sourceId, name, audience);
  });
  co_return found.titles;
}

QCoro::Task<std::optional<Collections::OfTheDay>>
Collections::ofTheDay(QString sourceId, Audience audience, QDate day) {
  static const QStringList rotation{"oscars", "palmes", "twist", "cult90"};
  for (qsizetype step = 0; step < rotation.size(); ++step) {
    // January 1 gives index 0, "oscars", and January 6 gives 5 % 4 = 1, "palmes". If that one is
    // empty, the next step tries "twist". The count restarts with the year, so December 31 of a
    // common year and January 1 both begin with "oscars".
    const QString name = rotation[(day.dayOfYear() - 1 + step) % rotation.size()];
    const auto titles = co_await of(sourceId, name, audience);
    if (!titles.isEmpty()) co_return OfTheDay{name, titles};
  }
  co_return std::nullopt;
}

QString Collections::OfTheDay::title() const {
  if (name == u"oscars") return I18n::l("Oscarisés", "Oscar winners");
  if (name == u"palmes") return I18n::l("Palmes d’or", "Palme d’Or winners");
  if (name == u"twist") return I18n::l("Films à twist", "Twist endings");
  return I18n::l("Cultes des années 90", "90s cult classics");
}

QString Collections::reason(const QString& name, const TmdbRef& ref) {
  // Without a rating this stays null, and `dotted` leaves it out.
  const QString rating = ref.rating > 0 ? u"★ "_qs + Format::decimal(ref.rating) : QString();
  if (name == u"gems") return dotted({rating, I18n::l("peu connu", "little known")});
  if (name == u"minis") return lengthOfMiniSeries(ref);
  if (name == u"oscars") return I18n::l("Oscar du meilleur film", "Best Picture Oscar");
  if (name == u"palmes") return I18n::l("Palme d’or à Cannes", "Palme d’Or, Cannes");
  if (name == u"twist") return I18n::l("La fin change tout", "The ending changes everything");
  return name == u"cult90" ? dotted({ref.year, rating}) : rating;
}

int Collections::catalogYear(const MediaItem& item) {
  for (const char* field : {"year", "releasedate", "releaseDate"}) {
    // The first field with a plausible year wins. "1994-09-23" is cut at its first hyphen and
    // gives 1994; text that isn't a number gives 0, and the next field is tried.
    const int year = item.raw.text(field).trimmed().section(u'-', 0, 0).toInt();
    if (year > 1880 && year < 2100) return year;
  }
  return Quality::markedYear(item.name).toInt();
}
