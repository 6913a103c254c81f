/*
 * Gathers what is known about a playback that failed and offers the ways out of it.
 * checkConnections() may find the account full while the stream opens; raise() sets the cause, has
 * the login's standing asked and starts the search for another source. text() is put together anew
 * at each call from the playback's state, the opener and these answers, so an answer that comes
 * late only has to be stored and followed by changed(). Coroutines that store an answer take a
 * token from _life before they wait, and give up if cancel() came meanwhile.
 */
#include "playback/failure/playback_trouble.h"

#include "catalog/catalog.h"
#include "diagnostics/telemetry.h"
#include "store/store.h"
#include "ui/texts/i18n.h"

#include <ranges>

namespace {

/// The viewer is kept waiting for a better sentence no longer.
constexpr Millis longestQuestion = 3s;
// How long an answer about the login counts: until then raise() doesn't ask again and
// isLockedOut() goes by it.
constexpr Millis justNow = 5s;

} // namespace

PlaybackTrouble::PlaybackTrouble(const PlaybackState& state, const StreamOpener& opener,
                                 const OpenReports& reports)
    : _state(state), _opener(opener), _reports(reports) {}

QCoro::Task<> PlaybackTrouble::checkConnections(bool carried) {
  if (!_state.request.localFile.isEmpty()) co_return;
  const auto source = _state.request.source();
  if (carried) co_return ConnectionGuard::learnLimit(source); // it keeps its line
  const auto alive = _life.now();
  const auto connections = co_await ConnectionGuard::load(source);
  // A stream that has opened meanwhile makes the count pointless.
  if (!alive() || !connections || _state.opened) co_return;
  _connections = connections;
  // While our own request is on its way, the panel may count it or not.
  connect(&ProviderLines::get(), &ProviderLines::changed, this,
          &PlaybackTrouble::compareConnections);
  // The signal tells only of later changes, so the present state is compared here.
  compareConnections();
}

void PlaybackTrouble::compareConnections() {
  // The first match sticks, so the event is sent once. _connections is filled before the signal is
  // connected, which lets this read it without a check.
  if (_connFull || _state.opened ||
      !ConnectionGuard::isFullOfOthers(*_connections, _state.request.lineAccount()))
    return;
  _connFull = _connections;
  Telemetry::event(u"conn_full"_qs, {{"active", _connFull->active},
                                     {"max", _connFull->max},
                                     {"kind", _state.request.kindName()}});
  emit changed();
}

void PlaybackTrouble::raise(Cause cause) {
  _cause = cause;
  // An answer from 3 s ago is kept. One from 8 s ago is reset first, so that an old refusal can't
  // explain a new failure while the question is under way.
  if (!_standingToldAt || Clock::steady() - *_standingToldAt > justNow) {
    _standing = Connection::Works;
    if (cause != Cause::PictureDead) detach(learnStanding());
  }
  // The flag is set before the search begins, so a second failure during the search doesn't start
  // another.
  if (!std::exchange(_rescueSearched, true)) detach(searchRescue(_state.request));
  emit changed();
}

bool PlaybackTrouble::isLockedOut() const {
  return _standingToldAt && Clock::steady() - *_standingToldAt <= justNow &&
         (_standing == Connection::Refused || _standing == Connection::Expired);
}

QCoro::Task<> PlaybackTrouble::learnStanding() {
  // The limit ends only this wait. The question runs on, and askStanding() still stores its answer
  // and emits changed().
  std::ignore =
      co_await withTimeout(_askingStanding.run([this] { return askStanding(); }), longestQuestion);
}

/// To many providers a stream for a wrong login is like one too many.
QCoro::Task<> PlaybackTrouble::askStanding() {
  const PlayRequest& request = _state.request;
  const auto source = request.source();
  // With blockers on the line or a local file the provider wasn't asked for a stream, so the login
  // can't be what failed.
  const bool wasAsked = _state.engine->blockers().isEmpty() && request.localFile.isEmpty();
  if (!source || !wasAsked || request.isFromOutside) co_return;
  const auto alive = _life.now();
  const Connection standing = co_await Catalog(*source).lastStanding();
  if (!alive()) co_return;
  _standing = standing;
  // Set only together with an answer: after a question that was skipped or cancelled, the next
  // raise() asks again.
  _standingToldAt = Clock::steady();
  emit changed();
}

std::optional<AccountConnections> PlaybackTrouble::connFull() const {
  // One successful opening shows that the account had room, so the full account is no longer given
  // as the reason.
  return _reports.anySucceeded() ? std::nullopt : _connFull;
}

// Without a holder the label comes from an empty LineClaim, and failureTextFor() passes over that
// sign.
FailureText PlaybackTrouble::text() const {
  return failureTextFor({.connFull = connFull(),
                         .pictureDead = _cause == Cause::PictureDead,
                         .cutShort = _cause == Cause::CutShort,
                         .startsOver = _state.startsOver,
                         .httpStatus = _opener.trouble().httpStatus,
                         .emptyReply = _opener.trouble().emptyReply,
                         .badCertificate = _opener.trouble().badCertificate,
                         .standing = _standing,
                         .isNotice = _cause == Cause::Notice,
                         .lineHolder = lineHolder().value_or(LineClaim()).label,
                         .lineLost = _cause == Cause::LineLost,
                         .isLive = _state.isLive()});
}

/// The latest, which is the one that would be asked. Where the account's limit isn't known, a
/// refusal or a cut beside our own recording or cast tells it.
std::optional<LineClaim> PlaybackTrouble::lineHolder() const {
  if (const auto& blockers = _state.engine->blockers(); !blockers.isEmpty()) return blockers.last();
  const ProviderLines& lines = ProviderLines::get();
  const LineAccount account = _state.request.lineAccount();
  const auto limit = lines.limit(account).origin;
  const bool isRefused = _opener.trouble().httpStatus == u"403" || _opener.trouble().emptyReply;
  // A lost line points to our own use unless the limit is Known. A 403 or an empty reply has other
  // causes too, so it counts only when the limit is Unknown.
  const bool mayBeOurs = _cause == Cause::LineLost ? limit != LineLimit::Known
                                                   : isRefused && limit == LineLimit::Unknown;
  if (!mayBeOurs) return std::nullopt;
  const auto holders = lines.holders(account);
  // Goes from the latest back and skips uses that yield to a viewer, as those wouldn't have kept
  // the line from this playback.
  for (const LineClaim& holder : std::views::reverse(holders))
    if (!yieldsTo(holder.use, LineUse::Viewer)) return holder;
  return std::nullopt;
}

/// A child doesn't end what an adult records.
QString PlaybackTrouble::takeLineText() const {
  const auto holder = lineHolder();
  // An empty text stands for no button.
  if (!holder || Store::get().profiles().currentIsKids()) return {};
  if (holder->use == LineUse::Cast) return I18n::l("Arrêter la diffusion", "Stop casting");
  if (holder->use == LineUse::OtherPlayer)
    return I18n::l("Fermer l’autre lecteur", "Close the other player");
  return I18n::l("Arrêter l'enregistrement", "Stop the recording");
}

void PlaybackTrouble::takeLine() {
  // One that has ended meanwhile needn't be asked.
  if (const auto holder = lineHolder())
    ProviderLines::get().askToGiveWay(holder->account, holder->use);
  // Emitted even when no holder is left, so that the next try starts in that case too.
  emit lineFreed();
}

QString PlaybackTrouble::lastError() const {
  return text().tellsCause ? QString() : sanitized(_opener.trouble().lastError);
}

QString PlaybackTrouble::rescueName() const {
  return _rescue ? Store::get().sources().labelOf(_rescue->source) : QString();
}

// Takes the request by value, because the search outlives the call and the playback's own request
// may change meanwhile.
QCoro::Task<> PlaybackTrouble::searchRescue(PlayRequest failed) {
  const auto alive = _life.now();
  const auto found = co_await lookForRescue(failed);
  if (!alive() || !found) co_return;
  _rescue = found;
  emit changed();
}

void PlaybackTrouble::playRescue() {
  // The rescue is passed as a copy, since a search that ends meanwhile may replace _rescue.
  if (_rescue) detach(_resolving.run([this] { return resolveRescue(*_rescue); }));
}

QCoro::Task<> PlaybackTrouble::resolveRescue(Rescue rescue) {
  const auto alive = _life.now();
  const auto request = co_await rescueRequest(rescue, _state.request, _state.second());
  if (!alive()) co_return;
  Telemetry::event(u"play_rescue"_qs, {{"ok", request.has_value()}});
  if (request) co_return emit rescueReady(*request);
  emit notice(I18n::l("%1 ne répond pas non plus.", "%1 is not responding either.")
                  .arg(Store::get().sources().labelOf(rescue.source)));
  // The search goes on from the source that has just failed. After A failed and B didn't answer,
  // the list holds A and B and the item is B's, so lookForRescue() looks up the year at B and
  // offers neither again.
  PlayRequest failed = _state.request;
  failed.item = rescue.item;
  failed.triedSources = rescue.tried;
  co_await searchRescue(failed);
}
