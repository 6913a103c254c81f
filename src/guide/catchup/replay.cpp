#include "guide/catchup/replay.h"

#include "playback/open_player.h"
#include "store/store.h"
#include "ui/texts/i18n.h"

QCoro::Task<bool> Replay::play(MediaItem channel, EpgProgram program, Options options) {
  const Source* source = Store::get().sources().current();
  const bool isFree = !_opening || (_busy && _busy->wasDismissed());
  if (!isFree || !source) co_return false;
  if (!channel.hasArchive) {
    showToast(I18n::l("Le replay n’est pas proposé pour cette chaîne.",
                      "Replay is not available for this channel."));
    co_return false;
  }

  const auto alive = _life.next();
  _opening = true;
  _busy.reset();
  if (source->linksWorkOnce()) _busy.emplace(); // a portal may read the day's guide first
  PlayRequest request = co_await replayRequestFor(*source, channel, program);
  if (!alive()) co_return false;
  const bool isCalledOff = _busy && _busy->wasDismissed();
  _busy.reset();
  _opening = false;
  if (isCalledOff) co_return false;
  if (options.wanted && !options.wanted()) co_return false;
  if (!request.hasStream()) {
    showToast(
        I18n::l("Replay indisponible pour ce programme.", "No replay available for this program."));
    co_return false;
  }

  if (options.makeRoom) {
    _opening = true;
    co_await options.makeRoom();
    if (!alive()) co_return true;
    _opening = false;
  }
  if (!options.title.isEmpty()) request.title = options.title;
  co_await openPlayer(request);
  co_return true;
}
