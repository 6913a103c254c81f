#include "live/channel_opener.h"

#include "catalog/remembered.h"
#include "guide/catchup/catchup.h"
#include "playback/open_player.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

ChannelOpener::ChannelOpener(Surroundings around)
    : _around(around), _lastChannel(around.memory.channel()) {
  around.gate.follow(Store::get(), {&Store::arrangementsChanged}, [this] { emit changed(); });
  around.gate.follow(Remembered::get(), {&Remembered::changed}, [this] { emit changed(); });
  connect(&around.categories, &LiveCategories::audienceChanged, this, &ChannelOpener::changed);
}

QCoro::Task<> ChannelOpener::play(MediaItem channel) {
  if (_opening || !_around.visibility.isVisible()) co_return;
  const auto alive = _life.now();
  _opening = true;
  if (_playedChannel && _playedChannel->id != channel.id) {
    _lastChannel = _playedChannel;
    emit changed();
  }

  // The address is looked up meanwhile, and the player comes up: its stream waits for the line.
  auto room = _around.preview.makeRoom();
  PlayRequest request = co_await playRequestFor(_around.source, channel);
  if (!request.hasStream() && !room.isReady()) {
    co_await std::move(room);
    // A portal may refuse a link while the line is taken.
    if (alive()) request = co_await playRequestFor(_around.source, channel);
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

bool ChannelOpener::offersLastChannel() const {
  return _lastChannel && !Remembered::get().permitted(QList{*_lastChannel}).isEmpty();
}

QString ChannelOpener::lastChannelLabel() const {
  constexpr int longest = 14;
  if (!offersLastChannel()) return {};
  const QString name = Store::get().arrangements().channelName(*_lastChannel);
  if (name.size() <= longest) return name;
  const bool splitsPair = name.at(longest - 1).isLowSurrogate();
  return name.left(longest - 1 - splitsPair) + u'…';
}

void ChannelOpener::playLastChannel() {
  if (offersLastChannel()) detach(play(*_lastChannel));
}
