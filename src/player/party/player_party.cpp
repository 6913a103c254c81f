/*
 * Connects one playback with the `PartySession` in both directions. Signals of the playback become
 * messages through `tell`, and received frames reach the playback through `take`. The `reason`
 * given with each change keeps the two apart: only `user` and, for seeks, `skip` are sent, while
 * changes made here carry `party` and so are not echoed. The host also names its title to the
 * members and sends its position every `syncPeriod`, which the others follow in `keepStep`.
 */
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
  connect(&playback, &Playback::intentChanged, this, [this](bool play, const QString& reason) {
    if (reason == u"user") tell(play ? Room::Message(Room::Play{}) : Room::Pause{});
  });
  connect(&playback, &Playback::sought, this, [this](double position, const QString& reason) {
    if (reason == u"user" || reason == u"skip") tell(Room::Seek{int(position)});
    // A seek after the end means that the title goes on: the noted end is withdrawn and the host
    // names the title again.
    if (!std::exchange(_hasEnded, false)) return;
    PartySession::get().noteEnd(std::nullopt);
    nameTitle(int(position)); // for those who have closed their player since
  });
  connect(&playback, &Playback::openSucceeded, this, &PlayerParty::welcome);
  connect(&playback, &Playback::finished, this, [this] {
    _hasEnded = true;
    if (takesPart()) PartySession::get().noteEnd(_playback.second());
  });
  if (takesPart()) party.stepIn();
  followSession();
}

PlayerParty::~PlayerParty() {
  // Only a title left before its end, or after a seek back from it, steps out.
  if (!_hasEnded) PartySession::get().stepOut(_playback.request().title);
}

bool PlayerParty::isActive() const { return PartySession::get().isActive(); }

Millis PlayerParty::position() const { return Millis(qint64(_playback.position() * 1000)); }

bool PlayerParty::takesPart() const {
  return isActive() && PartySession::get().shows(_playback.request().title);
}

void PlayerParty::tell(const Room::Message& message) {
  if (takesPart()) PartySession::get().send(message);
}

void PlayerParty::followSession() {
  _playback.setInParty(takesPart());
  // Stopped first, since the session may have changed who hosts; only the host of a title that is
  // not live starts it again.
  _sync.stop();
  if (PartySession::get().isHost() && !_playback.isLive())
    _sync.every(syncPeriod, [this] {
      if (_playback.isAccepted() && _playback.isOpened())
        PartySession::get().send(Room::Sync{position(), _playback.isTransportPlaying()});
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
  if (const auto* line = frame.as<Room::Chat>()) _chat.hear(line->from, line->text);
  if (const auto* react = frame.as<Room::React>()) _chat.hearReaction(react->from, react->emoji);
  // Chat is heard whichever title is shown; what follows acts on the playback and needs the party
  // to show this one.
  if (!takesPart()) return;
  const QString reason = u"party"_qs;
  if (frame.as<Room::Hello>()) welcome();
  if (frame.as<Room::Play>()) _playback.setPlaying(true, reason);
  if (frame.as<Room::Pause>()) _playback.setPlaying(false, reason);
  if (const auto* seek = frame.as<Room::Seek>()) _playback.seekTo(seek->seconds, false, reason);
  if (const auto* sync = frame.as<Room::Sync>()) keepStep(*sync);
}

void PlayerParty::welcome() {
  // What has just opened is still on its way to the place where it is resumed.
  const int second = _playback.second();
  // With a resume at 1200 s and the player still at 0, the title is named at 1200; from second 6
  // on the real position counts.
  nameTitle(second < 6 ? _playback.request().startSeconds : second);
}

void PlayerParty::nameTitle(int second) {
  if (!PartySession::get().isHost()) return;
  const PlayRequest& request = _playback.request();
  const bool isOfASource = request.item && request.source();
  auto stream =
      streamForRoom(request.url, isOfASource ? *request.item : MediaItem(), request.sourceId);
  if (!stream) return;
  stream->title = request.title;
  stream->seconds = _playback.isLive() ? 0 : second;
  PartySession::get().send(Room::Start{*stream});
}

// The host sets the pace and so ignores these messages itself.
void PlayerParty::keepStep(const Room::Sync& sync) {
  // A stream that is still opening would begin anew at every seek, and on a slow line never end.
  if (PartySession::get().isHost() || _playback.isLive() || !_playback.isOpened()) return;
  const QString reason = u"party"_qs;
  if (sync.playing != _playback.isTransportPlaying()) _playback.setPlaying(sync.playing, reason);
  // `corrects` decides whether the gap is worth a seek. Dividing as `double` keeps the fraction:
  // 90500 ms becomes 90.5 s.
  if (sync.corrects(position()))
    _playback.seekTo(double(sync.position.count()) / 1000, false, reason);
}
