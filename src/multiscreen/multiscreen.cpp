/*
 * Runs several live channels side by side, with the sound coming from one of them. A request goes
 * from `choose` or the menu through `pick` and `play` to `resolve`, which finds the stream, and
 * then to the cell that opens it. `_audio` is the position of the cell with the sound, or -1 for
 * none. `_saved` holds the layout that `restore` can bring back: `recall` fills it from the
 * settings and `remember` replaces it after changes by the viewer. Tokens taken before a wait tell
 * afterwards whether the result is still wanted.
 */
#include "multiscreen/multiscreen.h"

#include "catalog/catalog.h"
#include "playback/open_player.h"
#include "playback/opening/connection_guard.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/menu.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"
#include "ui/theme/perf.h"

#include <QQmlEngine>

namespace {

Source watchedSource() {
  const Source* source = Store::get().sources().current();
  return source ? *source : Source();
}

MultiviewLayout storedLayout(const Source& source) {
  auto layout = MultiviewLayout::read(Store::get().settings().get(setting::multiview.of(source.id)))
                    .value_or(MultiviewLayout());
  // Stored channels bear ids made for keeping, so they are turned into the ids valid today;
  // `remember` does the reverse.
  for (auto& channel : layout.channels)
    if (channel) channel = Store::get().titleIds().today(source.id, *channel);
  return layout;
}

/// Says so when it can't.
bool canPlay(const PlayRequest& request) {
  if (!request.hasStream())
    showToast(
        I18n::l("Chaîne indisponible pour le moment.", "This channel is unavailable right now."));
  return request.hasStream();
}

} // namespace

Multiscreen::Multiscreen(QObject* parent)
    : QObject(parent), _source(watchedSource()), _main(storedLayout(_source).main) {
  for (MultiscreenCell& cell : _cells) {
    // The cells live inside this object, so the QML engine must not take ownership and delete
    // them.
    QQmlEngine::setObjectOwnership(&cell, QQmlEngine::CppOwnership);
    connect(&cell, &MultiscreenCell::changed, this, &Multiscreen::followCells);
  }
  connect(&_visibility, &PlaybackVisibility::visibleChanged, this, [this](bool visible) {
    if (!visible) closeAll();
  });
  connect(&Perf::get(), &Perf::changed, this, &Multiscreen::fitCapacity);
  // What the viewer may see can change with the audience or the arrangements, so the saved layout
  // is filtered again.
  _gate.follow(Store::get(), {&Store::audienceChanged, &Store::arrangementsChanged},
               [this] { detach(recall()); });
}

void Multiscreen::componentComplete() {
  _visibility.watch(Page::of(this));
  ConnectionGuard::learnLimit(_source);
  detach(recall());
}

void Multiscreen::setActive(bool active) {
  _active = active;
  _visibility.setSectionActive(active);
  emit changed();
}

int Multiscreen::capacity() { return Perf::reduced() ? 2 : 4; }

// The large screen follows the sound, or is the first one when there is no sound; -1 means that
// none is large.
int Multiscreen::large() const { return _main ? std::max(_audio, 0) : -1; }

// What the viewer asks for.

void Multiscreen::choose(int position) {
  const MultiscreenCell& chosen = *cell(position);
  // An empty cell asks for a channel, a failed one tries its channel again, and one in use takes
  // the sound.
  if (!chosen.channel()) return detach(pick(position));
  if (chosen.hasFailed()) {
    chosen.letTry();
    return detach(play(position, *chosen.channel()));
  }
  setAudio(position);
  remember();
}

void Multiscreen::showMenu(int position) {
  const MenuRows rows{
      {{.icon = "volume_up",
        .text = I18n::l("Le son vient de cet écran", "Sound from this screen")},
       [=, this] {
         setAudio(position);
         remember();
       }},
      {{.icon = "fullscreen", .text = I18n::l("Plein écran", "Full screen")},
       [=, this] { return fullScreen(position); }},
      {{.icon = "swap_horiz", .text = I18n::l("Changer de chaîne", "Change channel")},
       [=, this] { return pick(position); }},
      {{.icon = "close", .text = I18n::l("Fermer cet écran", "Close this screen")},
       [=, this] { closeCell(position); }}};
  detach(openMenu({.title = cell(position)->title(), .rows = rows}, _life.now()));
}

void Multiscreen::toggleLayout() {
  _main = !_main;
  remember();
}

QCoro::Task<> Multiscreen::pick(int position) {
  // Starting a new step makes an earlier pick, full-screen request or running restore stale.
  const auto wanted = _step.next();
  const QVariant answer = co_await Pages::get().open(u"channel_picker"_qs);
  if (wanted() && answer.isValid()) co_await play(position, answer.value<MediaItem>());
}

QCoro::Task<> Multiscreen::play(int position, MediaItem channel) {
  // The capacity may have shrunk while the picker was open.
  if (position >= capacity()) co_return;
  const auto wanted = cell(position)->expect(channel);
  emit changed();
  const auto request = co_await resolve(channel, wanted);
  if (!request) co_return;
  // With nothing running in the cell, the failure is shown there. If an older stream still runs,
  // it is left alone and `canPlay` only shows a message.
  if (!request->hasStream() && !cell(position)->engine())
    co_return cell(position)->fail(MultiscreenCell::Failed);
  if (!canPlay(*request)) co_return;
  // The first channel to open takes the sound; later ones start without it.
  if (_audio < 0) _audio = position;
  cell(position)->open(*request, _audio == position);
  remember();
}

QCoro::Task<> Multiscreen::restore() {
  _step.end();
  // Works on a copy, because `_saved` may be replaced during the waits below.
  const MultiviewLayout layout = _saved;
  for (int position = 0; position < std::min<int>(layout.channels.size(), capacity()); ++position) {
    if (!layout.channels[position]) continue;
    const auto request = co_await resolve(*layout.channels[position], _step.now());
    // No request means that the whole restore is no longer wanted, so it stops. A channel without
    // a stream is merely skipped.
    if (!request) co_return;
    if (!canPlay(*request)) continue;
    // Waits for the cell that had the sound: with 2 saved, cells 0 and 1 open without it. If none
    // was saved, the first to open gets it.
    if (_audio < 0 && (layout.audio == position || layout.audio < 0)) _audio = position;
    cell(position)->open(*request, _audio == position);
    emit changed();
  }
  // The saved cell may not have opened, so another takes the sound.
  if (_audio < 0) giveAudioToFirst();
}

QCoro::Task<> Multiscreen::fullScreen(int position) {
  if (!cell(position)->channel()) co_return;
  const auto request = co_await resolve(*cell(position)->channel(), _step.now());
  if (!request || !canPlay(*request)) co_return;
  // Closing comes after the stream is found, so a failure leaves the screens as they are, and
  // before the player opens, so they don't play on beside it.
  closeAll();
  co_await openPlayer(*request);
}

// None when it is no longer wanted: this object may be gone.
QCoro::Task<std::optional<PlayRequest>> Multiscreen::resolve(MediaItem channel,
                                                             std::function<bool()> wanted) {
  // Copied before the first wait, since this object may be gone when the coroutine resumes.
  const Source source = _source;
  // A second stream must not be tried on an account that can tell beforehand that it has one line.
  if (ProviderLines::get().limit(LineAccount::of(source)).origin == LineLimit::Unknown)
    co_await ConnectionGuard::load(source);
  const PlayRequest request = co_await playRequestFor(source, channel);
  // `wanted` must be asked first: if the object is gone, `_visibility` must not be read.
  if (!wanted() || !_visibility.isVisible()) co_return std::nullopt;
  co_return request;
}

// Sound and closing.

void Multiscreen::setAudio(int position) {
  if (!cell(position)->channel()) return;
  // The old cell is muted before the new one is heard, so two never sound together.
  if (_audio >= 0) cell(_audio)->setAudio(false);
  _audio = position;
  cell(position)->setAudio(true);
  emit changed();
}

void Multiscreen::giveAudioToFirst() {
  // Prefers a cell with an engine, then a failed one. With neither, `_audio` stays as it is, which
  // is why callers set it to -1 beforehand.
  auto* first = std::ranges::find_if(_cells, &MultiscreenCell::engine);
  if (first == _cells.end()) first = std::ranges::find_if(_cells, &MultiscreenCell::hasFailed);
  if (first != _cells.end()) setAudio(int(first - _cells.begin()));
}

/// A channel that gets no line, or ends, leaves the sound to one that plays.
void Multiscreen::followCells() {
  const auto plays = [](const MultiscreenCell& each) {
    return each.state() == MultiscreenCell::Playing;
  };
  // The sound moves only if its cell has failed and another one plays; otherwise it stays where
  // the viewer put it.
  if (_audio >= 0 && cell(_audio)->hasFailed() && std::ranges::any_of(_cells, plays))
    setAudio(int(std::ranges::find_if(_cells, plays) - _cells.begin()));
}

void Multiscreen::closeCell(int position) {
  cell(position)->close();
  if (_audio == position) {
    _audio = -1;
    giveAudioToFirst();
  }
  remember();
}

void Multiscreen::closeAll() {
  // Ends pending steps first, so that a restore doesn't go on filling cells. Nothing is remembered
  // here, so the saved layout survives and can be restored.
  _step.end();
  for (MultiscreenCell& each : _cells) each.close();
  _audio = -1;
  emit changed();
}

// A cell that is no longer shown must not play on unseen.
void Multiscreen::fitCapacity() {
  // Going from 4 to 2 closes positions 2 and 3. The stored layout isn't rewritten, so it keeps
  // them.
  for (int position = capacity(); position < int(_cells.size()); ++position)
    cell(position)->close();
  if (_audio >= capacity()) {
    _audio = -1;
    giveAudioToFirst();
  }
  emit changed();
}

// The memory.

// All profiles share the stored layout, so a child gets only its own part of it.
QCoro::Task<> Multiscreen::recall() {
  const auto wanted = _recalling.next();
  MultiviewLayout layout = storedLayout(_source);
  QList<MediaItem> kept;
  for (const auto& channel : std::as_const(layout.channels))
    if (channel) kept << *channel;
  // If this fails, nothing counts as permitted and every channel is left out.
  const auto permitted = co_await Catalog(_source).keptChannels(Audience::current(), kept);
  if (!wanted()) co_return;
  const QList<MediaItem> channels = permitted.valueOr({});
  // Channels are reset rather than removed, so the others keep their positions. Only `_saved` gets
  // the reduced layout; the settings keep the full one.
  for (auto& channel : layout.channels)
    if (channel && !std::ranges::count(channels, channel->id, &MediaItem::id)) channel.reset();
  _saved = layout;
  emit changed();
}

void Multiscreen::remember() {
  MultiviewLayout layout{.main = _main, .audio = _audio};
  for (const MultiscreenCell& each : _cells) layout.channels << each.channel();
  // An empty layout is not stored, so closing the last screen leaves the previous one to come back
  // to.
  if (!layout.isEmpty()) {
    // A recall still under way read the older layout and must not overwrite this one.
    _recalling.end();
    // Taken before the ids are converted: `_saved` keeps those valid today, the settings those
    // made for keeping.
    _saved = layout;
    for (auto& channel : layout.channels)
      if (channel) channel = Store::get().titleIds().toKeep(_source.id, *channel);
    Store::get().settings().set(setting::multiview.of(_source.id), layout.toJson());
  }
  emit changed();
}

QString Multiscreen::resumeNames() const {
  // There is nothing to offer once any cell has a channel. Otherwise only names that fit the
  // capacity are listed, as `restore` opens no more than that.
  if (std::ranges::any_of(_cells, [](const auto& each) { return each.channel().has_value(); }))
    return {};
  QStringList names;
  for (const auto& channel : _saved.channels.mid(0, capacity()))
    if (channel) names << channel->name;
  return names.join(u" · ");
}
