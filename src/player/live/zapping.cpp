/*
 * Turns steps, wheel turns, typed digits and tiles into a position in `_channels`, then hands over
 * to the channel there. Steps and digits wait on the shared `_commitTimer`, so a further press
 * replaces the pending one; both end in `zapTo`, which the strip calls directly. `_press` tells a
 * coroutine whether it is still the latest after a wait, and `_life` whether the object still
 * exists. `forgetPresses` clears a choice before a new one, `rest` when there is none left.
 */
#include "player/live/zapping.h"

#include "catalog/catalog.h"
#include "catalog/favorite_channels.h"
#include "media/quality.h"
#include "playback/playback.h"
#include "player/controls/player_controls.h"
#include "player/playback_handoff.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

#include <algorithm>

namespace {

constexpr int mostDigits = 4;
constexpr int miniGuideLength = 6;
// Qt gives wheel angles in eighths of a degree, so this is the usual notch of 15 degrees.
constexpr int wheelNotch = 120;

// `previous` is where a typed "0" leads.
struct LastChannels {
  QString current;
  QString previous;
};
/// The two of each source that were watched last, in whichever player.
QHash<QString, LastChannels> watched;

QString nameOf(const MediaItem& channel) {
  return Store::get().arrangements().channelName(channel);
}

QCoro::Task<std::optional<PlayRequest>> requestFor(std::optional<Source> source, MediaItem channel,
                                                   QList<MediaItem> zapList) {
  if (!source) co_return std::nullopt;
  PlayRequest request = co_await playRequestFor(*source, channel);
  request.zapList = zapList;
  co_return request;
}

} // namespace

Zapping::Zapping(Playback& playback, PlayerControls& controls, PlaybackHandoff& handoff)
    : _playback(playback), _controls(controls), _handoff(handoff),
      _channels(playback.request().zapList) {
  connect(&controls, &PlayerControls::woken, this, [this] { setMiniGuideOpen(false); });
  connect(&playback, &Playback::failureShown, this, [this] { setMiniGuideOpen(false); });
  connect(&playback, &Playback::suspended, this, [this] {
    // A step may itself have given up the line through `leaveEarly`. Resting then would cancel the
    // zap that is still waiting for its timer.
    if (!_handoff.hasLeft()) rest();
  });
}

void Zapping::start() {
  if (!_playback.isLive()) return;
  auto& [current, previous] = watched[_playback.request().sourceId];
  // With A current and C now playing, C becomes current and A previous. Reopening the same channel
  // leaves both alone, so "0" still leads elsewhere.
  if (current != playingId()) previous = std::exchange(current, playingId());
  if (!canZap()) detach(_loading.run([this] { return loadChannels(); }));
}

QCoro::Task<> Zapping::loadChannels() {
  const auto source = _playback.request().source();
  if (!source) co_return;
  const auto alive = _life.now();
  if (_playback.request().zapsFavorites) {
    auto favorites = (co_await favoriteChannelsOf(*source)).valueOr({});
    if (!alive()) co_return;
    _channels = favorites;
    // At the end, so that all others keep their numbers.
    if (!positionOf(playingId())) _channels << *_playback.request().item;
    // Favourites that hold nothing but the playing channel leave nowhere to go, so its category is
    // loaded instead.
    if (canZap()) co_return;
  }
  const QString category = _playback.request().item->categoryId;
  if (category.isEmpty()) co_return;
  const auto listed =
      co_await Catalog(*source).streams(MediaKind::live, Audience::current(), category);
  // A failure leaves the list as it was, and a later step loads again.
  if (!alive() || !listed) co_return;
  _channels = Store::get().arrangements().channelPrefs().visible(*listed);
}

bool Zapping::canZap() const { return _playback.isLive() && _channels.size() > 1; }

bool Zapping::takesPresses() const {
  // After an early leave the playback is no longer there to accept, but presses must still count.
  const bool isOpen = _playback.isAccepted() || _handoff.hasLeft();
  return _playback.isLive() && isOpen && !_handoff.isBusy();
}

const QString& Zapping::playingId() const { return _playback.request().item->id; }

std::optional<int> Zapping::positionOf(const QString& channelId) const {
  const auto found = std::ranges::find(_channels, channelId, &MediaItem::id);
  return found == _channels.end() ? std::nullopt : std::optional(int(found - _channels.begin()));
}

void Zapping::forgetPresses() {
  // Also ends `_press`, so a coroutine that is waiting finds itself outdated. Callers must read
  // `_stepped` or `_number` before this, as it clears them. `_pendingSteps` stays; `rest` drops
  // it.
  _handoff.cancel();
  _press.end();
  _commitTimer.stop();
  _stepped.reset();
  _label.clear();
  _number.clear();
}

void Zapping::rest() {
  forgetPresses();
  _pendingSteps = 0;
  emit changed();
}

// Steps.

void Zapping::step(int steps) {
  if (!takesPresses()) return;
  _controls.wake();
  if (!canZap()) return detach(stepOnceLoaded(steps));

  // Quick steps count from the channel already reached, not from the playing one. If that isn't in
  // the list, counting starts at 0.
  const int from = _stepped.value_or(positionOf(playingId()).value_or(0));
  const int count = int(_channels.size());
  forgetPresses();
  // The remainder of a negative number is negative in C++, hence the second round: one step back
  // from 0 among 5 gives -1, then 4.
  _stepped = ((from + steps) % count + count) % count;
  _label = nameOf(_channels.at(*_stepped));
  // A step within 550 ms stops this timer, so passing over five channels opens the last alone.
  _commitTimer.once(550ms, [this] { zapTo(*_stepped); });
  // The provider takes its time to free the line: it may as well do that while we wait.
  if (ProviderLines::get().isFull(_playback.request().lineAccount())) _handoff.leaveEarly();
  emit changed();
}

QCoro::Task<> Zapping::stepOnceLoaded(int steps) {
  // Presses during the load add up: two forward and one back make one forward.
  _pendingSteps += steps;
  _label = I18n::l("Chargement des chaînes…", "Loading channels…");
  emit changed();
  const auto latest = _press.next();
  co_await _loading.run([this] { return loadChannels(); });
  // Several presses wait for the same load; the last one carries out the sum.
  if (!latest()) co_return;

  // Taken out first, since `rest` sets it to 0.
  const int pending = _pendingSteps;
  rest();
  if (!canZap())
    showToast(I18n::l("Impossible de zapper ici : liste des chaînes indisponible.",
                      "Can't zap here: channel list unavailable."));
  else if (pending != 0)
    step(pending);
}

void Zapping::turnWheel(int angleDelta) {
  if (!canZap()) return;
  _wheelAngle += angleDelta;
  // Deltas of 50, 50 and 50 reach 150: one notch, with 30 carried over. The sign flips because
  // turning up is positive but leads to the channel before.
  if (const int notches = _wheelAngle / wheelNotch) step(-notches);
  _wheelAngle %= wheelNotch;
}

// Numbers.

void Zapping::typeDigit(int digit) {
  if (!takesPresses()) return;
  _controls.wake();
  // Built before `forgetPresses` clears the number. A fifth digit is dropped: "1234" stays "1234".
  const QString typed = (_number + QString::number(digit)).left(mostDigits);
  forgetPresses();
  _number = typed;
  _commitTimer.once(1600ms, [this] { commitNumber(); });
  emit changed();
}

void Zapping::commitNumber() {
  // Worked out before `rest` clears the number it comes from.
  const auto target = numberTarget();
  rest();
  if (target)
    zapTo(*target);
  else
    _handoff.comeBack();
}

std::optional<int> Zapping::numberTarget() const {
  // Gives nothing if that channel isn't in the present list. "05" is not this case: it is read as
  // 5.
  if (_number == u"0") return positionOf(watched.value(_playback.request().sourceId).previous);
  const int number = _number.toInt();
  // Typed numbers start at 1, positions at 0: "3" is position 2. Past the end of the list there is
  // no target.
  return number >= 1 && number <= _channels.size() ? std::optional(number - 1) : std::nullopt;
}

QString Zapping::numberName() const {
  const auto target = numberTarget();
  return target ? nameOf(_channels.at(*target)) : QString();
}

// The strip.

void Zapping::setMiniGuideOpen(bool open) {
  if (std::exchange(_miniGuideOpen, open) != open) emit miniGuideChanged();
}

QVariantList Zapping::following() const {
  if (!canZap()) return {};
  const int playing = positionOf(playingId()).value_or(0);
  QVariantList tiles;
  // Stops before coming round to the playing channel: a list of four gives three tiles.
  for (int ahead = 1; ahead <= miniGuideLength && ahead < _channels.size(); ++ahead) {
    const int position = (playing + ahead) % int(_channels.size());
    const MediaItem& channel = _channels.at(position);
    tiles << QVariantMap{{"position", position},
                         {"name", Quality::cleanTitle(nameOf(channel))},
                         {"cover", channel.cover}};
  }
  return tiles;
}

// The zap itself.

void Zapping::zapTo(int position) {
  if (!takesPresses() || position < 0 || position >= _channels.size()) return;
  // Choosing the playing channel opens nothing new; the choice is cleared and the handoff told to
  // come back, as a step may have left early.
  if (_channels.at(position).id != playingId()) return detach(zap(_channels.at(position)));
  rest();
  _handoff.comeBack();
}

QCoro::Task<> Zapping::zap(MediaItem channel) {
  const auto latest = _press.next();
  // The list goes along in the new request, so the next player starts with the same neighbours and
  // numbers.
  co_await _handoff.run(std::bind(requestFor, _playback.request().source(), channel, _channels));
  // A later press has put up its own label or number, which an outdated zap must not wipe.
  if (latest()) rest();
}
