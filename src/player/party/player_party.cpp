#include "player/party/player_party.h"

#include "playback/playback.h"
#include "player/controls/player_controls.h"
#include "rooms/party_session.h"
#include "rooms/room_streams.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

PlayerParty::PlayerParty(Playback& playback, PlayerControls& controls)
    : _playback(playback), _controls(controls) {
  PartySession& party = PartySession::get();
  connect(&party, &PartySession::changed, this, &PlayerParty::followSession);
  connect(&party, &PartySession::received, this, &PlayerParty::take);
  connect(&playback, &Playback::intentChanged, this, [&party](bool play, const QString& reason) {
    if (reason == u"user") party.send(play ? room::Message(room::Play{}) : room::Pause{});
  });
  connect(&playback, &Playback::sought, this, [&party](double position, const QString& reason) {
    if (reason == u"user" || reason == u"skip") party.send(room::Seek{int(position)});
  });
  followSession();
}

bool PlayerParty::isActive() const { return PartySession::get().isActive(); }

Millis PlayerParty::position() const { return Millis(qint64(_playback.position() * 1000)); }

void PlayerParty::followSession() {
  _playback.setInParty(isActive());
  _sync.stop();
  if (PartySession::get().isHost() && !_playback.isLive())
    _sync.every(syncPeriod, [this] {
      if (_playback.isAccepted())
        PartySession::get().send(room::Sync{position(), _playback.isTransportPlaying()});
    });
  emit changed();
}

QCoro::Task<> PlayerParty::host() {
  const QPointer self(this);
  const bool isOpen = co_await PartySession::get().host();
  if (!self) co_return;
  if (isOpen)
    Pages::get().push(u"party_code"_qs, {{"code", PartySession::get().code()}});
  else
    showToast(I18n::l("Watch party indisponible (service temps réel hors ligne).",
                      "Watch party unavailable (real-time service offline)."));
}

void PlayerParty::showChat() {
  whenDone(_chat.showPanel(), [self = QPointer(this)](Nothing) {
    if (self) self->_controls.wake();
  });
}

void PlayerParty::take(const RoomFrame& frame) {
  if (!_playback.isAccepted()) return;
  const QString reason = u"party"_qs;
  if (frame.as<room::Hello>()) welcome();
  if (frame.as<room::Play>()) _playback.setPlaying(true, reason);
  if (frame.as<room::Pause>()) _playback.setPlaying(false, reason);
  if (const auto* seek = frame.as<room::Seek>()) _playback.seekTo(seek->seconds, false, reason);
  if (const auto* sync = frame.as<room::Sync>()) keepStep(*sync);
  if (const auto* line = frame.as<room::Chat>()) _chat.hear(line->from, line->text);
  if (const auto* react = frame.as<room::React>()) _chat.hearReaction(react->from, react->emoji);
}

void PlayerParty::welcome() {
  if (!PartySession::get().isHost()) return;
  const PlayRequest& request = _playback.request();
  if (const auto link = linkForRoom(request.url))
    PartySession::get().send(room::Start{{*link, request.title, _playback.second()}});
}

void PlayerParty::keepStep(const room::Sync& sync) {
  // A stream that is still opening would begin anew at every seek, and on a slow line never end.
  if (PartySession::get().isHost() || _playback.isLive() || !_playback.isOpened()) return;
  const QString reason = u"party"_qs;
  if (sync.playing != _playback.isTransportPlaying()) _playback.setPlaying(sync.playing, reason);
  if (sync.corrects(position()))
    _playback.seekTo(double(sync.position.count()) / 1000, false, reason);
}
