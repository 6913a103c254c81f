/*
 * Makes the home's rows. Each maker turns the `RowSources` into a `RowContent`, and the table in
 * `homeRowKinds` ties it to its id and label. A maker with nothing to show returns no cards or
 * tiles, which leaves its row out. Tiles are chosen after the maker has returned, so their actions
 * copy what they need and keep references only to the `HomeActions` and the `HomeContent`, which
 * must outlive the row. The list reminder can be put aside for a week, which its row and
 * `dueListNudge` both respect.
 */
#include "home/rows/row_makers.h"

#include "arranger/category_opener.h"
#include "cards/continue_entry.h"
#include "cards/open_title.h"
#include "catalog/remembered.h"
#include "curation/list_nudge.h"
#include "home/rows/viewing_habits.h"
#include "media/quality.h"
#include "resume/resume.h"
#include "rooms/party_session.h"
#include "rooms/room_dialogs.h"
#include "sports/service/sports_tonight.h"
#include "store/store.h"
#include "ui/pages/pages.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"

namespace {

// Rows of posters

RowContent posters(const QString& title, const Cards& groups, const QString& form = "posters") {
  RowContent row{form, title};
  for (const auto& group : groups) row.cards.push_back(TitleCard::of(group));
  return row;
}

// `name` is the collection's, not the row's id: `Collections::reason` looks for each title's
// reason under it. It has to be the name with which `HomeFeeds::loadHeavy` asked for the titles,
// so the row "weekend" passes "minis".
RowContent picks(const QString& title, const QString& name, const QList<AvailableTitle>& titles) {
  RowContent row{"picks", title};
  for (const auto& pick : titles)
    row.cards.push_back(TitleCard::of(pick.group, {}, Collections::reason(name, pick.ref)));
  return row;
}

RowContent topTen(const RowSources& from) {
  return posters(I18n::l("Top 10 films de la semaine", "Top 10 films this week"),
                 from.content.topTen, "ranked");
}

RowContent because(const RowSources& from) {
  return posters(from.content.because.reason(), from.content.because.cards);
}

RowContent recos(const RowSources& from) {
  RowContent row{"picks", I18n::l("Pour toi, de la part de tes proches", "For you, from friends")};
  // A recommendation without a sender's name is still shown, just without the line below it.
  for (const auto& [reco, card] : from.content.recos)
    row.cards.push_back(TitleCard::of(
        card, {}, reco.from.isEmpty() ? QString() : I18n::l("par %1", "from %1").arg(reco.from)));
  return row;
}

RowContent myList(const RowSources&) {
  RowContent row{"posters", I18n::l("Ma liste", "My list")};
  // Filtered before it is cut, so titles that this profile may not see don't use up the 20 places.
  const auto items = Remembered::get().permitted(Store::get().lists().homeItems()).mid(0, 20);
  for (const auto& item : items) row.cards.push_back(TitleCard::ofList(item));
  return row;
}

RowContent recentlyAdded(const RowSources& from) {
  return posters(I18n::l("Ajoutés récemment", "Recently added"), from.content.recentlyAdded);
}

RowContent gems(const RowSources& from) {
  return picks(I18n::l("Pépites méconnues", "Hidden gems"), "gems", from.content.gems);
}

RowContent weekend(const RowSources& from) {
  return picks(I18n::l("Séries à finir en un week-end", "Series to finish in a weekend"), "minis",
               from.content.minis);
}

RowContent collection(const RowSources& from) {
  const auto& today = from.content.ofTheDay;
  // Until an answer has come, or when there is no collection today, the row is empty and left out.
  return today ? picks(today->title(), today->name, today->titles) : RowContent();
}

RowContent saga(const RowSources& from) {
  const auto& saga = from.content.saga;
  // Only the first letter is raised and the rest stays: "the lost city" becomes "The lost city".
  // An empty title stays empty, and the row then has no cards either.
  const QString name = saga.title.left(1).toUpper() + saga.title.mid(1);
  // Both values go into one `arg`, so a "%2" within the saga's name isn't taken for the place of
  // the count.
  return posters(I18n::l("Complète ta saga : %1  (%2 vus)", "Complete your saga: %1  (%2 seen)")
                     .arg(name, QString::number(saga.seen)),
                 saga.left);
}

// Rows of tiles

RowContent hero(const RowSources& from) {
  RowContent row{"hero"};
  // The row keeps its form but has no tiles, so it is left out like any other empty one.
  if (!from.showsHero) return row;
  for (const auto& entry : from.resumable.mid(0, 3))
    row.tiles.push_back({{.key = tileKey(entry.sourceId, entry.kind, entry.id),
                          .title = titleText(entry),
                          .subtitle = minutesLeftText(minutesLeft(entry)),
                          .badge = I18n::l("REPRENDRE", "CONTINUE"),
                          .action = I18n::l("Reprendre", "Resume"),
                          .item = titleOf(entry)},
                         [entry] { detach(resumeEntry(entry)); }});
  // The number is settled before the loop adds tiles. Nothing to resume gives up to 3 suggestions,
  // one entry gives 1 + 3, two give 2 + 3, and three give 3 + 2, so there are five tiles at most.
  for (const auto& card : from.content.because.cards.mid(0, row.tiles.size() < 3 ? 3 : 2))
    row.tiles.push_back({{.key = itemKey(card.item),
                          .title = Quality::cleanTitle(card.item.name),
                          .subtitle = I18n::l("Choisi d'après tes goûts", "Picked from your taste"),
                          .badge = I18n::l("SUGGESTION", "SUGGESTION"),
                          .action = I18n::l("Découvrir", "Discover"),
                          .item = card.item},
                         [card] { detach(openTitle(TitleRequest::of(card))); }});
  return row;
}

RowContent heroes(const RowSources& from) {
  RowContent row{"heroes", I18n::l("Tes héros", "Your heroes")};
  // The hero's name is also the tile's key, and `TileRow` keeps only the first tile of a key.
  for (const auto& hero : from.content.heroes)
    row.tiles.push_back(
        {{.key = hero.name, .title = hero.name, .color = hero.color, .item = hero.card.item},
         [card = hero.card] { detach(openTitle(TitleRequest::of(card))); }});
  return row;
}

RowContent channels(const QString& title, const QList<MediaItem>& all, const RowSources& from) {
  const Arrangements& arranged = Store::get().arrangements();
  // Both filters come before the tiles are made, and the same list goes to the player. So zapping
  // passes through just the channels of this row, in its order.
  const auto shown = arranged.channelPrefs().visible(Remembered::get().permitted(all));
  RowContent row{"channels", title};
  for (const auto& channel : shown)
    row.tiles.push_back(
        {{.key = channel.id, .title = arranged.channelName(channel), .item = channel},
         [=, &actions = from.actions] { detach(actions.playChannel(channel, shown)); }});
  return row;
}

RowContent recentChannels(const RowSources& from) {
  return channels(I18n::l("Chaînes récentes", "Recent channels"), Store::get().channels().recent(),
                  from);
}

RowContent favoriteChannels(const RowSources& from) {
  return channels(I18n::l("Chaînes favorites", "Favorite channels"),
                  Store::get().favorites().liveChannels(), from);
}

RowContent genres(const RowSources& from) {
  RowContent row{"genres", I18n::l("Genres", "Genres")};
  // The label serves as the key, while the category is opened by its id. Three covers at most go
  // on a tile.
  for (const auto& genre : from.content.genres)
    row.tiles.push_back(
        {{.key = genre.label, .title = genre.label, .covers = genre.covers.mid(0, 3)},
         [id = genre.categoryId] { CategoryOpener::get().open(MediaKind::vod, id); }});
  return row;
}

RowContent explore(const RowSources& from) {
  RowContent row{"explore", I18n::l("Explorer", "Explore")};
  // The title is the key too, so two tiles of this row must not share one in any language: the
  // second would be dropped.
  const auto add = [&](const QString& title, const char* icon, QRgb color, auto choose) {
    row.tiles.push_back({{.key = title, .title = title, .icon = icon, .color = color}, choose});
  };
  // Sections aren't opened here. The name goes out with `sectionWanted`, and whoever listens has
  // to know it, so a name is changed in both places.
  const auto section = [&](const QString& name, const QString& title, const char* icon,
                           QRgb color) {
    add(title, icon, color, [name, &actions = from.actions] { emit actions.sectionWanted(name); });
  };
  section("live", I18n::l("Live TV", "Live TV"), "live_tv", 0x2DD4BF);
  section("films", I18n::l("Films", "Movies"), "movie", 0x38BDF8);
  section("series", I18n::l("Séries", "Series"), "video_library-fill", 0x818CF8);
  section("sports", I18n::l("Sports", "Sports"), "sports_soccer", 0x4ADE80);
  section("suggestions", I18n::l("Découvrir", "Discover"), "wand_stars", 0xA78BFA);
  section("favoris", I18n::l("Bibliothèque", "Library"), "video_library", 0xFBBF24);
  add(I18n::l("Mes listes", "My lists"), "bookmarks", 0x34D399, [] { Pages::get().push("lists"); });
  section("multiscreen", I18n::l("Multi-écran", "Multiscreen"), "grid_view", 0x60A5FA);
  // Asked each time the row is made, so the tile comes and goes with the offer.
  if (PartySession::isOffered())
    add(u"Watch party"_qs, "group", 0xFB7185, [] { detach(watchPartyQuick()); });
  return row;
}

// Rows of one card

RowContent surprise(const RowSources& from) {
  // Something to resume is enough for this row, even before any feed has answered.
  if (!from.content.hasLaunchIdeas() && from.resumable.isEmpty()) return {};
  const HomeTile tile{.title = I18n::l("Lance un truc", "Just play something"),
                      .subtitle = I18n::l("On choisit pour toi. 5 secondes pour dire « pas ça ».",
                                          "We pick for you. 5 seconds to say “not this”."),
                      .icon = "casino"};
  // The content is read when the tile is chosen, so parts that came after the row was made count
  // too. What can be resumed is copied and stays as it was then.
  const auto launch = [&actions = from.actions, &content = from.content,
                       resumable = from.resumable] { actions.launchSomething(content, resumable); };
  return {.form = "surprise", .tiles = {{tile, launch}}};
}

RowContent tonight(const RowSources&) {
  // Depends on the clock as well as on the history, so the row can appear or go with nothing newly
  // loaded. `HomeFeeds::watchTime` emits `changed` at each new hour for such cases.
  if (!isMovieNight(Store::get().history().entries(), Clock::now())) return {};
  const HomeTile tile{.title = I18n::l("C'est ta soirée ciné !", "It's your movie night!"),
                      .subtitle =
                          I18n::l("C'est le soir où tu regardes le plus — je te trouve un film ?",
                                  "Your usual watch night — want a pick?"),
                      .icon = "theaters"};
  return {.form = "tonight", .tiles = {{tile, [] { Pages::get().push("tonight"); }}}};
}

RowContent nostalgia(const RowSources&) {
  // Filtered before the choice, so an entry that this profile may not see can't take the place of
  // one that it may.
  const auto history = Remembered::get().permitted(Store::get().history().entries());
  const auto entry = watchedAYearAgo(history, Clock::now());
  if (!entry) return {};
  const HomeTile tile{.title = titleText(*entry),
                      .badge =
                          I18n::l("Il y a un an, tu regardais…", "A year ago you were watching…"),
                      .icon = "history"};
  // The entry is copied into the action, since the history read here lasts no longer than this
  // call.
  return {.form = "nostalgia", .tiles = {{tile, [entry] { detach(openEntry(*entry)); }}}};
}

RowContent matches(const RowSources& from) {
  RowContent row{"matches", I18n::l("Match ce soir", "Match tonight")};
  // One time for both uses below, so that the choice of matches and their labels agree.
  const QDateTime now = Clock::now();
  for (const SportEvent& match : SportsTonight::today(from.content.matches, now).mid(0, 4)) {
    const QString when =
        match.kickoff > now ? Format::clock(match.kickoff) : I18n::l("En cours", "Live now");
    row.tiles.push_back(
        {{.key = match.id, .title = match.label(), .badge = when + " · " + match.league},
         [match] { Pages::get().push("sport_event", {{"event", QVariant::fromValue(match)}}); }});
  }
  return row;
}

setting::Key<QString> nudgeSetting() {
  // The key holds the profile's id, so putting the reminder aside in one profile leaves it in the
  // others.
  return setting::listNudge.of(Store::get().profiles().currentId());
}

QString thisWeek() { return QString::number(listNudgeWeek(Clock::now())); }

// Only the week's number is stored. Once another week begins it no longer matches, and the
// reminder may return without anything being cleared.
bool isNudgePutAside() { return Store::get().settings().get(nudgeSetting()) == thisWeek(); }

void putNudgeAside() { Store::get().settings().set(nudgeSetting(), thisWeek()); }

RowContent nudge(const RowSources& from) {
  // `from.nudge` may have been found before the reminder was put aside or the audience changed, so
  // both are checked again whenever the row is made.
  if (!from.nudge || isNudgePutAside() ||
      Remembered::get().permitted(QList{from.nudge->item}).isEmpty())
    return {};
  const MediaItem item = from.nudge->item;
  const HomeTile tile{
      .title = I18n::l("« %1 » est dans ta liste %2.", "“%1” has been in your list %2.")
                   .arg(Quality::cleanTitle(item.name), listNudgeSince(from.nudge->ageInDays))};
  const auto view = [item] {
    // Looking at the title settles the reminder for this week just as dismissing it does. It is
    // put aside first, before the page opens.
    putNudgeAside();
    detach(openListed(item));
  };
  // This tile has two actions: the first opens the title, the second only puts the reminder aside.
  // `TileRow::run` is told which of them to take.
  return {.form = "nudge", .tiles = {{tile, view, putNudgeAside}}};
}

} // namespace

const std::vector<HomeRowKind>& homeRowKinds() {
  // Built once, at the first call. The labels are functions for that reason: each call asks for
  // the text anew, so a change of language reaches them.
  static const std::vector<HomeRowKind> kinds{
      {"hero", [] { return I18n::l("À l’affiche", "Featured"); }, false, hero},
      {"continue", [] { return I18n::l("Reprendre", "Continue watching"); }, false, nullptr},
      {"surprise", [] { return I18n::l("Lance un truc", "Just play something"); }, false, surprise},
      {"nudge", [] { return I18n::l("Rappel de ta liste", "Your list reminder"); }, false, nudge},
      {"mylist", [] { return I18n::l("Ma liste", "My list"); }, false, myList},
      {"heroes", [] { return I18n::l("Tes héros (profil enfant)", "Your heroes (kids profile)"); },
       false, heroes},
      {"top10", [] { return I18n::l("Top 10 de la semaine", "Top 10 this week"); }, true, topTen},
      {"because", [] { return I18n::l("Selon tes goûts", "Based on your taste"); }, true, because},
      {"recentchannels", [] { return I18n::l("Chaînes récentes", "Recent channels"); }, false,
       recentChannels},
      {"favchannels", [] { return I18n::l("Chaînes favorites", "Favorite channels"); }, false,
       favoriteChannels},
      {"recentadded", [] { return I18n::l("Ajoutés récemment", "Recently added"); }, false,
       recentlyAdded},
      {"gems", [] { return I18n::l("Pépites méconnues", "Hidden gems"); }, true, gems},
      {"weekend",
       [] { return I18n::l("Séries à finir en un week-end", "Series to finish in a weekend"); },
       true, weekend},
      {"recos", [] { return I18n::l("De la part de tes proches", "From friends"); }, true, recos},
      {"sports", [] { return I18n::l("Match ce soir", "Match tonight"); }, false, matches},
      {"tonight", [] { return I18n::l("Soirée cinéma", "Movie night"); }, false, tonight},
      {"saga", [] { return I18n::l("Sagas", "Collections"); }, false, saga},
      {"collection", [] { return I18n::l("Collection du jour", "Collection of the day"); }, true,
       collection},
      {"nostalgia", [] { return I18n::l("Souvenirs", "Memories"); }, false, nostalgia},
      {"genres", [] { return I18n::l("Genres", "Genres"); }, false, genres},
      {"explore", [] { return I18n::l("Explorer", "Explore"); }, false, explore},
  };
  return kinds;
}

const HomeRowKind* homeRowKind(const QString& id) {
  const auto& kinds = homeRowKinds();
  const auto found = std::ranges::find_if(kinds, [&](const auto& kind) { return id == kind.id; });
  // The pointer leads into the static table, which never changes, so it may be kept.
  return found == kinds.end() ? nullptr : &*found;
}

std::optional<ListReminder::Nudge> dueListNudge() {
  // The put-aside week is checked first, which spares the search through the list.
  return isNudgePutAside() ? std::nullopt : Store::get().listReminder().find();
}
