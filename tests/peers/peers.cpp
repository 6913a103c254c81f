/*
 * Runs a whole set of demo services on a thread of their own and lets a caller on another thread
 * steer and question them through plain method calls. `Peers` hands its work to `Host`, which
 * sends an action to that thread, blocks until it has run and brings back the result. A change is
 * therefore in force when its setter returns. The household, the address and the request log are
 * read directly, without that detour. The services share one household, one count of connections
 * and one set of ids, so their order of construction matters.
 */
#include "peers/peers.h"

#include <QThread>
#include <future>

#include "base/clock.h"
#include "peers/front_door.h"
#include "peers/services/accounts.h"
#include "peers/services/backend.h"
#include "peers/services/chat.h"
#include "peers/services/guides.h"
#include "peers/services/help_desk.h"
#include "peers/services/leaderboard.h"
#include "peers/services/movie_database.h"
#include "peers/services/pairing.h"
#include "peers/services/panel.h"
#include "peers/services/panel_desk.h"
#include "peers/services/pictures.h"
#include "peers/services/playlist.h"
#include "peers/services/portal.h"
#include "peers/services/portal_catalog.h"
#include "peers/services/ratings.h"
#include "peers/services/reco_inboxes.h"
#include "peers/services/room_relay.h"
#include "peers/services/segment_databases.h"
#include "peers/services/shelf.h"
#include "peers/services/sports_data.h"
#include "peers/services/streams.h"
#include "peers/services/subtitle_service.h"
#include "peers/services/video_site.h"
#include "peers/services/weather_service.h"

namespace {

/// All that lives on the peers' thread. To add a service, name it here twice.
struct Services {
  // Members are built in the order of their declaration, whatever order this list has: the door
  // comes first because the provider needs its address, and the shared `lines` and `ids` come
  // before the services that refer to them.
  Services(Peers& peers, const Peers::Options& options, const DemoHousehold& household,
           RequestLog& log)
      : door(std::make_unique<FrontDoor>(log, options.port)), provider{door->address(), household},
        panelDesk(peers), streams(household, lines, ids, options.liveHeadStart, options.showsClock),
        panel(provider, lines, ids), portal(provider, streams, ids, options.portal),
        playlist(provider, lines, ids), guides(household) {
    door->setServices({&shelf,     &rooms,         &pictures, &movies,  &ratings, &leaderboard,
                       &recos,     &helpDesk,      &sports,   &chat,    &weather, &segments,
                       &subtitles, &portalCatalog, &accounts, &pairing, &backend, &panel,
                       &panelDesk, &portal,        &playlist, &guides,  &videos,  &streams});
    lines.setLimit(Account::OneConnection, 1);
    // The portal gets at least one line, so a limit of 0 becomes 1 here, while the two accounts
    // below receive the 0 as it is. A limit of 5 is 5 for all three.
    lines.setLimit(Account::Portal, std::max(options.connectionLimit, 1));
    for (const auto account : {Account::Good, Account::Playlist}) {
      lines.setLimit(account, options.connectionLimit);
    }
  }

  // Open calls refer to the services, so they end first.
  ~Services() { door.reset(); }

  // Held by pointer so that the destructor can end it ahead of the rest. Left to the usual reverse
  // order, it would go last, after the services it calls.
  std::unique_ptr<FrontDoor> door;
  DemoProvider provider;
  PanelDesk panelDesk;
  // The one count of connections, shared by the streams, the panel and the playlist, and set from
  // outside through `Peers`.
  Lines lines;
  // Shared by the streams, the panel, the portal and the playlist, so that a change of ids reaches
  // them together.
  PanelIds ids;
  Shelf shelf;
  RoomRelay rooms;
  Backend backend;
  Accounts accounts{provider.address, backend};
  Pairing pairing;
  PaintedPictures pictures;
  // Has to stay above `portal`, which is built with a reference to it, as `backend` has to stay
  // above `accounts`.
  Streams streams;
  Panel panel;
  Portal portal;
  Playlist playlist;
  Guides guides;
  MovieDatabase movies{provider};
  VideoSite videos;
  Ratings ratings;
  Leaderboard leaderboard;
  RecoInboxes recos;
  HelpDesk helpDesk;
  SportsData sports{provider};
  WeatherService weather;
  SegmentDatabases segments;
  SubtitleService subtitles{provider};
  Chat chat{provider.household};
  PortalCatalog portalCatalog{provider, portal};
};

} // namespace

// Owns the thread and all that lives on it. The services are built, used and destroyed there;
// other threads reach them only through `with()`.
class Peers::Host {
public:
  // The thread must be running before `run()` is called, because that waits for the thread's event
  // loop to take the action. The address is copied afterwards, so that reading it later needs no
  // change of thread.
  Host(Peers& peers, const Options& options) : household(options.size, Clock::now()) {
    _thread.setObjectName("peers");
    _inbox.moveToThread(&_thread);
    _thread.start();
    run([&] { _services = std::make_unique<Services>(peers, options, household, log); });
    address = _services->provider.address;
  }

  ~Host() {
    // The services end on the thread they were made on, while its event loop still runs. Only then
    // may the loop be told to quit, and the wait is needed because a `QThread` must not be
    // destroyed while it runs.
    run([this] { _services.reset(); });
    _thread.quit();
    _thread.wait();
  }

  /// Runs the action on the peers' thread and answers its result.
  template <typename Action> auto with(Action action) {
    // The task keeps the result, or an exception, which `get()` then throws in the caller's thread
    // and not in the event loop. Capturing by reference is enough, as this frame stays until the
    // action is done.
    std::packaged_task task([&] { return action(*_services); });
    // Wrapped in a lambda because a `std::packaged_task` cannot be copied, which `std::function`
    // demands of what it holds.
    run([&task] { task(); });
    return task.get_future().get();
  }

  // Takes an id of the household and translates it into the one listed for this account. It asks
  // on the peers' thread, since `setPanelHabits()` can change the ids; an address made before such
  // a change keeps the old one.
  QString streamUrl(const QString& kind, Account account, int id, const QString& extension) {
    const int listedId = with([&](Services& all) { return all.streams.idsFor(account).of(id); });
    return address + Streams::pathOf(kind, account, listedId, extension);
  }

  // Constant, and made before the services that refer to it, so any thread may read it without
  // `with()`.
  const DemoHousehold household;
  // The door gets it on the peers' thread, while `requests()` and `clearRequests()` use it
  // directly from the caller's.
  RequestLog log;
  QString address;

private:
  void run(const std::function<void()>& action) {
    // A blocking call to one's own thread would wait for itself forever. This way serves code on
    // the peers' thread that calls `Peers`, such as a service that was given a reference to it.
    if (QThread::currentThread() == &_thread) return action();
    QMetaObject::invokeMethod(&_inbox, action, Qt::BlockingQueuedConnection);
  }

  QThread _thread;
  // Does nothing but live on the thread: Qt runs a queued call on the thread of the object it is
  // addressed to.
  QObject _inbox;
  std::unique_ptr<Services> _services;
};

Peers::Peers() : Peers(Options{}) {}

// `_host` is still empty while the host is being made, so nothing that is built there may call
// this `Peers` before the constructor has ended.
Peers::Peers(const Options& options) : _host(std::make_unique<Host>(*this, options)) {}

// Written here, where `Host` is complete, because the smart pointer has to know the type it
// deletes.
Peers::~Peers() = default;

bool Peers::isListening() const {
  return _host->with([](Services& all) { return all.door->isListening(); });
}

QString Peers::address() const { return _host->address; }

const DemoHousehold& Peers::household() const { return _host->household; }

QString Peers::backendAddress() const { return address() + Backend::root; }

QString Peers::backendToken() { return Backend::token; }

Peers::Source Peers::panel(Account account) const {
  const auto login = Login::of(account);
  return {"xtream", "Maison", address(), login.user, login.password, {}};
}

// The path depends on the software that the portal runs. User and password stay empty, as the MAC
// address stands for the account.
Peers::Source Peers::portal() const {
  const bool isOriginal = _host->with([](Services& all) { return all.portal.isOriginal(); });
  const QString url = address() + (isOriginal ? "/stalker_portal/c/" : "/c/");
  return {"stalker", "Salon", url, {}, {}, Portal::mac};
}

Peers::Source Peers::playlist() const {
  const auto login = Login::of(Account::Playlist).inQuery();
  return {"m3u", "Chalet", address() + "/get.php?" + login + "&type=m3u_plus", {}, {}, {}};
}

// Only the path changes; the login and the type behind it stay the same.
Peers::Source Peers::packedPlaylist() const {
  auto source = playlist();
  source.url.replace("/get.php", "/get.m3u.gz");
  return source;
}

QString Peers::guideUrl(GuideFile file) const { return address() + Guides::pathOf(file); }

// The index is a position in the household's list and not an id, and has to lie within it.
QString Peers::liveUrl(int index, const QString& extension, Account account) const {
  return _host->streamUrl("live", account, household().channels.at(index).id, extension);
}

QString Peers::filmUrl(int index, const QString& extension, Account account) const {
  return _host->streamUrl("movie", account, household().films.at(index).id, extension);
}

// Counts through the episodes of the first series only, so the household needs at least one
// series.
QString Peers::episodeUrl(int index, const QString& extension, Account account) const {
  const int id = DemoHousehold::episodes(household().series.first()).at(index).id;
  return _host->streamUrl("series", account, id, extension);
}

// This channel and the two below have fixed ids, which go into the address without the translation
// in `streamUrl()`.
QString Peers::fullHdLiveUrl() const {
  return address() + Streams::pathOf("live", Account::Good, Streams::fullHdChannel, "ts");
}

QString Peers::interlacedUrl() const {
  return address() + Streams::pathOf("live", Account::Good, Streams::interlacedChannel, "ts");
}

QString Peers::radioUrl() const {
  return address() + Streams::pathOf("live", Account::Good, Streams::radioChannel, "ts");
}

QString Peers::pictureUrl(const QString& shape, const QString& name) const {
  return address() + picturePath(shape, name);
}

// The bytes are on the shelf before the address is returned, so it can be fetched at once.
QString Peers::serve(const QString& path, const QByteArray& bytes, const QByteArray& type) {
  _host->with([&](Services& all) { all.shelf.put(path, bytes, type); });
  return address() + path;
}

void Peers::setFault(const QString& match, const Fault& fault) {
  _host->with([&](Services& all) { all.door->setFault(match, fault); });
}

void Peers::clearFault(const QString& match) {
  _host->with([&](Services& all) { all.door->clearFault(match); });
}

void Peers::clearFaults() {
  _host->with([](Services& all) { all.door->clearFaults(); });
}

void Peers::setConnectionLimit(Account account, int limit) {
  _host->with([&](Services& all) { all.lines.setLimit(account, limit); });
}

void Peers::setLineHabits(Account account, LineHabits habits) {
  _host->with([&](Services& all) { all.lines.setHabits(account, habits); });
}

void Peers::setPlaylistHabits(PlaylistHabits habits) {
  _host->with([&](Services& all) { all.playlist.setHabits(habits); });
}

// All services change within one action on their thread, so no other action can run between the
// first of these lines and the last.
void Peers::setPanelHabits(PanelHabits habits) {
  _host->with([&](Services& all) {
    all.ids = habits.hasNewIds;
    all.panel.setHabits(habits);
    all.portal.setHalved(habits.halvesLists);
    all.playlist.setPanelHabits(habits);
    all.streams.setBareChannels(habits.hasBareChannels);
  });
}

PanelHabits Peers::panelHabits() const {
  return _host->with([](Services& all) { return all.panel.habits(); });
}

void Peers::endSubscription(Account account, Lapse lapse) {
  _host->with([&](Services& all) { all.lines.setLapse(account, lapse); });
}

void Peers::renewSubscription(Account account) {
  _host->with([&](Services& all) { all.lines.setLapse(account, {}); });
}

void Peers::occupyLine(Account account) {
  _host->with([&](Services& all) { all.lines.occupy(account); });
}

void Peers::freeLines(Account account) {
  _host->with([&](Services& all) { all.lines.vacate(account); });
}

void Peers::cutLiveStreams(LiveEnd how) {
  _host->with([&](Services& all) { all.streams.cutLive(how); });
}

void Peers::keepBroadcasts() {
  _host->with([](Services& all) { all.streams.keepBroadcasts(); });
}

// The list is returned by value, so it stays as it was while the peers' thread goes on.
QByteArrayList Peers::broadcasts() const {
  return _host->with([](Services& all) { return all.streams.keptBroadcasts(); });
}

void Peers::setArchiveHabits(ArchiveHabits habits) {
  _host->with([&](Services& all) { all.streams.setArchiveHabits(habits); });
}

void Peers::setProgramme(Programme programme) {
  _host->with([&](Services& all) { all.streams.setProgramme(programme); });
}

void Peers::setPortalPath(const QString& path) {
  _host->with([&](Services& all) { all.portal.setPath(path); });
}

void Peers::expirePortalToken(PortalRefusal how) {
  _host->with([&](Services& all) { all.portal.expireToken(how); });
}

void Peers::setPortalLinksSingleUse(bool singleUse) {
  _host->with([&](Services& all) { all.portal.setLinksSingleUse(singleUse); });
}

QByteArray Peers::cloudDocument(const QString& key) const {
  return _host->with([&](Services& all) { return all.backend.document(key); });
}

void Peers::setCloudDocument(const QString& key, const QByteArray& json) {
  _host->with([&](Services& all) { all.backend.setDocument(key, json); });
}

QList<ServedRequest> Peers::requests(const QString& match) const {
  return _host->log.matching(match);
}

// Counts every request that matches, repeated ones too, since the last `clearRequests()`.
int Peers::count(const QString& match) const { return int(requests(match).size()); }

void Peers::clearRequests() { _host->log.clear(); }

// Tells the state of one moment: the peers' thread runs on, and the number may have changed by the
// time the caller looks at it.
int Peers::openStreams(Account account) const {
  return _host->with([&](Services& all) { return all.lines.open(account); });
}

int Peers::refusedStreams(Account account) const {
  return _host->with([&](Services& all) { return all.lines.refused(account); });
}

int Peers::cutStreams(Account account) const {
  return _host->with([&](Services& all) { return all.lines.cut(account); });
}
