/*
 * Fills the file of one record over as many connections as it takes. run() goes into download() or
 * keepRecording(); both hold a line through _lease and call attempt(), which finds an address and
 * lets fetch() write the answer into _file. The end that comes back goes through reportOf() to the
 * judge in the trial, and its verdict sets the rest before the next round. answerOf() and rest()
 * share one slot, _stopWaiting, so only one such wait may be under way at a time. cancel() wakes
 * it, and the code behind a wait has to look at _isCancelled.
 */
#include "downloads/transfer/transfer.h"

#include "base/address.h"
#include "base/app_log.h"
#include "base/pattern.h"
#include "base/worker.h"
#include "catalog/catalog.h"
#include "diagnostics/telemetry.h"
#include "downloads/downloads.h"
#include "downloads/transfer/channel_file.h"
#include "downloads/transfer/title_file.h"
#include "playback/failure/failure_texts.h"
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
/// What is missing of a recording after it is worth telling.
constexpr Millis longGap = 1min;
// Other versions in a row that are followed by a new try at once. The fourth ends the attempt, and
// the count starts again at 0.
constexpr int mostOtherFiles = 3;
/// A better reason is waited for no longer.
constexpr Millis longestQuestion = 3s;
constexpr Millis questionPause = 1min;

/// A playlist of segments can't be stored, but a panel has every channel as one stream too.
QString asOneStream(const QString& address) {
  const QString url = Address::bare(address);
  // chopped(4) takes off the letters "m3u8" and leaves the dot. What bare() left off the end is
  // put back unchanged: "7.m3u8" plus a tail becomes "7.ts" plus the same tail.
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
  // Looks at those who hold a line only. isLeft() asks separately for viewers who still wait for
  // one.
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

/// A source that is away gives no link for anything. A playlist that is here answers from memory.
QCoro::Task<bool> isAway(QString sourceId, MediaKind kind) {
  const Source* source = Store::get().sources().byId(sourceId);
  if (!source) co_return false;
  // The list of categories serves as a probe, given 12 s. Only a failure that may pass counts as
  // away; after a lasting one the end stays NoLink, which reportOf() may report as 404.
  const auto answer = co_await within(12s, Catalog(*source).categories(kind));
  co_return !answer && answer.failure().isPassing();
}

// Gives the same address with the other extensions: "film.mkv?t=1" becomes "film.mp4?t=1",
// "film.avi?t=1" and "film.ts?t=1". Without an extension of two to four letters or digits the list
// is empty, and tryOthers() then hands back the first end as it was.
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

// keepRecording() casts the result to ChannelFile without a check, so this choice must rest on the
// same isRecording() as the one in run().
std::shared_ptr<FetchFile> fileOf(const Download& record) {
  if (record.isRecording()) return std::make_shared<ChannelFile>(record.filePath);
  return std::make_shared<TitleFile>(record.filePath, record.total, record.minutes);
}

} // namespace

// _claim and _file are made from _record, which must stay declared ahead of them: members are
// initialised in the order of their declaration, and the parameter has been moved from by then.
Transfer::Transfer(std::shared_ptr<Download> record, std::shared_ptr<Trial> trial)
    : _record(std::move(record)), _trial(std::move(trial)), _claim(claimOf(*_record)),
      _file(fileOf(*_record)) {}

LineClaim Transfer::claimOf(const Download& record) {
  const Source* source = Store::get().sources().byId(record.sourceId);
  const QString address = record.address();
  // A source that the store doesn't know leaves the address to tell the account. A record without
  // an address is told apart by its key.
  return {.account = source ? LineAccount::of(*source) : LineAccount::ofAddress(address),
          .use = record.isRecording() ? LineUse::Recording : LineUse::Download,
          .stream = address.isEmpty() ? record.key() : address,
          .label = record.title};
}

QCoro::Task<Transfer::Outcome> Transfer::run() {
  Outcome outcome;
  if (_record->isRecording())
    outcome = co_await keepRecording();
  else
    outcome = co_await download();
  // download() has let go of its line by now, but keepRecording() may still hold the one of its
  // last attempt.
  _lease.reset();
  _record->speed = 0;
  // What lies on the disk replaces the figures that sample() kept. Only a part brings a total, so
  // without one the total known so far has to stay.
  const auto arrived = TitleFile::arrived(_record->filePath);
  _record->received = arrived.received;
  if (arrived.total > 0) _record->total = arrived.total;
  co_return _isCancelled ? Outcome() : outcome;
}

void Transfer::cancel() {
  // The flag comes first: the coroutines that the next two calls wake look at it as soon as they
  // go on.
  _isCancelled = true;
  if (_stopWaiting) _stopWaiting();
  if (_fetch) _fetch->abort();
  _lease.noteLeaving();
}

void Transfer::takeLine() {
  // A line that is still held is kept, so a recording that connects again doesn't have to ask
  // anew. This only asks; the wait for the line is in attempt().
  if (!_lease.isHeld())
    _lease = ProviderLines::get().request(_claim, [this] { emit lineWanted(); });
}

QCoro::Task<Transfer::Outcome> Transfer::download() {
  // The judge is asked before a line is, so a record that may not start yet takes none from
  // others.
  Verdict verdict = co_await answerOf(_trial->judge.judgeStart());
  if (!verdict.goesOn()) co_return {{FetchEnd::Taken}, verdict};
  while (!_isCancelled) {
    takeLine();
    FetchEnd end = co_await attempt();
    // Let go before the questions and the rest below, so that others can use the line meanwhile.
    // The next round asks for it again.
    _lease.reset();
    // Turning the end into Unreachable keeps reportOf() from reporting a 404 for a title whose
    // source is merely away.
    if (end.kind == FetchEnd::NoLink && !_isCancelled &&
        co_await answerOf(isAway(_record->sourceId, _record->kind)))
      end.kind = FetchEnd::Unreachable;
    if (_isCancelled || end.kind == FetchEnd::Whole || end.isOurs()) co_return {end};
    Telemetry::event(u"dl_resume"_qs,
                     {{"kind", kindName(_record->kind)},
                      {"why", end.kind == FetchEnd::Truncated ? "truncated" : "away"},
                      {"n", ++_trial->cuts}});
    verdict = co_await answerOf(_trial->judge.judge(reportOf(end)));
    if (!verdict.goesOn()) co_return {end, verdict, co_await answerOf(lockoutFor(verdict.why))};
    co_await rest(verdict.rest);
  }
  co_return {};
}

QCoro::Task<Transfer::Outcome> Transfer::keepRecording() {
  std::optional<FetchEnd> end;
  while (!_isCancelled && !end) {
    // A line kept from the round before skips this wait. When the judge said no, recordOnce() has
    // let it go, and the recording waits here again.
    if (!_lease.isHeld()) co_await untilLeft();
    if (!_isCancelled) end = co_await recordOnce();
  }
  const auto file = std::static_pointer_cast<ChannelFile>(_file);
  // The lambda shares ownership of the file, which therefore lives until the worker is done with
  // it. The gap is read only afterwards.
  co_await FileFetch::worker().run([file] { file->finish(); });
  if (file->progress().missing >= longGap) _record->isIncomplete = true;
  co_return {end.value_or(FetchEnd())};
}

QCoro::Task<std::optional<FetchEnd>> Transfer::recordOnce() {
  takeLine();
  const FetchEnd end = co_await attempt();
  // An end of our own finishes the recording, unless mayBeTaken() puts it down to a missing line.
  // An empty result asks keepRecording() for another round.
  if (_isCancelled || (end.isOurs() && !co_await mayBeTaken(end))) co_return end;
  const Verdict verdict = co_await answerOf(_trial->judge.judge(reportOf(end)));
  // Taken before the reason is looked up, so that the seconds spent on asking count towards the
  // rest.
  const Millis since = Clock::steady();
  if (_isCancelled) co_return end;
  // Unlike in download(), a no from the judge doesn't end a recording: it gives up the line, tells
  // why and tries again after the rest.
  if (!verdict.goesOn()) {
    _lease.reset(); // others may have it meanwhile
    if (verdict.why != StreamEnd::Ours) noteStall(co_await reasonFor(verdict.why));
  }
  co_await restBeforeRetry(verdict, since);
  co_return std::nullopt;
}

StreamReport Transfer::reportOf(const FetchEnd& end) const {
  StreamReport report{.bytes = end.bytes,
                      .lasted = end.lasted,
                      .status = end.status,
                      .isLive = _record->isRecording()};
  // The provider is there, and yet it sends nothing new.
  const bool isStream = end.kind == FetchEnd::Truncated || end.kind == FetchEnd::OtherFile;
  if (isStream && end.bytes == 0) report.status = 200;
  // A portal makes its links when they are asked for, and none while it is busy.
  const Source* source = Store::get().sources().byId(_record->sourceId);
  const bool mayBeBusy = source && source->linksWorkOnce();
  // A source that is no longer in the store isn't taken for a busy one, so a missing link is
  // reported as 404 there too.
  if (end.kind == FetchEnd::NoLink && !mayBeBusy) report.status = 404;
  return report;
}

QCoro::Task<bool> Transfer::mayBeTaken(FetchEnd end) {
  // With status 0 the panel isn't asked and the end stands. A panel that gives no answer counts as
  // having no free line, so the recording goes on.
  co_return end.status != 0 && !co_await hasFreeLine();
}

// The first reason that holds is told: what the judge found, then what the provider says, then a
// viewer on an account of unknown limit, then the network. The last text is for when none of them
// explains it.
QCoro::Task<QString> Transfer::reasonFor(StreamEnd why) {
  if (why == StreamEnd::Rival) co_return FetchEnd{FetchEnd::Taken}.text();
  if (QString lockout = co_await lockoutFor(why); !lockout.isEmpty()) co_return lockout;
  if (hasRival(_claim.account)) co_return lineTakenText({});
  if (co_await NetworkWait::isAway(_record->address()))
    co_return I18n::l("Ton réseau est coupé. L’enregistrement reprendra tout seul dès son retour.",
                      "Your network is down. The recording will go on by itself once it is back.");
  co_return I18n::l("La source n’envoie pas la chaîne — nouvel essai en cours.",
                    "The source isn't sending the channel — trying again.");
}

QCoro::Task<QString> Transfer::lockoutFor(StreamEnd why) {
  const Source* source = Store::get().sources().byId(_record->sourceId);
  if (!source || why == StreamEnd::Rival || why == StreamEnd::Ours) co_return QString();
  const auto trial = _trial; // a cancelled transfer is gone before the answer comes
  const Millis now = Clock::steady();
  // Asked at 10 s, a call at 50 s gets the stored text and one at 70 s asks again. The time is
  // noted before the wait, so a second call meanwhile doesn't ask twice. Since the trial holds
  // both, transfers that share it share the minute.
  if (trial->lockoutAskedAt && now - *trial->lockoutAskedAt < questionPause)
    co_return QString(trial->lockout);
  trial->lockoutAskedAt = now;
  // From here on only locals may be used, for answerOf() lets a cancelled caller go on and end
  // while this still waits. No answer within 3 s counts as NoAnswer.
  const auto standing = co_await withTimeout(Catalog(*source).lastStanding(), longestQuestion);
  trial->lockout = lockoutText(standing.value_or(Connection::NoAnswer));
  co_return QString(trial->lockout);
}

QCoro::Task<> Transfer::restBeforeRetry(Verdict verdict, Millis since) {
  const bool hadRival = hasRival(_claim.account);
  Millis askedAt = since;
  // Rests in short slices to notice a change: 600 ms become 250, 250 and 100. Only a viewer who
  // was there at the start can end it by leaving. After a Rival verdict the panel is asked too,
  // for the first time 10 s after `since`.
  for (Millis now = since; !_isCancelled && now < since + verdict.rest; now = Clock::steady()) {
    if (hadRival && !hasRival(_claim.account) && isLeft()) break;
    if (verdict.why == StreamEnd::Rival && now - askedAt >= panelAskedEvery) {
      if (co_await hasFreeLine()) break;
      askedAt = now;
    }
    co_await rest(std::min(glance, since + verdict.rest - now));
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
    // No blocker, and yet not left: somebody is awaited, or the pause after a closed line still
    // runs. That is waited out without a word.
    if (blockers.isEmpty()) continue;
    reason = lineTakenText(blockers.first());
    // The loop comes by every 250 ms; an unchanged reason is logged and told once.
    if (_record->error == reason) continue;
    AppLog::add(u"playback"_qs,
                u"recording: no free line beside %1"_qs.arg(nameOf(blockers.first().use)));
    noteStall(reason);
  }
  // An empty reason means that nothing was told here, so there is no error to take back.
  if (_isCancelled || reason.isEmpty()) co_return;
  _record->error.clear();
  emit changed();
}

bool Transfer::isLeft() const {
  const ProviderLines& lines = ProviderLines::get();
  const LineAccount& account = _claim.account;
  if (!lines.blockers(account, LineUse::Recording).isEmpty()) return false;
  // Another recording is about to get its line, and may leave none.
  if (lines.isAwaited(account, LineUse::Recording)) return false;
  if (isWatched(account)) return true; // there is a line for both
  if (lines.isAwaited(account, LineUse::Viewer)) return false;
  // Where a player is open, the next channel's address may still be looked up.
  const Millis pause = PlaybackPresence::get().openPlayers() > 0 ? Downloads::calm : 500ms;
  // A line closed at 1000 ms with a pause of 500 ms is free from 1500 ms on. Where none was ever
  // closed, -pause makes the condition true at once.
  return Clock::steady() - lines.closedAt(account).value_or(-pause) >= pause;
}

// cancel() ends the wait, not the question, which may run on. Both callbacks hold `answer` by
// value and so stay valid once this frame is gone.
template <class T> QCoro::Task<T> Transfer::answerOf(QCoro::Task<T> asked) {
  const Pending<T> answer;
  _stopWaiting = [answer] { answer.resolve(); };
  whenDone(std::move(asked), [answer](const T& given) { answer.resolve(given); });
  co_return co_await answer;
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
  // One that is kept would only be asked for again, at once and without end.
  const bool isKept = url == _liveUrl || url == _record->address();
  const bool mayHaveMoved =
      !isKept && end.kind == FetchEnd::Status && !StreamJudge::mayPass(end.status);
  const bool hasMoved = mayHaveMoved && Catalog::hasNewAddress(Address::bare(url)).value_or(false);
  // The lease is asked last, and only if neither other reason holds, so no try is spent on it
  // needlessly. The new attempt runs on the line already held.
  if (isOtherFile || hasMoved || (mayBeEcho(end) && _lease.tryAgain(end.status)))
    co_return co_await attempt();
  if (mayHaveMoved && !ProviderLines::saysGone(end.status) &&
      co_await answerOf(Catalog::findNewAddress(Address::bare(url))))
    co_return co_await attempt();
  _otherFiles = 0;
  // Other forms are tried only while nothing has arrived: bytes of one container can't be
  // continued with those of another.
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
  // Must come before _fetch is reset, as sample() does nothing without it. The speed is cleared
  // after it because sample() sets one.
  sample();
  _record->speed = 0;
  _fetch.reset();
  co_return end;
}

QCoro::Task<QString> Transfer::link() {
  if (QString known = _record->address(); !known.isEmpty()) co_return known;
  const Source* source = Store::get().sources().byId(_record->sourceId);
  if (!source) co_return QString();
  const PlayRequest request =
      co_await answerOf(playRequestFor(*source, _record->streamItem(), Audience::unrestricted()));
  co_return request.url;
}

void Transfer::sample() {
  if (!_fetch || !_isServed) return;
  const auto progress = _fetch->progress();
  const Millis span = Clock::steady() - std::exchange(_sampledAt, Clock::steady());
  const qint64 before = std::exchange(_record->received, progress.received);
  // 3,000,000 more bytes in 1500 ms give 2,000,000 a second. If the count falls, the speed is 0
  // rather than negative; with no time gone by, the old speed stays.
  if (span > 0ms)
    _record->speed =
        double(std::max<qint64>(_record->received - before, 0)) * 1000 / double(span.count());
  if (progress.missing >= longGap) _record->isIncomplete = true;
}

void Transfer::noteServed(const QString& url) {
  _isServed = true;
  _sampledAt = Clock::steady();
  _lease.noteServed();
  // What the file held before this answer is counted now, so the first sample measures new bytes
  // only.
  _record->received = _fetch->progress().received;
  _record->total = _fetch->progress().total;
  const Source* source = Store::get().sources().byId(_record->sourceId);
  // A download keeps the address in its record, where link() finds it next time. A recording keeps
  // it for this transfer alone, and only where addresses last.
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
  // stalled() comes only when no error stood before; a second reason replaces the text and emits
  // changed() alone. noteServed() and untilLeft() clear the error and so make way for the next
  // one.
  if (std::exchange(_record->error, reason).isEmpty()) emit stalled(reason);
  emit changed();
}
