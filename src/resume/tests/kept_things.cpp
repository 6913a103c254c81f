/*
 * Fills a store with all kinds of kept things for two viewers, then reads them back as plain
 * sentences. The sentences name titles as the panel offers them at that moment, so those from
 * before and after a new day can be compared. keepEverything() writes through the same stores and
 * player state that the program uses; awakeOnANewDay() moves the clock and refreshes the
 * catalogue; now() selects each viewer in turn and gathers the sentences in `_told`. Films, series
 * and channels are picked by their place in the panel's lists, so the panel must offer enough of
 * them.
 */
#include "resume/tests/kept_things.h"

#include "base/files.h"
#include "base/http.h"
#include "cards/open_title.h"
#include "catalog/catalog.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_refresh.h"
#include "catalog/provider_info.h"
#include "downloads/downloads.h"
#include "downloads/offline.h"
#include "downloads/rec_scheduler.h"
#include "guide/reminders/program_reminders.h"
#include "media/episode_item.h"
#include "media/episode_number.h"
#include "media/quality.h"
#include "playback/state/watch_progress.h"
#include "resume/resume.h"
#include "sources/testing/peer_sources.h"

namespace {

// The panel needs at least this many films, since they are taken by place without a check. Series
// may be fewer.
constexpr int keptFilms = 40;
constexpr int keptSeries = 12;
constexpr int filmSeconds = 6000;
constexpr int episodeSeconds = 2400;
const QStringList viewers{"anna", "ben"};

EpgProgram tonight() {
  // So far ahead that the programme stays in the future however often the clock is moved on by a
  // day.
  const QDateTime start({2200, 1, 1}, {20, 0});
  return {.title = "Tonight", .start = start, .end = start.addSecs(3600)};
}

/// Watches as the player does that is left at this second.
void watchTo(int second, int length, PlayRequest request) {
  PlaybackState state{.request = std::move(request), .engine = nullptr};
  const ResumePoint resume(state, {});
  WatchProgress progress(state, resume, [](int) {});
  // Length and position are set before positionChanged(), which has no arguments and must find
  // them in the state.
  state.duration = length;
  state.position = second;
  progress.positionChanged();
}

QStringList namesOf(const QList<MediaItem>& channels, const QHash<QString, QString>& today) {
  QStringList names;
  // A channel kept as "News" whose id now belongs to "Sport" reads "Sport as News"; with an id
  // that is gone it reads "nothing as News". When both names agree, the name stands alone.
  for (const MediaItem& channel : channels)
    names << today.value(channel.id, "nothing") +
                 (today.value(channel.id) == channel.name ? QString() : " as " + channel.name);
  return names;
}

/// As the page of the series makes it.
MediaItem itemOf(const MediaItem& series, const Episode& episode) {
  MediaItem item = EpisodeItem::itemFor(episode, series);
  // Series 12 and episode 34 give "12_34". tellOfSeries() builds the same id to find these entries
  // again.
  item.id = series.id + u'_' + episode.id;
  return item;
}

QString quoted(const QString& name) { return u'"' + name + u'"'; }

} // namespace

KeptThings::KeptThings(const Source& panel) : _panel(panel) {
  _window.openQml("Page { TButton { text: \"Home\" } }");
  // Opens where a title can't play, and is left at once.
  EXPECT_TRUE(_titlePage.open());
  // The page closes itself as soon as it has been built. openEntry() ends when its page has
  // closed, so without this a wait for a title that can't play would not come back.
  _titlePage.write(
      "import QtQuick; import Tavlo.Ui; Page { property var item; property var cardPlace;"
      " property var variants; property var autoplay;"
      " Component.onCompleted: Qt.callLater(close) }");
  _titlePage.close();
  for (const char* name : {"fiche_vod", "fiche_series"})
    Pages::get().add(name, QUrl::fromLocalFile(_titlePage.fileName()));
  // The store may already hold the viewers from an earlier round; they are added once.
  for (const QString& viewer : viewers)
    if (!_store.profiles().byId(viewer))
      EXPECT_TRUE(wait(_store.profiles().add({.id = viewer, .name = viewer})));
  Downloads::get().init();
}

void KeptThings::awakeOnANewDay() {
  // Each call goes one day further, which makes the catalogue due for the refresh below.
  Clock::set(Clock::now().addDays(1));
  if (_panel.type == SourceType::m3u) Catalog::forget(_panel.id); // as when the program starts
  for (const MediaKind kind : {MediaKind::vod, MediaKind::series})
    EXPECT_TRUE(wait(CatalogRefresh::ifDue(_panel, kind)).succeeded());
  // Called for its effect: the live list is read again, and the result isn't needed here.
  std::ignore = channels();
}

Cards KeptThings::cards(MediaKind kind) const {
  return wait(CatalogDb::page(_panel.id, kind, Audience::unrestricted(),
                              {.limit = 2000, .excludeAdult = false}))
      .valueOr({});
}

QList<MediaItem> KeptThings::channels() const {
  auto listed = wait(Catalog(_panel).streams(MediaKind::live, Audience::unrestricted()));
  QList<MediaItem> all = std::move(listed).valueOr({});
  // Names that begin with '#' are left out before channels are picked by place, so they are
  // neither kept nor told.
  all.removeIf([](const MediaItem& channel) { return channel.name.startsWith(u'#'); });
  return all;
}

QList<Episode> KeptThings::episodesOf(const MediaItem& series) const {
  auto bundle = wait(ProviderInfo::series(_panel, series.id));
  QList<Episode> episodes = std::move(bundle).valueOr({}).episodes;
  // Sorted by number, so that place 0 is the first episode in whatever order the provider lists
  // them.
  std::ranges::sort(episodes, {}, &EpisodeNumber::of);
  return episodes;
}

// Keeping

void KeptThings::keepEverything() {
  const Cards films = cards(MediaKind::vod), series = cards(MediaKind::series);
  const QList<MediaItem> listed = channels();
  for (const QString& viewer : viewers) {
    // 0 for the first viewer and 1 for the second. It shifts what each of them does with the same
    // title.
    const auto turn = int(viewers.indexOf(viewer));
    _store.profiles().select(viewer);
    const MediaList list = *wait(_store.lists().create(viewer + "'s list", {}));
    // The first film gets way 0 from the first viewer and way 2 from the second. The sixth gets
    // way 5, which keeps nothing, and then (5 + 2) % 6 = 1.
    for (int place = 0; place < keptFilms; ++place)
      keepFilm(films[place], (place + 2 * turn) % 6, list.id);
    // Here the shift is one: the first series gets way 0 from one viewer and way 1 from the other.
    for (int place = 0; place < std::min<qsizetype>(keptSeries, series.size()); ++place)
      keepSeries(series[place].item, (place + turn) % 4, list.id);
    keepOwn(listed, turn);
  }
  keepForAll(listed);
  // Written out before the method returns, so a store that is opened afterwards finds everything.
  EXPECT_TRUE(wait(_store.flush()));
}

void KeptThings::watch(const VariantGroup& film, int second) {
  // Plays the last version under the card's item, as a user does who picks a version. The history
  // thus holds two ids where the versions differ, and both have to survive.
  PlayRequest request = wait(playRequestFor(_panel, film.versions.last()));
  request.item = film.item;
  request.versionId = film.versions.last().id;
  request.versionName = film.versions.last().rawName();
  watchTo(second, filmSeconds, request);
}

void KeptThings::watch(const MediaItem& series, const Episode& episode, int second) {
  const MediaItem item = itemOf(series, episode);
  watchTo(second, episodeSeconds, wait(playRequestFor(_panel, item, episode)));
}

void KeptThings::keepFilm(const VariantGroup& film, int way, const QString& listId) {
  // 600 of 6000 seconds leaves a film begun, while the full length finishes it. Way 3 joins a
  // heart with a finished film.
  switch (way) {
  case 0: _store.favorites().toggle(film.item); return;
  case 1: return watch(film, 600);
  case 2: return _store.history().markSeen({film.item}, true);
  case 3: _store.favorites().toggle(film.item); return watch(film, filmSeconds);
  case 4: EXPECT_TRUE(wait(_store.lists().toggle(listId, film.item))); return;
  default: return;
  }
}

void KeptThings::keepSeries(const MediaItem& series, int way, const QString& listId) {
  // The ways below take episodes by place without a check; way 1 reaches the fourth, so a series
  // needs at least four.
  const Episodes episodes = episodesOf(series);
  switch (way) {
  case 0:
    _store.favorites().toggle(series);
    // The order matters: the first episode is finished before the second is begun, as when someone
    // watches on.
    watch(series, episodes[0], episodeSeconds);
    return watch(series, episodes[1], 300);
  case 1: {
    // Three episodes are marked as seen and the fourth is offered next, without the player having
    // run.
    _store.history().markSeen(
        {itemOf(series, episodes[0]), itemOf(series, episodes[1]), itemOf(series, episodes[2])},
        true);
    const MediaItem next = itemOf(series, episodes[3]);
    return _store.history().saveUpNext({.id = next.id,
                                        .kind = next.kind,
                                        .title = next.name,
                                        .url = wait(Catalog(_panel).episodePlayUrl(episodes[3])),
                                        .versionName = next.writtenName()},
                                       _panel.id, false);
  }
  case 2:
    // The series' name is saved in place of a language, so the sentence about it shows which
    // series the note came from.
    _store.playbackNotes().rememberSeriesTrack(_panel.id, series, PlaybackNotes::Track::Audio,
                                               {series.name, {}});
    EXPECT_TRUE(wait(_store.lists().toggle(listId, series)));
    return;
  default: return watch(series, episodes.last(), 200);
  }
}

void KeptThings::keepOwn(const QList<MediaItem>& channels, int first) {
  const LiveGroup group = _store.channels().createGroup("Evening");
  // The second viewer starts one channel later, so the first channel gets a heart from one viewer
  // alone. Places with remainder 3 are left untouched.
  for (qsizetype place = first; place < channels.size(); ++place) {
    const MediaItem& channel = channels[place];
    if (place % 4 == 0) _store.favorites().toggle(channel);
    if (place % 4 == 1) _store.channels().toggleInGroup(group.id, channel);
    if (place % 4 == 2) _store.channels().noteRecent(channel);
  }
  // Saved per viewer and source. It takes place 20 or 21, so at least 22 channels are needed for
  // both viewers.
  _store.settings().set(setting::liveResume.of(_store.profiles().currentId(), _panel.id),
                        {{"channel", channels[20 + first].toStored()}});
}

void KeptThings::keepForAll(const QList<MediaItem>& channels) {
  Json order = Json::array(), screens = Json::array();
  // Takes 50 channels by place without a check, which is the largest number of channels needed
  // here.
  for (int place = 0; place < 50; ++place) {
    const MediaItem& channel = channels[place];
    // Each id goes in front, so the saved order runs backwards: 48, 44 and so on down to 0. A
    // sorted list would not show whether the order is respected.
    if (place % 4 == 0) order.insert(order.begin(), channel.id);
    switch (place % 5) {
    case 0: _store.arrangements().hideChannel(channel); break;
    case 1: _store.arrangements().renameChannel(channel, "Our " + channel.name); break;
    // The place is part of the value, so a mix-up of channels shows: place 2 plays at 52, and
    // place 3 below is shifted by 63 minutes.
    case 2: _store.channels().setVolume(channel, 50 + place); break;
    case 3: _store.channels().setEpgShiftMinutes(channel, 60 + place); break;
    default:
      // Places 4, 9, 14 and 19 fill the four screens; later ones still get a reminder and a
      // recording.
      if (screens.size() < 4) screens.push_back(channel.toStored());
      wait(ProgramReminders::instance().add({_panel.id, channel, "Tonight", tonight().start}));
      RecScheduler::instance().arm(_panel.id, channel, tonight());
    }
  }
  _store.settings().set(setting::liveFavOrder, order);
  _store.settings().set(setting::multiview.of(_panel.id), {{"channels", screens}});

  // The loop over the viewers left the last one selected. The downloads are begun as the first.
  _store.profiles().select(viewers.first());
  const Cards films = cards(MediaKind::vod);
  const MediaItem series = cards(MediaKind::series).first().item;
  const Episodes episodes = episodesOf(series);
  const auto downloadFilm = [&](const VariantGroup& film, bool isPaused) {
    // The card's item is what the download is listed under, while the stream comes from the last
    // version.
    const MediaItem& version = film.versions.last();
    download({.item = film.item, .url = wait(Catalog(_panel).playUrl(version)), .stream = version},
             isPaused);
  };
  for (const int place : {7, 9}) downloadFilm(films[place], false);
  for (const int place : {1, 2})
    download({.item = itemOf(series, episodes[place]),
              .url = wait(Catalog(_panel).episodePlayUrl(episodes[place]))},
             false);
  // Paused, so it is still in the queue later, and tellOfRows() can tell where it would be loaded
  // from.
  downloadFilm(films[13], true);
}

void KeptThings::download(DownloadWish wish, bool isPaused) {
  Downloads& queue = Downloads::get();
  const MediaItem item = wish.item;
  wish.sourceId = _panel.id;
  queue.start(wish);
  // Paused directly after the start, without waiting for the file. The queue must know the
  // download by now, as the result of forId() isn't checked.
  if (isPaused) return queue.pause(queue.forId(item.id, _panel.id)->key());
  EXPECT_TRUE(waitUntil([&] { return queue.isDownloaded(item.id, _panel.id); }, 60s));
}

void KeptThings::forgetSome() {
  for (const QString& viewer : viewers) {
    _store.profiles().select(viewer);
    // The count runs on from the hearts into the history. With 7 hearts, the third and sixth go,
    // and then the second entry, which is number 9.
    int turn = 0;
    // A copy, because toggle() takes titles out of the list that is being walked.
    for (const MediaItem& favorite : QList(_store.favorites().items()))
      if (++turn % 3 == 0) _store.favorites().toggle(favorite);
    for (const WatchEntry& entry : _store.history().continueWatching())
      if (++turn % 3 == 0) _store.history().remove(entry.id, entry.kind);
  }
}

void KeptThings::turnHearts(MediaKind kind) {
  QList<MediaItem> titles = kind == MediaKind::live ? channels() : QList<MediaItem>();
  if (kind != MediaKind::live)
    for (const VariantGroup& card : cards(kind)) titles << card.item;
  for (const QString& viewer : viewers) {
    _store.profiles().select(viewer);
    // Takes places 0, 3, 6 and so on. A heart that is there goes and a missing one comes, so a
    // second call on the same list undoes the first.
    for (qsizetype place = 0; place < titles.size(); place += 3)
      _store.favorites().toggle(titles[place]);
  }
}

// Telling

/// The files of films and episodes end with what they are.
QString KeptThings::titleMarked(const QByteArray& end) const {
  // Reads the last ten bytes as a number; text that isn't one gives 0. With 7003 a film of that id
  // is looked for first, then series 7, whose name is followed by episode 3.
  const int id = end.last(std::min<qsizetype>(end.size(), 10)).toInt();
  if (const auto* film = _offer.film(id)) return film->name;
  if (const auto* series = _offer.oneSeries(id / 1000))
    return series->name + u' ' + QString::number(id % 1000);
  return "nothing";
}

QString KeptThings::titleAt(const QString& url) const {
  // Asks for the last 24 bytes, of which titleMarked() reads ten. A server that ignores the range
  // and sends the whole file gives the same result, since the end is what counts.
  const auto end = wait(Http::send({.url = url, .headers = {{"Range", "bytes=-24"}}}));
  return end ? titleMarked(end->body) : u"nothing"_qs;
}

QString KeptThings::titleOfFile(const QString& path) const {
  // A file that can't be read counts as empty, which makes its number 0.
  return titleMarked(Files::read(path).valueOr({}));
}

Meanings KeptThings::now() {
  // Starts afresh, so a second call doesn't add to the sentences of the first.
  _told.clear();
  const Cards films = cards(MediaKind::vod), series = cards(MediaKind::series);
  for (const QString& viewer : viewers) {
    _viewer = viewer;
    _store.profiles().select(viewer);
    settle();
    for (const VariantGroup& film : films) tellOfFilm(film);
    // Tells of the version that this viewer has watched, which may be another than the one on the
    // card. That is why it is asked after the viewer is selected.
    for (const VariantGroup& each : series)
      tellOfSeries(wait(versionWatched(_panel.id, each.item)));
    tellOfChannels();
    tellOfRows();
  }
  return _told;
}

Meanings KeptThings::settled() {
  // Tells again until two rounds in a row agree, because work in the background may still change
  // the store. It doesn't end while the sentences keep changing.
  for (Meanings before = now();;) {
    // The condition is never met, so this is a plain pause of 200 ms in which pending work can go
    // on.
    std::ignore = waitUntil([] { return false; }, 200ms);
    if (now() == before) return before;
    before = _told;
  }
}

void KeptThings::tellOfFilm(const VariantGroup& film) {
  const MediaItem& item = film.item;
  const auto note = [&](const QString& what) { tell(quoted(item.name) + u' ' + what); };
  if (_store.favorites().contains(item)) {
    note("has a heart");
    // Asks the provider about the id that the heart leads to now. A heart that has slipped to
    // another film shows up by the description.
    const Json info = wait(ProviderInfo::film(_panel, item.id));
    note("is described as " + Quality::cleanTitle(json::text(json::at(info, "name"))));
  }
  if (_store.history().hasFinished(item)) note("was seen");
  // The entry may lie under the id of any version. The kind is compared too, so a series' entry
  // with the same id isn't taken for the film's.
  for (const QString& id : item.allIds())
    if (const auto entry = _store.history().resumeFor(id); entry && entry->kind == item.kind)
      note(u"was left at %1"_qs.arg(entry->positionSeconds));
  for (const MediaList& list : _store.lists().all())
    if (_store.lists().contains(list.id, item)) note("is on " + list.name);
  // The name comes from the end of the file itself, so this tells what was really saved under the
  // item.
  if (const auto stored = offlineRequest(item.id, _panel.id))
    note("is on the disk: " + titleOfFile(stored->localFile));
}

void KeptThings::tellOfSeries(const MediaItem& series) {
  const auto note = [&](const QString& what) { tell(quoted(series.name) + u' ' + what); };
  if (_store.favorites().contains(series)) note("has a heart");
  for (const MediaList& list : _store.lists().all())
    if (_store.lists().contains(list.id, series)) note("is on " + list.name);
  if (const auto track =
          _store.playbackNotes().seriesTrack(_panel.id, series.id, PlaybackNotes::Track::Audio))
    note("is heard in the language of " + track->language);
  const QSet<QString> finished = _store.history().finishedEpisodes();
  const QList<WatchEntry> offers = _store.history().upNextOffers();
  for (const Episode& episode : episodesOf(series)) {
    const QString id = series.id + u'_' + episode.id;
    const QString label = EpisodeNumber::of(episode).label() + u' ';
    // Finished episodes are listed by their key and not by the plain id, so the id is converted
    // before the lookup.
    if (finished.contains(EpisodeItem::keyOf(id))) note(label + "was seen");
    if (const auto entry = _store.history().resumeFor(id))
      note(label + u"was left at %1"_qs.arg(entry->positionSeconds));
    if (std::ranges::count(offers, id, &WatchEntry::id) > 0) note(label + "is next");
    if (const auto stored = offlineRequest(id, _panel.id))
      note(label + "is on the disk: " + titleOfFile(stored->localFile));
  }
}

void KeptThings::tellOfChannels() {
  const ChannelPrefs prefs = _store.arrangements().channelPrefs();
  QHash<QString, QString> names;
  for (const MediaItem& channel : channels()) {
    // Gathers today's names on the way; listOrder() below needs them complete, so the lists are
    // told after this loop.
    names[channel.id] = channel.name;
    const auto note = [&](const QString& what) { tell(quoted(channel.name) + u' ' + what); };
    if (_store.favorites().contains(channel)) note("has a heart");
    for (const LiveGroup& group : _store.channels().groups())
      if (std::ranges::count(group.channels, channel.id, &MediaItem::id) > 0)
        note("is in " + group.name);
    if (prefs.isHidden(channel)) note("is hidden");
    // A name equal to the panel's own isn't told, so channels that nobody renamed add no sentence.
    if (const QString name = _store.arrangements().channelName(channel); name != channel.name)
      note("is called " + name);
    if (const auto volume = _store.channels().volume(channel.id))
      note(u"plays at %1 %"_qs.arg(*volume));
    // A shift of 0 is the same as none and is passed over.
    if (const int shift = _store.channels().epgShiftMinutes(channel.id))
      note(u"has its guide shifted by %1"_qs.arg(shift));
    if (hasProgramReminder(channel, tonight())) note("has a reminder");
    if (RecScheduler::instance().planned(_panel.id, channel.id, tonight().start))
      note("will be recorded");
  }

  const auto listOrder = [&](const QString& what, const QList<MediaItem>& kept) {
    tell("in order, " + what + ": " + namesOf(kept, names).join(", "));
  };
  listOrder("favourites", _store.favorites().liveChannels());
  listOrder("recent", _store.channels().recent());
  const Json last =
      _store.settings().get(setting::liveResume.of(_store.profiles().currentId(), _panel.id));
  const auto today = [&](const MediaItem& kept) {
    // The settings hold a channel as it was on the day it was saved. This looks up its present id
    // before the name is told.
    return _store.titleIds().today(_panel.id, kept);
  };
  listOrder("the last one", {today(MediaItem::fromStored(json::at(last, "channel")))});
  const Json screens = _store.settings().get(setting::multiview.of(_panel.id));
  QList<MediaItem> onScreens = itemsFromStored(json::at(screens, "channels"));
  // Replaces each channel in its place, so the order of the screens is kept for the sentence.
  std::ranges::transform(onScreens, onScreens.begin(), today);
  listOrder("the multiscreen", onScreens);
}

void KeptThings::tellOfRows() {
  for (const WatchEntry& entry : _store.history().continueWatchingAll()) {
    // Emptied before each entry, so that what is found afterwards was started by this entry alone.
    _player.played.clear();
    // Goes the whole way of a user's click, age gate and switch of source included, and comes back
    // when the player or page has closed.
    wait(resumeEntry(entry));
    // Nothing played means that resumeEntry() stopped early or opened the title's page instead.
    if (_player.played.empty()) {
      tell(quoted(entry.title) + " can't go on");
      continue;
    }
    const PlayRequest& request = _player.played.front();
    QString title =
        request.localFile.isEmpty() ? titleAt(request.url) : titleOfFile(request.localFile);
    // A kept request may hold an address that no longer works. It gets one chance to renew it
    // before the title counts as lost.
    if (title == u"nothing" && request.isKept) title = titleAt(wait(request.renew()));
    tell(u"%1 goes on from %2 as %3"_qs.arg(quoted(entry.title))
             .arg(request.startSeconds)
             .arg(title));
  }
  for (const Download* waiting : Downloads::get().items()) {
    // Finished files are told with their film or episode; here it is about those that still have
    // to be fetched.
    if (waiting->status == DlStatus::done) continue;
    QString url = waiting->address();
    // A download without an address of its own is asked for as a new play request, and the file
    // behind that address is named.
    if (url.isEmpty()) url = wait(playRequestFor(_panel, waiting->streamItem())).url;
    tell(quoted(waiting->title) + " will be downloaded from " + titleAt(url));
  }
}
