#include "downloads/transfer/transfer.h"

#include "base/address.h"
#include "base/pattern.h"
#include "downloads/downloads.h"
#include "playback/opening/stream_candidates.h"
#include "playback/play_request.h"
#include "playback/recovery/network_wait.h"
#include "store/playback_presence.h"
#include "store/store.h"
#include "ui/texts/i18n.h"

#include <QFileInfo>

namespace {

/// How often a recording that waits looks whether its line is free.
constexpr Millis glance = 250ms;

/// A playlist of segments can't be stored, but a panel has every channel as one stream too.
QString asOneStream(const QString& address) {
  const QString url = Address::bare(address);
  if (liveFormatOf(url) != u"m3u8") return address;
  return url.chopped(4) + u"ts"_qs + address.sliced(url.size());
}

QString lineTakenText(const LineClaim& holder) {
  if (holder.use == LineUse::Recording)
    return I18n::l("« %1 » occupe la dernière connexion de ton abonnement.",
                   "“%1” is using your subscription's last connection.")
        .arg(holder.label);
  return I18n::l(
      "La lecture en cours occupe la dernière connexion de ton abonnement : l’enregistrement commence dès qu’elle s’arrête.",
      "What is playing uses your subscription's last connection: the recording starts as soon as it stops.");
}

bool isWatched(const LineAccount& account) {
  const auto holders = ProviderLines::get().holders(account);
  return std::ranges::count(holders, LineUse::Viewer, &LineClaim::use) > 0;
}

/// A provider that still counts a closed stream may answer so.
bool mayBeEcho(const FetchEnd& end) {
  return end.kind == FetchEnd::Empty || end.kind == FetchEnd::Status;
}

/// What is missing of a recording after it is worth telling.
constexpr Millis longGap = 1min;

bool endsARecording(const FetchEnd& end, bool hasBytes) {
  using enum FetchEnd::Kind;
  const bool isNotOffered = end.kind == Status && (end.status == 404 || end.status == 401);
  return end.kind == DiskFull || end.kind == Unwritable || end.kind == Playlist ||
         (isNotOffered && !hasBytes);
}

} // namespace

LineAccount Transfer::accountOf(const Download& record) {
  const Source* source = Store::get().sources().byId(record.sourceId);
  return source ? LineAccount::of(*source) : LineAccount::ofAddress(record.address());
}

QCoro::Task<FetchEnd> Transfer::run() {
  const bool isRecording = _record->isRecording();
  const LineClaim claim{.account = accountOf(*_record),
                        .use = isRecording ? LineUse::Recording : LineUse::Download,
                        .stream = _record->url.isEmpty() ? _record->key() : _record->address(),
                        .label = _record->title};
  std::optional<FetchEnd> end;
  while (!_isCancelled && !end) {
    if (isRecording) co_await untilLeft(claim);
    if (_isCancelled) break;
    _lease = ProviderLines::get().request(claim, [this] { emit lineWanted(); });
    if (isRecording)
      end = co_await keepRecording();
    else
      end = co_await attempt();
    _lease.reset();
  }
  endStall();
  _record->speed = 0;
  _record->received = QFileInfo(_record->filePath).size();
  co_return _isCancelled ? FetchEnd() : *end;
}

void Transfer::cancel() {
  _isCancelled = true;
  if (_stopWaiting) _stopWaiting();
  if (_fetch) _fetch->abort();
  _lease.noteLeaving();
}

QCoro::Task<std::optional<FetchEnd>> Transfer::keepRecording() {
  const bool wasFirst = !hasRival();
  Millis pause = 0ms;
  for (int quickCuts = 0;;) {
    const Millis began = Clock::steady();
    const FetchEnd end = co_await attempt();
    if (_isCancelled || endsARecording(end, _record->received > 0)) co_return end;
    const bool hasHeld = _isServed && Clock::steady() - began > 20s;
    pause = hasHeld ? 0ms : std::clamp<Millis>(2 * pause, 500ms, 8s);
    quickCuts = _isServed && !hasHeld ? quickCuts + 1 : 0;

    // Some providers give their one line to whoever asked last: the two would cut each other off
    // for ever. It is left to the one who came first.
    if (quickCuts >= 2 && hasRival()) {
      ProviderLines::get().noteContest(accountOf(*_record));
      if (!wasFirst) co_return std::nullopt;
    } else if (end.isRefusal() && hasRival()) {
      noteStall(lineTakenText({}));
    } else if (!_isServed && co_await NetworkWait::isAway(_record->address())) {
      noteStall(
          I18n::l("Ton réseau est coupé. L’enregistrement reprendra tout seul dès son retour.",
                  "Your network is down. The recording will go on by itself once it is back."));
    } else if (!_isServed) {
      noteStall(I18n::l("La source n’envoie pas la chaîne — nouvel essai en cours.",
                        "The source isn't sending the channel — trying again."));
    }
    co_await restBeforeRetry(pause);
  }
}

QCoro::Task<> Transfer::restBeforeRetry(Millis pause) {
  const bool hadRival = hasRival();
  for (Millis rested{}; rested < pause && !_isCancelled; rested += glance) {
    if (hadRival && !hasRival() && isLeft(accountOf(*_record))) break;
    co_await rest(std::min(glance, pause - rested));
  }
}

bool Transfer::hasRival() const {
  const LineAccount account = accountOf(*_record);
  return ProviderLines::get().limit(account).origin == LineLimit::Unknown && isWatched(account);
}

QCoro::Task<> Transfer::untilLeft(LineClaim claim) {
  for (; !_isCancelled && !isLeft(claim.account); co_await rest(glance)) {
    const auto blockers = ProviderLines::get().blockers(claim.account, claim.use);
    const QString reason = blockers.isEmpty() ? QString() : lineTakenText(blockers.first());
    if (!reason.isEmpty() && _record->error != reason) noteStall(reason);
  }
  if (!std::exchange(_record->error, {}).isEmpty()) emit changed();
}

bool Transfer::isLeft(const LineAccount& account) {
  const ProviderLines& lines = ProviderLines::get();
  if (!lines.blockers(account, LineUse::Recording).isEmpty()) return false;
  if (isWatched(account)) return true; // there is a line for both
  if (lines.isAwaited(account, LineUse::Viewer)) return false;
  // Where a player is open, the next channel's address may still be looked up.
  const Millis pause = PlaybackPresence::get().openPlayers() > 0 ? Downloads::calm : 500ms;
  return Clock::steady() - lines.closedAt(account).value_or(-pause) >= pause;
}

QCoro::Task<> Transfer::rest(Millis span) {
  const Pending<> rested;
  _stopWaiting = [rested] { rested.resolve(); };
  Timer timer;
  timer.once(span, _stopWaiting);
  co_await rested;
}

QCoro::Task<FetchEnd> Transfer::attempt() {
  _isServed = false;
  if (!co_await _lease.granted() || _isCancelled) co_return FetchEnd();
  const QString url = co_await link();
  if (url.isEmpty()) co_return {FetchEnd::NoLink};
  const bool isRecording = _record->isRecording();
  const FetchEnd end =
      co_await fetch(isRecording ? asOneStream(url) : url,
                     isRecording ? FileFetch::Mode::Live : FileFetch::Mode::Resume);
  if (_isCancelled) co_return end;
  if (mayBeEcho(end) && _lease.tryAgain(end.status)) co_return co_await attempt();
  if (!isRecording && end.isRefusal()) co_return co_await tryOtherContainers(url, end);
  co_return end;
}

QCoro::Task<FetchEnd> Transfer::tryOtherContainers(QString url, FetchEnd first) {
  static const Pattern shape(uR"(^(.*)\.([A-Za-z0-9]{2,4})(\?.*)?$)");
  const Match parts = shape.match(url);
  if (!parts) co_return first;
  for (const QString& container : {u"mkv"_qs, u"mp4"_qs, u"avi"_qs, u"ts"_qs}) {
    if (container == parts.text(2).toLower()) continue;
    const FetchEnd end =
        co_await fetch(parts.text(1) + u'.' + container + parts.text(3), FileFetch::Mode::Rewrite);
    if (_isServed || _isCancelled) co_return end;
  }
  co_return first;
}

QCoro::Task<FetchEnd> Transfer::fetch(QString url, FileFetch::Mode mode) {
  if (_isCancelled) co_return FetchEnd();
  _lease.noteAsked();
  _fetch = FileFetch::start({url, _record->filePath, mode, _record->total},
                            [this, url] { noteServed(url); });
  const FetchEnd end = co_await _fetch->ended();
  if (end.kind == FetchEnd::Status || end.kind == FetchEnd::Unreachable) _lease.noteRefused();
  sample();
  _record->speed = 0;
  _fetch.reset();
  co_return end;
}

QCoro::Task<QString> Transfer::link() {
  if (QString known = _record->address(); !known.isEmpty()) co_return known;
  const Source* source = Store::get().sources().byId(_record->sourceId);
  if (!source) co_return QString();
  const Pending<QString> answer;
  _stopWaiting = [answer] { answer.resolve(); };
  whenDone(playRequestFor(*source, _record->streamItem()),
           [answer](const PlayRequest& request) { answer.resolve(request.url); });
  co_return co_await answer;
}

void Transfer::sample() {
  if (!_fetch || !_isServed) return;
  const Millis span = Clock::steady() - std::exchange(_sampledAt, Clock::steady());
  const qint64 before = std::exchange(_record->received, _fetch->progress().received);
  if (span > 0ms) _record->speed = double(_record->received - before) * 1000 / double(span.count());
}

void Transfer::noteServed(const QString& url) {
  _isServed = true;
  _sampledAt = Clock::steady();
  _lease.noteServed();
  _record->received = _fetch->progress().received;
  _record->total = _fetch->progress().total;
  endStall();
  if (!_record->isRecording()) _record->setAddress(url);
  if (_isCancelled) return;
  _record->error.clear();
  emit changed();
}

void Transfer::noteStall(const QString& reason) {
  if (!_stalledAt) _stalledAt = Clock::steady();
  if (std::exchange(_record->error, reason).isEmpty()) emit stalled(reason);
  emit changed();
}

void Transfer::endStall() {
  const auto since = std::exchange(_stalledAt, std::nullopt);
  if (since && Clock::steady() - *since >= longGap) _record->isIncomplete = true;
}
