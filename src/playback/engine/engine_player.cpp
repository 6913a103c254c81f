/*
 * Plays one stream at a time through an engine instance. open() stops the stream before, waits for
 * it to leave, obtains a line of the account, takes the address and hands it to the engine; the
 * link's signals then move `_phase` on from Sent to Running. Each opening has its own turn in
 * `_opening`, and what waits or emits must check that turn afterwards, since stop() or another
 * open() may have come between. A failed load ends in phase Failing, from which onDrained() either
 * tries again or emits loadFailed(). publish() tells only what differs from `_told`.
 */
#include "playback/engine/engine_player.h"

#include "base/app_log.h"
#include "base/json.h"
#include "base/pattern.h"
#include "base/program_name.h"
#include "catalog/catalog.h"
#include "playback/engine/engine_core.h"
#include "playback/engine/media_boot.h"
#include "playback/engine/mpv_log.h"

#include <QPointer>
#include <QQmlEngine>
#include <QUrl>

namespace {

constexpr Millis longestRead = 2s;

QString refusalText(int status) { return u"HTTP error %1"_qs.arg(status); }

QString yesNo(bool value) { return value ? u"yes"_qs : u"no"_qs; }

QString secondsText(double seconds) { return QString::number(seconds, 'f', 3); }

// A live list is entered at its third segment from the end, any other at its first. The brackets
// keep the commas between the protocols from being read as the end of the option.
QString demuxerOptions(bool isLocal, const EngineStream& stream) {
  // A provider's list of segments must not be able to name a file of this machine.
  const auto protocols =
      isLocal ? u"file"_qs : u"udp,rtp,tcp,tls,data,http,https,httpproxy,crypto"_qs;
  // A channel may renumber its picture and sound at any break. Unmerged, it would stand still.
  return u"seg_max_retry=5,strict=experimental,allowed_extensions=ALL,merge_pmt_versions=1,"
         u"live_start_index=%1,skip_initial_bytes=%2,protocol_whitelist=[%3]"_qs
             .arg(stream.isLive ? -3 : 0)
             .arg(stream.skippedBytes)
             .arg(protocols);
}

QCoro::Task<QString> answerOrEmpty(Pending<QString> answer) {
  co_return (co_await withTimeout(answer, longestRead)).value_or(QString());
}

// All reads have been sent and their time limits run by now, so waiting for them one after the
// other costs about 2 s at worst, not 2 s for each.
QCoro::Task<EngineReadings> collect(QStringList names, std::vector<QCoro::Task<QString>> values) {
  EngineReadings readings;
  for (qsizetype i = 0; i < names.size(); ++i) readings.insert(names[i], co_await values[i]);
  co_return readings;
}

} // namespace

std::shared_ptr<EnginePlayer> EnginePlayer::create(const EngineOptions& options) {
  return std::shared_ptr<EnginePlayer>(new EnginePlayer(options));
}

EnginePlayer::EnginePlayer(const EngineOptions& options) : _link(options) {
  // The shared pointer owns the player. QML might otherwise take it for its own and delete it too.
  QQmlEngine::setObjectOwnership(this, QQmlEngine::CppOwnership);
  // A step is taken only from the phase it follows, so a late event of an earlier file finds Idle
  // or Waiting and changes nothing.
  const auto step = [this](Phase from, Phase to) {
    if (_phase == from) _phase = to;
  };
  connect(&_link, &EngineLink::fileStarted, this, [this, step] {
    // Set whatever the phase is, since stop() and its reply go by it to know whether an end of
    // file is still to come.
    _fileActive = true;
    step(Phase::Accepted, Phase::Loading);
  });
  connect(&_link, &EngineLink::fileLoaded, this, [this, step] {
    if (_phase == Phase::Loading) {
      _lease.noteServed();
      if (_stream.localFile.isEmpty()) ProgramName::noteAccepted(_address, _name);
      watchForClip();
      _link.read(u"file-format"_qs, [this, wanted = _opening.now()](const auto& format) {
        if (wanted()) _pieces.begin(format.value_or(QString()));
      });
    }
    step(Phase::Loading, Phase::Loaded);
  });
  connect(&_link, &EngineLink::restarted, this, [step] { step(Phase::Loaded, Phase::Running); });
  connect(&_link, &EngineLink::fileEnded, this, [this](EngineLink::FileEnd end) {
    // The log may tell of a refusal that decides how this end is judged, so it is read first. Its
    // listeners may destroy the player.
    const QPointer alive(this);
    ffmpegLog().drain();
    if (alive) onFileEnded(end);
  });
  connect(&_link, &EngineLink::logged, this, [this](const EngineLogLine& line) {
    const QPointer alive(this);
    ffmpegLog().drain(); // the status of a request comes before the error that it causes
    if (alive) onLogged(line);
  });
  connect(&ffmpegLog(), &EngineLink::logged, this, &EnginePlayer::onFfmpegLogged);
  connect(&_link, &EngineLink::drained, this, &EnginePlayer::onDrained);
}

EnginePlayer::~EnginePlayer() { release(); }

void EnginePlayer::open(const EngineStream& stream) {
  // begin() leaves this alone, so that openPastDoor() can go through it without being led to the
  // door again.
  _isPastDoor = false;
  begin(stream);
}

void EnginePlayer::begin(const EngineStream& stream) {
  // Must come before the resets: stop() judges the old stream by `_status` and `_pieces`.
  stop();
  _stream = stream;
  _phase = Phase::Waiting;
  _pieces = {};
  _blockers.clear();
  _status = 0;
  _isLookingForAddress = false;
  // These two still describe what is on the screen, so publish() can tell that they went. The rest
  // starts afresh, so that tracks equal to the old ones are told again.
  _told = {.hasPicture = _told.hasPicture, .subtitleText = _told.subtitleText};
  detach(openWhenFree());
}

QCoro::Task<> EnginePlayer::openWhenFree() {
  const auto wanted = _opening.next();
  later([this, wanted] {
    if (wanted()) publish();
  });
  // Waits on a copy, as leaveLine() empties `_stopping` before it resolves it.
  if (_stopping) co_await Pending<>(*_stopping);
  if (!wanted()) co_return;
  if (!_stream.localFile.isEmpty()) co_return load();

  // Then the refusal tells nothing of the program's name or the account's lines.
  const bool hasMoved = mayHaveMoved() && Catalog::hasNewAddress(_address).value_or(false);
  const bool isStranger = !hasMoved && mayBeStranger();
  int refusal = 0; ///< of an address for which there may be another
  if (isStranger) {
    AppLog::add(u"playback"_qs,
                u"refused (status %1), asked again by another name"_qs.arg(_status));
  } else if (hasMoved || !_lease.tryAgain(_status)) {
    if (mayHaveMoved()) {
      // The line is given back while the search goes on. A result counts only if the link taken
      // below differs from the refused address.
      _lease.reset();
      _isLookingForAddress = true;
      const bool hasNew = co_await Catalog::findNewAddress(_address);
      if (!wanted()) co_return;
      _isLookingForAddress = false;
      refusal = std::exchange(_status, 0); // so that nothing is looked for again
      if (!hasNew) co_return fail(refusalText(refusal));
    }
    claimLine();
  }
  if (!_blockers.isEmpty()) co_return fail(u"All lines of the account are taken."_qs);
  if (!co_await _lease.granted() || !wanted()) co_return;

  // Taken only once the line is granted, so that a link isn't spent while waiting.
  const QString link = co_await _stream.url.take();
  if (!wanted()) co_return;
  // A 404 whose search ends at the same address fails with that 404 instead of being asked for
  // again.
  if (refusal > 0 && Address::bare(link) == _address) co_return fail(refusalText(refusal));
  if (refusal > 0 && !link.isEmpty()) emit moved(link);
  if (!wanted()) co_return;
  _address = Address::bare(link);
  sendHeaders(Address::headersOf(link));
  if (_address.isEmpty()) co_return fail(u"The provider gave no address."_qs);
  if (!Address::isStream(_address)) co_return fail(u"Unsupported kind of address."_qs);
  // A name among the link's own headers wins. `_name` stays empty then, and mayBeStranger() tries
  // no other.
  _name = ProgramName::isIn(_headers)
              ? QByteArray()
              : ProgramName::at(_address, isStranger ? ProgramName::wellKnown : "libmpv");
  set(u"user-agent"_qs, QString::fromLatin1(_name));
  load();
}

/// With every request for the stream, those for its segments included.
void EnginePlayer::sendHeaders(const Address::Headers& headers) {
  // Unchanged headers are left as they are. Otherwise the list is cleared and filled one by one:
  // an appended item is taken whole, so a value such as "a, b" isn't split at its comma.
  if (std::exchange(_headers, headers) == headers) return;
  command({u"change-list"_qs, u"http-header-fields"_qs, u"clr"_qs, {}});
  for (const auto& [name, value] : headers)
    command({u"change-list"_qs, u"http-header-fields"_qs, u"append"_qs,
             QString::fromUtf8(name + ": " + value)});
}

bool EnginePlayer::mayBeStranger() const {
  return !_name.isEmpty() && _lease.isHeld() && ProgramName::mayBeRefused(_address, _name, _status);
}

bool EnginePlayer::mayHaveMoved() const {
  // A stream that has played had the right address. For the rest the catalog decides, and where it
  // has no answer yet, the status does.
  const bool hasPlayed = _phase == Phase::Running || _phase == Phase::Ended;
  return !hasPlayed && !StreamJudge::mayPass(_status) &&
         Catalog::hasNewAddress(_address).value_or(!ProviderLines::saysGone(_status));
}

void EnginePlayer::claimLine() {
  ProviderLines& lines = ProviderLines::get();
  const LineClaim claim = _stream.line
                              ? *_stream.line
                              : LineClaim{.account = LineAccount::ofAddress(_stream.url.known()),
                                          .stream = _stream.url.known()};
  _blockers = lines.blockers(claim.account, claim.use);
  if (_blockers.isEmpty()) _lease = lines.request(claim, [this] { giveWay(); });
}

void EnginePlayer::giveWay() {
  // Stopped first, so that a listener that opens something at once isn't stopped in its turn.
  stop();
  emit gaveWay();
}

void EnginePlayer::load() {
  _phase = Phase::Sent;
  _deinterlacing.reset();
  _status = 0;
  _pieces = {};
  _sentAt = _connectedAt = Clock::steady();
  _broken.reset();
  _lease.noteAsked();
  set(u"start"_qs, _stream.start ? secondsText(*_stream.start - _stream.begin) : u"none"_qs);
  set(u"pause"_qs, yesNo(!_stream.play));
  // The engine deselects the picture for good when it loses its video output.
  set(u"vid"_qs, u"auto"_qs);
  const bool isLocal = !_stream.localFile.isEmpty();
  set(u"demuxer-lavf-o"_qs, demuxerOptions(isLocal, _stream));
  // A proxy that the system names would not find our door.
  const bool mayGoOn =
      _stream.takeUp && Address::isHttp(_address) && qEnvironmentVariableIsEmpty("http_proxy");
  _doorAddress = mayGoOn && !isLocal && !_isPastDoor ? _door.openFor(_address) : QString();
  _isLetGo = false;
  const QString target = isLocal
                             ? QUrl::fromLocalFile(_stream.localFile).toString(QUrl::FullyEncoded)
                         : _doorAddress.isEmpty() ? _address
                                                  : _doorAddress;
  // fileStarted moves on only from Accepted, so the start of an earlier file can't be taken for
  // this one before the reply is here.
  _link.command({u"loadfile"_qs, target}, [this, wanted = _opening.now()](const auto& reply) {
    if (!wanted()) return;
    if (reply)
      _phase = Phase::Accepted;
    else
      fail(u"The media engine is not available."_qs);
  });
  emit requestSent();
}

/// Some lists name what they hold by its place beside them, and our door is not where they lie.
void EnginePlayer::openPastDoor() {
  _lease.noteRefused();     // a list is no stream
  _phase = Phase::Accepted; // the engine goes on to the first entry
  _isPastDoor = true;
  // A copy, since begin() writes to `_stream` while it reads its argument. With the phase at
  // Accepted, its stop() waits for the engine to let go of the entry it goes on to.
  begin(EngineStream(_stream));
}

/// The engine connects. Why, its log has told just before.
QCoro::Task<QString> EnginePlayer::leadOn(qint64 from) {
  const auto wanted = _opening.now();
  ffmpegLog().drain();
  if (!wanted() || _isLetGo || _phase < Phase::Sent) co_return QString();
  const auto errand = _door.errandFrom(from);
  const Millis lasted = Clock::steady() - _connectedAt;
  if (errand != EngineDoor::Errand::Begin && _stream.beforeAgain) {
    co_await _stream.beforeAgain(from);
    if (!wanted()) co_return QString();
  }
  if (errand == EngineDoor::Errand::TakeUp) {
    // One that was closed before it had brought a byte was cut as well.
    const auto pause =
        co_await _stream.takeUp({.bytes = std::max<qint64>(_door.carried(), 1), .lasted = lasted});
    if (!wanted()) co_return QString();
    // No pause means that the stream is given up. The flag turns away further connections as well,
    // until load() clears it.
    _isLetGo = !pause;
    if (_isLetGo) co_return QString();
    if (*pause > 0ms) co_await delay(*pause);
    if (!wanted()) co_return QString();
  }
  if (errand != EngineDoor::Errand::Begin) {
    const QString link = co_await _stream.url.take();
    if (!wanted()) co_return QString();
    if (Address::isStream(link)) _address = Address::bare(link);
  }
  // What comes in pieces has its list asked for every few seconds.
  if (errand != EngineDoor::Errand::Begin || from > 0) {
    _connectedAt = Clock::steady();
    _broken.reset();
  }
  co_return std::as_const(_address);
}

/// Nobody else knows of the door: all that is said of it concerns the stream's own address.
EngineLogLine EnginePlayer::withoutDoor(EngineLogLine line) const {
  if (!_doorAddress.isEmpty()) line.text.replace(_doorAddress, _address);
  return line;
}

/// Tells of the failure in a later turn, as the engine would.
void EnginePlayer::fail(const QString& error) {
  later([this, error, wanted = _opening.now()] {
    if (!wanted()) return;
    _phase = Phase::Failing;
    leaveLine();
    emit errorReported(error);
    if (wanted()) onDrained();
  });
}

Pending<> EnginePlayer::stop() {
  _opening.end();
  _clipLook.stop();
  // This and the next are judged by the phase, so before it is set to Idle.
  const bool inEngine = _fileActive || _phase == Phase::Sent || _phase == Phase::Accepted;
  const bool isRefused = _phase < Phase::Loaded && _status >= 400; // its end is still to come
  if (isRefused || _pieces.isRefused()) _lease.noteRefused();
  _phase = Phase::Idle;
  later([this, wanted = _opening.now()] {
    if (wanted()) publish();
  });
  if (_stopping) return *_stopping;

  const Pending<> stopped;
  _stopping = stopped;
  if (!inEngine) {
    leaveLine();
    return stopped;
  }
  // Unless the stop fails, the line stays taken until the engine has both accepted it and ended
  // its file. These come in either order: whichever is last, this reply or onFileEnded(), calls
  // leaveLine().
  _lease.noteLeaving();
  _link.command({u"stop"_qs}, [this](const auto& reply) {
    _stopAccepted = true;
    if (!reply || !_fileActive) leaveLine();
  });
  // A load that is halted at its hook would not end by itself.
  _link.continueLoad();
  return stopped;
}

void EnginePlayer::leaveLine() {
  _lease.reset();
  _stopAccepted = false;
  // Emptied first, so that whoever resumes here finds no stop under way and may start another.
  if (const auto stopping = std::exchange(_stopping, std::nullopt)) stopping->resolve();
}

Pending<> EnginePlayer::release() {
  if (_destroyed) return *_destroyed;
  // Asked for now, as the link has no core after its release. That release also fails open
  // requests, and the reply of a stop may already have left the line.
  _destroyed = core()->destroyed();
  _opening.end();
  _phase = Phase::Idle;
  _link.release();
  _fileActive = false;
  leaveLine();
  emit released();
  return *_destroyed;
}

void EnginePlayer::setPaused(bool paused) {
  _stream.play = !paused;
  set(u"pause"_qs, yesNo(paused));
}

// The engine counts from the start of its file: position 90.5 in a stream that begins at 30 is
// sent as 60.500.
void EnginePlayer::seek(double position, bool exact) {
  command({u"seek"_qs, secondsText(position - _stream.begin),
           exact ? u"absolute+exact"_qs : u"absolute"_qs});
}

void EnginePlayer::setVolume(double percent) {
  set(u"volume"_qs, QString::number(qRound(percent)));
}

void EnginePlayer::selectTrack(EngineTrack::Type type, const QString& id) {
  using enum EngineTrack::Type;
  set(type == Video ? u"vid"_qs : type == Audio ? u"aid"_qs : u"sid"_qs, id);
}

void EnginePlayer::set(const QString& name, const QString& value) {
  _link.set(name, value);
  if (name == u"demuxer-cache-dir") _link.set(u"cache-dir"_qs, value); // its name before mpv 0.36
}

QCoro::Task<QString> EnginePlayer::read(const QString& name) {
  const Pending<QString> answer;
  _link.read(name, [answer](const auto& value) { answer.resolve(value.value_or(QString())); });
  return answerOrEmpty(answer);
}

QCoro::Task<EngineReadings> EnginePlayer::readAll(const QStringList& names) {
  std::vector<QCoro::Task<QString>> values;
  for (const auto& name : names) values.push_back(read(name));
  return collect(names, std::move(values));
}

Pending<bool> EnginePlayer::command(const QStringList& arguments) {
  const Pending<bool> succeeded;
  _link.command(arguments, [succeeded](const auto& reply) { succeeded.resolve(bool(reply)); });
  return succeeded;
}

void EnginePlayer::onFileEnded(EngineLink::FileEnd end) {
  _fileActive = false;
  // While stopping, the end belongs to the stream that leaves and must not touch the new one's
  // phase. Before the stop is accepted, its reply still has to come.
  if (_stopping) {
    if (_stopAccepted) leaveLine();
  } else if (_phase == Phase::Loading && !_doorAddress.isEmpty() &&
             (end == EngineLink::FileEnd::Redirected || _door.holdsList())) {
    openPastDoor();
  } else if (end == EngineLink::FileEnd::Redirected && _phase == Phase::Loading) {
    _phase = Phase::Accepted; // the address held a playlist, whose first entry follows
  } else if (_phase == Phase::Loading || isLoaded()) {
    if (end == EngineLink::FileEnd::Unopened) _lease.noteRefused();
    if (!mayTryAgain()) leaveLine(); // else it keeps its place
    _phase = _phase == Phase::Running ? Phase::Ended : Phase::Failing;
  }
}

void EnginePlayer::onFfmpegLogged(const EngineLogLine& line) {
  if (_phase < Phase::Sent || !line.prefix.startsWith(u"ffmpeg")) return;
  static const Pattern httpError(uR"(HTTP error (\d{3}))");
  if (const auto status = httpError.match(line.text)) _status = status.view(1).toInt();
  // Left alone, the engine would go on asking, with a link that may be spent.
  const bool isEmptyAnswer = line.text.contains(u"Stream ends prematurely at 0,");
  if (isEmptyAnswer && _phase < Phase::Loaded && mayTryAgain()) giveUpTry();
  static const Pattern breakOff(uR"(Stream ends prematurely at (\d+),)");
  if (const auto found = breakOff.match(line.text)) noteBroken(found.view(1).toLongLong());
  // Before the signal, whose listeners may destroy this player.
  _door.onLog(line.text);
  const auto wanted = _opening.now();
  emit logged(withoutDoor(line));
  if (wanted() && _pieces.tellsRefusal(line.text, _status)) onPiecesRefused();
}

void EnginePlayer::onPiecesRefused() {
  _broken = {.bytes = 1, .lasted = Clock::steady() - _connectedAt, .status = _status};
  _clipLook.stop(); // what has come is short for another reason
  if (_phase < Phase::Loaded && mayTryAgain())
    giveUpTry();
  else
    emit piecesRefused();
}

void EnginePlayer::noteBroken(qint64 bytes) {
  // The first break counts until load() or leadOn() clears it. Even one at byte 0 is reported as 1
  // byte.
  if (!_broken)
    _broken = {.bytes = std::max<qint64>(bytes, 1), .lasted = Clock::steady() - _connectedAt};
}

StreamReport EnginePlayer::report() const {
  // How much has come isn't known.
  return _broken.value_or(StreamReport{.bytes = 1, .lasted = Clock::steady() - _connectedAt});
}

/// The end of the file follows, and then the next try.
void EnginePlayer::giveUpTry() {
  _isLetGo = true; // until then it would ask again at once
  _lease.noteRefused();
  // Sent without touching `_stopping`, so onFileEnded() takes the end for a failure and
  // onDrained() goes on to the next try.
  _link.command({u"stop"_qs});
  _link.continueLoad();
}

void EnginePlayer::watchForClip() {
  if (_lease.mayBeClip()) _clipLook.every(100ms, [this] { detach(lookForClip()); });
}

QCoro::Task<> EnginePlayer::lookForClip() {
  const auto wanted = _opening.now();
  const auto cache = json::parse(co_await read(u"demuxer-cache-state"_qs)).value_or(Json());
  // An earlier look may have ended the matter during the read; a second one must not.
  if (!wanted() || !_clipLook.isActive()) co_return;
  if (Clock::steady() - _sentAt > StreamJudge::longestClip) co_return _clipLook.stop();
  // Only when everything has arrived is the duration sure to be that of the whole file.
  if (json::boolean(json::at(cache, "eof")) && isBrief()) endClip();
}

bool EnginePlayer::isBrief() const {
  const auto length = _link.observed().duration;
  return length && StreamJudge::isClip(*length, _stream.knownSeconds);
}

void EnginePlayer::endClip() {
  _clipLook.stop();
  // Set back so that the coming end counts as a failed load and not as the end of a stream that
  // ran.
  _phase = Phase::Loading;
  _lease.noteClip();
  giveUpTry();
  emit refusedByClip();
}

void EnginePlayer::onLogged(const EngineLogLine& told) {
  const EngineLogLine line = withoutDoor(told);
  const auto wanted = _opening.now();
  emit logged(line);
  if (!wanted() || _phase < Phase::Loading || mayTryAgain()) return;
  if (line.isError() && !line.prefix.startsWith(u"ffmpeg") &&
      !MpvLog::isProbeNoise(line.prefix, line.text))
    emit errorReported(line.text);
}

void EnginePlayer::onDrained() {
  followOutput();
  _soundReturn.follow();
  if (_phase == Phase::Running) _deinterlacing.follow();
  const bool hasEnded = _phase == Phase::Running && _link.observed().endReached;
  // A clip may play to its end between two looks.
  if (hasEnded && _clipLook.isActive() && isBrief()) return endClip();
  if (_phase != Phase::Failing) return publish();

  if (mayTryAgain()) {
    _phase = Phase::Waiting;
    // Not begin(), which would clear the status by which the next try chooses its way.
    return detach(openWhenFree());
  }
  _phase = Phase::Idle;
  const auto wanted = _opening.now();
  publish();
  if (wanted()) emit loadFailed();
}

/// A stream that reached its decoders before a video output exists would fail like a dead address.
/// So it is held there, and connecting goes on while the output is made.
void EnginePlayer::followOutput() {
  const bool hasOutput = !VideoPath::drawsPictures() || (core() && core()->hasOutput());
  if (hasOutput || _phase != Phase::Loading) _link.continueLoad();

  const int outputs = core() ? core()->outputsMade() : 0;
  // The count is stored in any phase, but only a running stream has its picture selected again; a
  // new one is loaded with vid at auto.
  if (std::exchange(_outputsSeen, outputs) == outputs || _phase != Phase::Running) return;
  const auto pictures = tracks().of(EngineTrack::Type::Video);
  if (!pictures.isEmpty()) selectTrack(EngineTrack::Type::Video, pictures.first().id);
}

void EnginePlayer::publish() {
  const auto& seen = _link.observed();
  const bool opening = _phase >= Phase::Waiting && _phase <= Phase::Loaded;
  const bool running = _phase == Phase::Running;
  const bool completed = _phase == Phase::Ended || (running && seen.endReached);
  const bool playing = opening ? _stream.play : running && !seen.paused;
  // While opening, a stream that is to play counts as playing and buffering before a byte has
  // come. One that has ended no longer buffers, though the core is idle.
  const bool buffering = playing && !completed && (opening || seen.coreIdle);

  // Whoever hears a signal may open something else, stop, or destroy this player.
  const auto wanted = _opening.now();
  const auto tell = [&](auto& told, const auto& value, auto signal) {
    if (!wanted() || told == value) return;
    told = value;
    emit(this->*signal)(value);
  };
  if (isLoaded()) {
    // A copy, as a listener may let the link read further events.
    const auto tracks = seen.tracks;
    // Pictures can't be told as text, so the engine draws them itself; text subtitles go out by
    // signal and stay hidden in the engine.
    const bool drawsSubtitles = std::ranges::any_of(
        tracks.all, [](const auto& track) { return track.selected && track.isPictureSubtitle(); });
    if (std::exchange(_drawsSubtitles, drawsSubtitles) != drawsSubtitles)
      set(u"sub-visibility"_qs, yesNo(drawsSubtitles));
    if (!tracks.all.isEmpty()) tell(_told.tracks, tracks, &EnginePlayer::tracksChanged);
    // A file of 600 s in a stream that begins at 3000 is told as 3600. Without `tellsLength` the
    // number would grow with what arrives.
    if (wanted() && seen.duration && seen.tellsLength)
      tell(_told.duration, _stream.begin + *seen.duration, &EnginePlayer::durationChanged);
  }
  // `seen` lies in the link and is gone with the player, so it isn't read before this check.
  if (!wanted()) return;
  const auto position = running ? seen.position : std::nullopt;
  const auto subtitleText = running && !_drawsSubtitles ? seen.subtitleText : QString();
  // An empty list means that the tracks aren't known yet, not that there is no picture.
  const bool soundOnly =
      running && !seen.tracks.all.isEmpty() && seen.tracks.of(EngineTrack::Type::Video).isEmpty();
  tell(_told.hasPicture, running && seen.width > 0, &EnginePlayer::hasPictureChanged);
  tell(_told.soundOnly, soundOnly, &EnginePlayer::soundOnlyChanged);
  tell(_told.playing, playing, &EnginePlayer::playingChanged);
  tell(_told.buffering, buffering, &EnginePlayer::bufferingChanged);
  if (position) tell(_told.position, _stream.begin + *position, &EnginePlayer::positionChanged);
  tell(_told.subtitleText, subtitleText, &EnginePlayer::subtitleTextChanged);
  tell(_told.completed, completed, &EnginePlayer::completedChanged);
}
