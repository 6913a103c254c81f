/*
 * Takes a live channel to the full-screen player, a replay or its catch-up page, and has the
 * preview give way for that time. Each way ends in `comeBack`, which lifts the preview's obstacle,
 * unless the opener is gone by then. `_opening` spans a whole playback, so a second `play` in
 * between is dropped. Beside that, the channel watched before the latest one is kept, and offered
 * again only after a fresh look at the store.
 */
#include "live/channel_opener.h"

#include "catalog/remembered.h"
#include "guide/catchup/catchup.h"
#include "playback/open_player.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

ChannelOpener::ChannelOpener(Surroundings around) : _around(around) {
  if (const auto last = around.memory.channel()) _lastChannel = toKeep(*last);
  around.gate.follow(Store::get(), {&Store::arrangementsChanged}, [this] { emit changed(); });
  around.gate.follow(Remembered::get(), {&Remembered::changed}, [this] { emit changed(); });
  connect(&around.categories, &LiveCategories::audienceChanged, this, &ChannelOpener::changed);
}

QCoro::Task<> ChannelOpener::play(MediaItem channel) {
  if (_opening || !_around.visibility.isVisible()) co_return;
  // Every wait below may outlast this object. `alive` has to be asked before a member is touched
  // again.
  const auto alive = _life.now();
  _opening = true;
  // Playing the same channel again keeps the earlier one on offer: after A, B, B it is still A.
  // Going back to A then offers B.
  if (_playedChannel && _playedChannel->id != channel.id) {
    _lastChannel = toKeep(*_playedChannel);
    emit changed();
  }

  // The address is looked up meanwhile, and the player comes up: its stream waits for the line.
  auto room = _around.preview.makeRoom();
  PlayRequest request = co_await playRequestFor(_around.source, channel);
  // With a stream in hand, the player opens without waiting here for the preview. Only a lookup
  // that brought none waits for the line and asks a second time.
  if (!request.hasStream() && !room.isReady()) {
    co_await std::move(room);
    // A portal may refuse a link while the line is taken.
    if (alive()) request = co_await playRequestFor(_around.source, *request.item);
  }
  if (!alive()) co_return;

  if (_around.visibility.isVisible()) co_await watch(request);
  if (!alive()) co_return;
  _opening = false;
  comeBack();
}

QCoro::Task<> ChannelOpener::watch(PlayRequest request) {
  if (!request.hasStream()) {
    showToast(
        I18n::l("Chaîne indisponible pour le moment.", "This channel is unavailable right now."));
    co_return;
  }
  const MediaItem channel = *request.item;
  _playedChannel = channel;
  Store::get().channels().noteRecent(channel);
  _around.memory.notePlayed(_around.channels.category(), channel);
  // Zapping in the player goes through the channels that search and country leave visible now.
  request.zapList = _around.channels.visible();
  co_await openPlayer(request);
}

QCoro::Task<> ChannelOpener::playTimeshift(MediaItem channel, EpgProgram program) {
  const auto alive = _life.now();
  const bool madeRoom = co_await _replay.play(
      channel, program,
      {.wanted = [this] { return !_opening && _around.visibility.isVisible(); },
       .makeRoom =
           [this] {
             // Set only once the replay really goes ahead. When `madeRoom` is false, `_opening`
             // may belong to a running `play`, so the code below leaves it alone.
             _opening = true;
             return _around.preview.makeRoom();
           }});
  if (!madeRoom || !alive()) co_return;
  _opening = false;
  comeBack();
}

QCoro::Task<> ChannelOpener::showCatchup(MediaItem channel) {
  const auto alive = _life.now();
  _around.preview.setObstacle(LivePreview::Obstacle::FullPlayer, true);
  co_await openCatchup(channel);
  if (alive()) comeBack();
}

void ChannelOpener::comeBack() {
  _around.preview.setObstacle(LivePreview::Obstacle::FullPlayer, false);
}

MediaItem ChannelOpener::toKeep(const MediaItem& channel) const {
  return Store::get().titleIds().toKeep(_around.source.id, channel);
}

std::optional<MediaItem> ChannelOpener::offeredChannel() const {
  if (!_lastChannel) return std::nullopt;
  const MediaItem last = Store::get().titleIds().today(_around.source.id, *_lastChannel);
  return Remembered::get().permitted(QList{last}).isEmpty() ? std::nullopt : std::optional(last);
}

QString ChannelOpener::lastChannelLabel() const {
  constexpr int longest = 14;
  const auto last = offeredChannel();
  if (!last) return {};
  const QString name = Store::get().arrangements().channelName(*last);
  if (name.size() <= longest) return name;
  // Counts UTF-16 units: 14 stay whole, 15 become 13 and the ellipsis. If the cut would part a
  // surrogate pair, one unit more goes, which leaves 12.
  const bool splitsPair = name.at(longest - 1).isLowSurrogate();
  return name.left(longest - 1 - splitsPair) + u'…';
}

void ChannelOpener::playLastChannel() {
  if (const auto last = offeredChannel()) detach(play(*last));
}
