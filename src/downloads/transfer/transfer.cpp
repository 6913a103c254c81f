#include "downloads/transfer/transfer.h"

#include "base/address.h"
#include "base/pattern.h"
#include "base/worker.h"
#include "downloads/downloads.h"
#include "downloads/transfer/channel_file.h"
#include "downloads/transfer/title_file.h"
#include "playback/opening/connection_guard.h"
#include "playback/opening/stream_candidates.h"
#include "playback/play_request.h"
#include "playback/recovery/network_wait.h"
#include "store/playback_presence.h"
#include "store/store.h"
#include "ui/texts/i18n.h"

namespace {

/// How often a recording that waits looks whether its line is free.
constexpr Millis glance = 250ms;
/// Whether another screen is done.
constexpr Millis panelAskedEvery = 10s;
/// What waits longer for its next try leaves its line to others meanwhile.
constexpr Millis longestHold = 5s;
/// What is missing of a recording after it is worth telling.
constexpr Millis longGap = 1min;
constexpr int mostOtherFiles = 3;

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

/// Somebody watches on an account that may have only one line.
bool hasRival(const LineAccount& account) {
  return ProviderLines::get().limit(account).origin == LineLimit::Unknown && isWatched(account);
}

/// A provider that still counts a closed stream may answer so.
bool mayBeEcho(const FetchEnd& end) {
  return end.kind == FetchEnd::Refused || end.kind == FetchEnd::Status;
}

QStringList otherContainers(const QString& address) {
  const QString url = Address::bare(address);
  static const Pattern shape(uR"(^(.*)\.([A-Za-z0-9]{2,4})(\?.*)?$)");
  QStringList others;
  if (const Match parts = shape.match(url))
    for (const QString& container : {u"mkv"_qs, u"mp4"_qs, u"avi"_qs, u"ts"_qs})
      if (container != parts.text(2).toLower())
        others << parts.text(1) + u'.' + container + parts.text(3) + address.sliced(url.size());
  return others;
}

std::shared_ptr<FetchFile> fileOf(const Download& record) {
  if (record.isRecording()) return std::make_shared<ChannelFile>(record.filePath);
  QStringList others;
  for (const Download* other : Downloads::get().items())
    if (other->status == DlStatus::done && !other->isRecording() && other->title != record.title)
      others << other->filePath;
  return std::make_shared<TitleFile>(record.filePath, record.total, record.minutes, others);
}

} // namespace

Transfer::Transfer(std::shared_ptr<Download> record)
    : _record(std::move(record)), _claim(claimOf(*_record)), _file(fileOf(*_record)) {}

LineClaim Transfer::claimOf(const Download& record) {
  const Source* source = Store::get().sources().byId(record.sourceId);
  return {.account = source ? LineAccount::of(*source) : LineAccount::ofAddress(record.address()),
          .use = record.isRecording() ? LineUse::Recording : LineUse::Download,
          .stream = record.url.isEmpty() ? record.key() : record.address(),
          .label = record.title};
}

QCoro::Task<FetchEnd> Transfer::run() {
  FetchEnd end;
  if (_record->isRecording())
    end = co_await keepRecording();
  else
    end = co_await download();
  _lease.reset();
  _record->speed = 0;
  const auto arrived = TitleFile::arrived(_record->filePath);
  _record->received = arrived.received;
  if (arrived.total > 0) _record->total = arrived.total;
  co_return _isCancelled ? FetchEnd() : end;
}

void Transfer::cancel() {
  _isCancelled = true;
  if (_stopWaiting) _stopWaiting();
  if (_fetch) _fetch->abort();
  _lease.noteLeaving();
}

void Transfer::takeLine() {
  if (!_lease.isHeld())
    _lease = ProviderLines::get().request(_claim, [this] { emit lineWanted(); });
}

QCoro::Task<FetchEnd> Transfer::download() {
  const Source* source = Store::get().sources().byId(_record->sourceId);
  const bool isTaken = source ? co_await ConnectionGuard::isTakenByOthers(*source)
                              : ProviderLines::get().isTaken(_claim.account);
  if (isTaken) co_return {FetchEnd::Taken};
  if (_isCancelled) co_return FetchEnd();
  takeLine();
  co_return co_await attempt();
}

QCoro::Task<FetchEnd> Transfer::keepRecording() {
  StreamJudge judge(_claim);
  std::optional<FetchEnd> end;
  while (!_isCancelled && !end) {
    if (!_lease.isHeld()) co_await untilLeft();
    if (!_isCancelled) end = co_await recordOnce(judge);
  }
  const auto file = std::static_pointer_cast<ChannelFile>(_file);
  co_await FileFetch::worker().run([file] { file->finish(); });
  if (file->progress().missing >= longGap) _record->isIncomplete = true;
  co_return end.value_or(FetchEnd());
}

QCoro::Task<std::optional<FetchEnd>> Transfer::recordOnce(StreamJudge& judge) {
  takeLine();
  const FetchEnd end = co_await attempt();
  if (_isCancelled || (end.isOurs() && !co_await mayBeTaken(end))) co_return end;
  const StreamReport report{
      .bytes = end.bytes, .lasted = end.lasted, .status = end.status, .isLive = true};
  const auto verdict = co_await judge.judge(report);
  if (_isCancelled || verdict.why == StreamEnd::Gone) co_return end;
  if (!verdict.goesOn() && verdict.why != StreamEnd::Ours)
    noteStall(co_await reasonFor(verdict.why));
  if (verdict.why == StreamEnd::Ours || verdict.rest > longestHold) _lease.reset();
  co_await restBeforeRetry(verdict);
  co_return std::nullopt;
}

QCoro::Task<bool> Transfer::mayBeTaken(FetchEnd end) {
  co_return end.status != 0 && !co_await hasFreeLine();
}

QCoro::Task<QString> Transfer::reasonFor(StreamEnd why) {
  if (why == StreamEnd::Rival) co_return FetchEnd{FetchEnd::Taken}.text();
  if (hasRival(_claim.account)) co_return lineTakenText({});
  if (co_await NetworkWait::isAway(_record->address()))
    co_return I18n::l("Ton réseau est coupé. L’enregistrement reprendra tout seul dès son retour.",
                      "Your network is down. The recording will go on by itself once it is back.");
  co_return I18n::l("La source n’envoie pas la chaîne — nouvel essai en cours.",
                    "The source isn't sending the channel — trying again.");
}

QCoro::Task<> Transfer::restBeforeRetry(StreamJudge::Verdict verdict) {
  const bool hadRival = hasRival(_claim.account);
  for (Millis rested{}; rested < verdict.rest && !_isCancelled; rested += glance) {
    if (hadRival && !hasRival(_claim.account) && isLeft()) break;
    const bool mayBeDone = verdict.why == StreamEnd::Rival && rested > 0ms;
    if (mayBeDone && rested % panelAskedEvery == 0ms && co_await hasFreeLine()) break;
    co_await rest(std::min(glance, verdict.rest - rested));
  }
}

QCoro::Task<bool> Transfer::hasFreeLine() {
  const Source* source = Store::get().sources().byId(_record->sourceId);
  co_return source && (co_await ConnectionGuard::hasFreeLine(*source)).value_or(false);
}

QCoro::Task<> Transfer::untilLeft() {
  QString reason;
  for (; !_isCancelled && !isLeft(); co_await rest(glance)) {
    const auto blockers = ProviderLines::get().blockers(_claim.account, _claim.use);
    if (blockers.isEmpty()) continue;
    reason = lineTakenText(blockers.first());
    if (_record->error != reason) noteStall(reason);
  }
  if (_isCancelled || reason.isEmpty()) co_return;
  _record->error.clear();
  emit changed();
}

bool Transfer::isLeft() const {
  const ProviderLines& lines = ProviderLines::get();
  const LineAccount& account = _claim.account;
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
  const QString url = _liveUrl.isEmpty() ? co_await link() : _liveUrl;
  if (url.isEmpty()) co_return {FetchEnd::NoLink};
  if (!Address::isHttp(url)) co_return {FetchEnd::Unsavable};
  const bool isRecording = _record->isRecording();
  const FetchEnd end = co_await fetch(isRecording ? asOneStream(url) : url);
  if (_isCancelled) co_return end;
  const bool isOtherFile = end.kind == FetchEnd::OtherFile && ++_otherFiles <= mostOtherFiles;
  if (isOtherFile || (mayBeEcho(end) && _lease.tryAgain(end.status))) co_return co_await attempt();
  _otherFiles = 0;
  if (end.kind != FetchEnd::Status || TitleFile::arrived(_record->filePath).received > 0)
    co_return end;
  const bool mayLieElsewhere = end.status == 403 || end.status == 404;
  if (!mayLieElsewhere) co_return end;
  co_return co_await tryOthers(
      isRecording ? candidatesFor(asOneStream(url)).mid(1) : otherContainers(url), end);
}

QCoro::Task<FetchEnd> Transfer::tryOthers(QStringList urls, FetchEnd first) {
  FetchEnd worst = first;
  for (const QString& url : urls) {
    const FetchEnd end = co_await fetch(url);
    if (_isServed || _isCancelled) co_return end;
    // The channel is there, but in pieces only.
    if (end.kind == FetchEnd::Unsavable) worst.kind = end.kind;
  }
  co_return worst;
}

QCoro::Task<FetchEnd> Transfer::fetch(QString url) {
  if (_isCancelled) co_return FetchEnd();
  _lease.noteAsked();
  _fetch = FileFetch::start(url, _file, [this, url] { noteServed(url); });
  const FetchEnd end = co_await _fetch->ended();
  if (end.kind == FetchEnd::Status || end.kind == FetchEnd::Unreachable) _lease.noteRefused();
  if (end.kind == FetchEnd::Refused) _lease.noteClip();
  if (!end.otherClip.isEmpty()) emit clipFound(end.otherClip);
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
  whenDone(playRequestFor(*source, _record->streamItem(), Audience::unrestricted()),
           [answer](const PlayRequest& request) { answer.resolve(request.url); });
  co_return co_await answer;
}

void Transfer::sample() {
  if (!_fetch || !_isServed) return;
  const auto progress = _fetch->progress();
  const Millis span = Clock::steady() - std::exchange(_sampledAt, Clock::steady());
  const qint64 before = std::exchange(_record->received, progress.received);
  if (span > 0ms)
    _record->speed =
        double(std::max<qint64>(_record->received - before, 0)) * 1000 / double(span.count());
  if (progress.missing >= longGap) _record->isIncomplete = true;
}

void Transfer::noteServed(const QString& url) {
  _isServed = true;
  _sampledAt = Clock::steady();
  _lease.noteServed();
  _record->received = _fetch->progress().received;
  _record->total = _fetch->progress().total;
  const Source* source = Store::get().sources().byId(_record->sourceId);
  if (!_record->isRecording())
    _record->setAddress(url);
  else if (source && source->addressesLast())
    _liveUrl = url;
  if (_isCancelled) return;
  _record->error.clear();
  emit changed();
}

void Transfer::noteStall(const QString& reason) {
  if (_isCancelled) return;
  if (std::exchange(_record->error, reason).isEmpty()) emit stalled(reason);
  emit changed();
}
