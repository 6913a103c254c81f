#include "player/player_session.h"

#include "ui/pages/dialogs.h"
#include "ui/pages/page.h"

namespace {

QCoro::Task<std::optional<PlayRequest>> known(PlayRequest request) { co_return request; }

} // namespace

PlayerSession::PlayerSession(const PlayRequest& request, QObject* parent)
    : QObject(parent), _playback(request),
      _handoff({.stillWanted = [this] { return _playback.visibility().isVisible(); },
                .stop = [this] { return _playback.stopForReplacement(); },
                .replace = [this](const PlayRequest& next) { emit replacementReady(next); },
                .recover = [this] { _playback.recoverCancelledReplacement(); }}) {
  connect(&_playback, &Playback::suspended, this, [this] { _handoff.cancel(); });
  connect(&_cards, &EndCards::nothingFollows, this, &PlayerSession::ended);
  connect(&_skipping, &Skipping::nextWanted, &_cards, &EndCards::playNext);
  connect(&_playback, &Playback::handedOver, this, &PlayerSession::ended);
  connect(&_playback, &Playback::notice, this, [](const QString& text) { showToast(text); });
  connect(_playback.trouble(), &PlaybackTrouble::rescueReady, this,
          [this](const auto& rescue) { detach(_handoff.run([rescue] { return known(rescue); })); });
}

void PlayerSession::start(Page& page) {
  _playback.visibility().watch(&page);
  _playback.start();
  _controls.watch(page);
  _zapping.start();
  _cards.start();
}

void PlayerSession::close() {
  _handoff.dispose();
  _nextPrefetch.stop();
  _playback.close();
  _ending.closed();
}

void PlayerSession::closeFor(const PlayRequest& next) {
  // A rescue gets a fresh engine: this one may be the very reason for it.
  if (next.item && !_playback.hasFailed()) _playback.parkFor(next.item->id);
  close();
}

void PlayerSession::setPictureMode(PictureMode mode) {
  if (std::exchange(_pictureMode, mode) != mode) emit pictureModeChanged();
}
