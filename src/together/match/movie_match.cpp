/*
 * Runs a match between a host, who draws the deck, and a guest, who asks for it with Hello.
 * enter() opens the room and leads to deal() on the host; on the guest, take() hands the deck to
 * pickUp(). Votes go out as Like frames, and both vote() and take() end in checkMatch(). The stage
 * isn't stored but derived from the other fields, so whatever changes them must emit changed().
 */
#include "together/match/movie_match.h"

#include "cards/open_title.h"
#include "media/quality.h"
#include "rooms/room_dialogs.h"
#include "store/store.h"
#include "together/match/match_deck.h"

namespace {

/// More than any deck has posters.
constexpr qsizetype mostLikes = 1000;

} // namespace

// The order decides: a match outranks a later failure or lost connection, and an empty deck is
// dealt with before the position is compared with its size.
MovieMatch::Stage MovieMatch::stage() const {
  if (_match) return Matched;
  if (_hasFailed) return Failed;
  if (!_room) return Connecting;
  if (_deck.isEmpty()) return _hasPartner && !_isHost ? Waiting : _isUnheard ? Unheard : Connecting;
  if (_isHost && !_hasPartner) return Inviting;
  return _position < _deck.size() ? Voting : Done;
}

QString MovieMatch::title() const { return Quality::cleanTitle(shown().name); }

// _position counts from 0, so the first of 20 posters reads "1 / 20".
QString MovieMatch::counter() const { return u"%1 / %2"_qs.arg(_position + 1).arg(_deck.size()); }

QString MovieMatch::silence() { return nobodyAnswered(); }

QCoro::Task<> MovieMatch::enter(QString code) {
  const auto isAlive = _life.now();
  _isHost = code.isEmpty();
  _code = _isHost ? PartyRoom::newCode() : code;
  const PartyRoom::Ptr opened = co_await PartyRoom::open(u"match-"_qs + _code);
  if (!isAlive()) co_return;
  if (!opened) co_return fail();

  _room = opened;
  connect(_room.get(), &PartyRoom::received, this, &MovieMatch::take);
  connect(_room.get(), &PartyRoom::dropped, this, [this] { fail(); });
  if (_isHost) co_return co_await deal();
  emit changed();
  // A guest speaks first; the host's answer to Hello brings the deck.
  const bool isHeard = co_await _room->reach(Room::Hello{});
  if (!isAlive()) co_return;
  _isUnheard = !isHeard;
  emit changed();
}

QCoro::Task<> MovieMatch::deal() {
  if (!Store::get().sources().current()) co_return fail(u"no-source"_qs);
  const auto isAlive = _life.now();
  const auto drawn = co_await MatchDeck::draw();
  if (!isAlive()) co_return;
  // A failed draw and an empty one both end the game, but the guest is told a different reason.
  if (!drawn || drawn->isEmpty()) co_return fail(drawn ? u"empty"_qs : u"error"_qs);
  _deck = *drawn;
  _room->send(Room::Deck{_deck});
  emit changed();
}

QCoro::Task<> MovieMatch::pickUp(QList<Room::Poster> posters) {
  const auto isAlive = _life.now();
  const auto admitted = co_await MatchDeck::admit(posters);
  if (!isAlive()) co_return;
  _deck = admitted;
  _position = 0;
  // A deck that had posters, none of which this viewer may see, is a failure and not a reason to
  // wait on.
  if (_deck.isEmpty() && !posters.isEmpty()) co_return fail();
  emit changed();
}

void MovieMatch::take(const RoomFrame& frame) {
  if (const auto* like = frame.as<Room::Like>()) {
    // Keeps the set bounded, however many likes arrive.
    if (_theirLikes.size() < mostLikes) _theirLikes << like->id;
    _hasPartner = true;
    checkMatch();
  } else if (!_isHost) {
    if (const auto* deck = frame.as<Room::Deck>()) detach(pickUp(deck->posters));
    if (frame.as<Room::DeckFail>()) fail();
    _hasPartner |= frame.as<Room::Here>() != nullptr;
    emit changed();
  } else if (frame.as<Room::Hello>()) {
    _hasPartner = true;
    _room->send(Room::Here{});
    if (_hasFailed) _room->send(Room::DeckFail{u"late"_qs});
    // The deck sent by deal() reaches only a guest who is already there, so each Hello gets it
    // again.
    if (!_deck.isEmpty()) _room->send(Room::Deck{_deck});
    emit changed();
  }
}

void MovieMatch::fail(const QString& why) {
  _hasFailed = true;
  // Only deal() gives a reason, and by then _room is set.
  if (!why.isEmpty()) _room->send(Room::DeckFail{why});
  emit changed();
}

void MovieMatch::vote(bool liked) {
  if (stage() != Voting) return;
  if (liked) {
    // shown() depends on _position, so the like is stored and sent before the position moves on.
    _myLikes << shown();
    _room->send(Room::Like{shown().id});
  }
  ++_position;
  checkMatch();
}

void MovieMatch::checkMatch() {
  const auto common = std::ranges::find_if(
      _myLikes, [this](const Room::Poster& poster) { return _theirLikes.contains(poster.id); });
  // Takes the earliest of the own likes that the other side shares, and never replaces a match
  // once found.
  if (!_match && common != _myLikes.end()) _match = *common;
  emit changed();
}

void MovieMatch::openDetails() {
  // Its id is the host's, who may have another provider.
  if (_match) detach(openListed({.id = _match->id, .name = _match->name, .cover = _match->cover}));
}
