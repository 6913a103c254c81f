/*
 * Setting an event fetches its broadcasters, the categories and the live channels, picks the
 * matching channels on a worker, then asks the guides of the first rows, one after another, for
 * the event's programme. A new filter re-enters this chain at the picking, and a changed guide at
 * the last step. The steps hold turns of `_life`, `_search` or `_probing` and give up after a wait
 * once a newer turn has begun. `_found` and `_hits` are filled in the same order, so a row number
 * of the shown list also finds its channel.
 */
#include "sports/event/event_channels.h"

#include "base/worker.h"
#include "catalog/catalog.h"
#include "guide/channel_guide.h"
#include "playback/open_player.h"
#include "sources/human_error.h"
#include "sports/event/match_reminders.h"
#include "sports/event/sport_channel_match.h"
#include "sports/service/sports_db.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"

namespace {

// Rows from this number on are not probed: of 20 hits, rows 0 to 11 start as pending and rows 12
// to 19 don't.
constexpr int probedHits = 12;

QCoro::Task<> setReminder(SportEvent event) {
  const bool isSet = co_await MatchReminders::add(event);
  showToast(isSet ? I18n::l("Rappel programmé 10 min avant le match ✓",
                            "Reminder set 10 min before the game ✓")
                  : I18n::l("Notifications indisponibles sur cet appareil.",
                            "Notifications unavailable on this device."));
}

} // namespace

// The guide of a playlist or a portal may come only after the page has opened.
EventChannels::EventChannels(QObject* parent) : QObject(parent) {
  connect(&ChannelGuide::get(), &ChannelGuide::changed, this, [this] { detach(probeGuides()); });
}

// Freeing twenty thousand channels takes longer than a frame.
EventChannels::~EventChannels() {
  detach(inBackground([channels = std::move(_channels)]() mutable { channels = {}; }));
}

void EventChannels::setSportEvent(const QVariant& event) {
  _event = event.value<SportEvent>();
  emit changed();
  detach(load());
}

QString EventChannels::whenAndWhere() const {
  QStringList parts{_event.whenLabel(), _event.venue};
  parts.removeAll(QString());
  return parts.join(u" · ");
}

// The channels are already held, so only the picking runs again, without a new request for them.
void EventChannels::setFilter(const QString& broadcaster) {
  _filter = broadcaster;
  detach(rebuildHits());
}

void EventChannels::play(int row) {
  if (!_opening) detach(open(_found.at(row)));
}

void EventChannels::remind() const { detach(setReminder(_event)); }

QCoro::Task<> EventChannels::load() {
  const auto alive = _life.next();
  if (const Source* source = Store::get().sources().current()) _source = *source;
  // This request and the one for categories start before the wait for the channels, so all three
  // overlap. Their limits count only from the awaits below, one after the other, and so add at
  // most about 8 s once the channels are there.
  auto askedTv = SportsDb::tvFor(_event.id);
  const Audience viewer = Audience::current();
  const Catalog catalog(_source);
  auto askedCategories = catalog.categories(MediaKind::live);
  auto channels = co_await catalog.streams(MediaKind::live, viewer);
  // The sports channels are worth showing without either.
  const auto broadcasters = (co_await within(4s, std::move(askedTv))).valueOr({});
  const auto categories = (co_await within(4s, std::move(askedCategories))).valueOr({});
  // None of the answers is stored before this check, so late ones can't overwrite those of a newer
  // event.
  if (!alive()) co_return;
  _categories = categories;
  _broadcasters.show({broadcasters.begin(), broadcasters.end()});
  if (!channels)
    _trouble = humanError(channels.failure());
  else if (viewer.isKids())
    _trouble =
        I18n::l("Aucune chaîne ouverte à ce profil enfant ne montre ce match. Un adulte peut "
                "en ouvrir d'autres dans Paramètres › Contrôle parental.",
                "No channel that is open to this kids profile shows this game. An adult can "
                "open more in Settings › Parental controls.");
  if (channels) _channels = std::move(*channels);
  co_await rebuildHits();
}

QCoro::Task<> EventChannels::rebuildHits() {
  const auto wanted = _search.next();
  // A running probe remembers a row number of the old list, so it has to end before the rows are
  // replaced.
  _probing.end();
  _hits.show({});
  _loading = true;
  emit changed();
  const auto rows = _broadcasters.rows();
  const ChannelPrefs prefs = Store::get().arrangements().channelPrefs();
  const auto found = co_await inBackground([channels = _channels, categories = _categories, prefs,
                                            named = QList<Broadcaster>(rows.begin(), rows.end()),
                                            filter = _filter] {
    return SportChannelMatch::hits(prefs.visible(channels), categories, named, filter);
  });
  if (!wanted()) co_return;

  _found = found;
  std::vector<ChannelHit> hits;
  for (const MediaItem& channel : found)
    hits.push_back({.id = channel.id,
                    .name = prefs.nameOf(channel),
                    .cover = channel.cover,
                    .isPending = std::ssize(hits) < probedHits && canBeInGuide()});
  _hits.show(std::move(hits));
  _loading = false;
  emit changed();
  co_await probeGuides();
}

// `programOf` needs the kick-off for its time window and the teams for the titles. The pending
// marks and the probing both use this test, so no row waits for a probe that won't start.
bool EventChannels::canBeInGuide() const {
  return _event.kickoff.isValid() && !_event.teamTokens().isEmpty();
}

QCoro::Task<> EventChannels::probeGuides() {
  const auto wanted = _probing.next();
  if (!canBeInGuide()) co_return;
  for (int row = 0; row < std::min(_hits.count(), probedHits); ++row) {
    ChannelHit hit = _hits.at(row);
    // A guide change restarts the loop at the top; rows that already have their programme are not
    // asked again.
    if (!hit.program.isEmpty()) continue;
    const auto programs = co_await ChannelGuide::get().schedule(_source, hit.id, wanted);
    if (!wanted()) co_return;
    if (const auto program = SportChannelMatch::programOf(_event, programs.valueOr({})))
      hit.program =
          I18n::l("« %1 » %2", "“%1” %2").arg(program->title, Format::clock(program->start));
    // A failed guide, or one without the event, also ends the waiting of its row.
    hit.isPending = false;
    _hits.update(row, std::move(hit));
  }
}

QCoro::Task<> EventChannels::open(MediaItem channel) {
  // Joins the current turn instead of starting one, so opening a channel doesn't cancel a load
  // that is still running, while a newly set event does cancel the opening.
  const auto alive = _life.now();
  _opening = true;
  PlayRequest request = co_await playRequestFor(_source, channel);
  if (!alive()) co_return;
  _opening = false;
  request.zapList = _found;
  if (request.hasStream())
    detach(openPlayer(request));
  else
    showToast(I18n::l("Flux indisponible.", "Stream unavailable."));
}
