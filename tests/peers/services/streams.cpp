/*
 * Turns an address into a Wanted, checks its login and builds a reply from clips on disk. play()
 * goes from the notice of a lapse through file() or channel() to the line that the stream needs.
 * Time ties the forms together: a second since 1970 is looked up in the channel's LiveLoop,
 * whether it is wanted live, as an HLS segment or from the archive. The bodies then send their
 * bytes piece by piece, at once or by a clock.
 */
#include "peers/services/streams.h"

#include "peers/folders.h"
#include "peers/peers.h"

#include <QFile>
#include <QRegularExpression>
#include <QTcpSocket>

namespace {

bool isHd(int channel) { return std::ranges::count(Streams::hdChannels, channel) > 0; }

using Kind = Streams::Wanted::Kind;

constexpr auto transportType = "video/mp2t";
constexpr int liveLoops = 4;
constexpr int segmentSeconds = 2;
constexpr int slidingSegments = 6;

/// A stretch of a loop's bytes, as fast as it is read or as it was broadcast.
class Recording final : public ServedBody {
public:
  Recording(const LiveLoop& loop, qint64 offset, qint64 length, bool isPaced = false)
      : _loop(loop), _at(offset), _end(offset + length), _isPaced(isPaced) {}

  QCoro::Task<QByteArray> next(HttpCall& call) override {
    constexpr Millis headStart = 2s;
    if (!_running.isValid()) _running.start();
    // A piece is at most one second of the loop. When paced, the first three are due at once and
    // the fourth one second after the first call; otherwise the pieces are counted but nothing
    // waits.
    const Millis early = _sent++ * 1000ms - headStart - Millis(_running.elapsed());
    if (_isPaced && early > 0ms) co_await call.wait(early);
    const qint64 second = _loop.secondAt(_at);
    const auto piece = _loop.second(second).mid(_at - _loop.offsetOf(second), _end - _at);
    _at += piece.size();
    co_return piece;
  }

private:
  const LiveLoop& _loop;
  qint64 _at;
  qint64 _end;
  const bool _isPaced;
  QElapsedTimer _running;
  int _sent = 0;
};

/// The clip that refuses, in the time of the clock that tests move.
class Paced final : public ServedBody {
public:
  explicit Paced(QByteArray clip) : _clip(std::move(clip)) {}

  QCoro::Task<QByteArray> next(HttpCall& call) override {
    // The clip is cut in tenths of a second, each ending where the next begins, so rounding loses
    // no byte. The wait polls every 10 ms because tests can move Clock::steady() meanwhile. After
    // the last slice _slice stays at slices, and the piece is empty.
    constexpr int slices = 10 * Peers::refusalSeconds;
    while (call.isOpen() && Clock::steady() - _began < _slice * 100ms) co_await call.wait(10ms);
    const qint64 from = _clip.size() * _slice / slices;
    _slice = std::min(_slice + 1, slices);
    co_return _clip.mid(from, _clip.size() * _slice / slices - from);
  }

private:
  const QByteArray _clip;
  const Millis _began = Clock::steady();
  int _slice = 0;
};

/// An element of its container that says nothing, so that no two titles are the same file.
QByteArray markOf(int title, bool matroska) {
  // The length 8 is needed because the text begins with zero bytes, and the literal is split
  // because the f of "free" would otherwise be read as part of \x18. Both heads state a fixed
  // size, so Peers::titleMark can't change alone.
  const QByteArray head = matroska ? "\xEC\x96"
                                   : QByteArray("\0\0\0\x18"
                                                "free",
                                                8);
  return head + QByteArray::number(title).rightJustified(Peers::titleMark - head.size(), '0');
}

/// When a panel's replay begins. A playlist names the time of its household.
qint64 beginOf(const QString& text, Account account) {
  // The text names no zone, so it is read as local time. For the other accounts setTimeZone keeps
  // the digits and moves the instant: 13-00 in a zone an hour ahead of UTC is 12:00 UTC.
  auto time = QDateTime::fromString(text, u"yyyy-MM-dd:HH-mm");
  if (account != Account::Playlist) time.setTimeZone(Streams::panelZone());
  return time.toSecsSinceEpoch();
}

ServedReply recording(const ServedRequest& request, const LiveLoop& loop, qint64 from,
                      qint64 seconds) {
  const qint64 start = loop.offsetOf(from);
  const auto open = [&](qint64 offset, qint64 length) {
    return std::make_shared<Recording>(loop, start + offset, length);
  };
  return ServedReply::ranged(request, transportType, loop.offsetOf(from + seconds) - start, open);
}

/// The segments lie beside the list, under a name that tells the channel and what they belong to.
ServedReply segmentList(const Streams::Wanted& wanted, qint64 first, qint64 count, bool hasEnd) {
  const bool live = wanted.kind == Kind::Live;
  auto list = u"#EXTM3U\n#EXT-X-VERSION:3\n#EXT-X-TARGETDURATION:%1\n#EXT-X-MEDIA-SEQUENCE:%2\n"_qs
                  .arg(segmentSeconds)
                  .arg(first);
  // A segment's number is its time divided by segmentSeconds, so it keeps its name while the live
  // list slides: second 1000 of channel 12 is in 12-now-500.mpegts.
  for (qint64 segment = first; segment < first + count; ++segment) {
    list += u"#EXTINF:%1.0,\n%2-%3-%4.mpegts"_qs.arg(segmentSeconds)
                .arg(wanted.id)
                .arg(live ? "now" : "past")
                .arg(segment);
    // The session goes into the address of each segment, since a relative address doesn't inherit
    // the list's own query.
    list += wanted.session.isEmpty() ? u"\n"_qs : u"?session=%1\n"_qs.arg(wanted.session);
  }
  if (hasEnd) list += "#EXT-X-ENDLIST\n";
  return ServedReply::of("application/vnd.apple.mpegurl", list.toUtf8());
}

/// What the part of an address after the login asks for.
std::optional<Streams::Wanted> wantedBy(const QString& word, const QString& rest,
                                        const ServedRequest& request, Account account) {
  QRegularExpressionMatch found;
  const auto is = [&](const char* pattern) {
    found = QRegularExpression(QRegularExpression::anchoredPattern(pattern)).match(rest);
    return found.hasMatch();
  };
  const auto number = [&found](int group) { return found.captured(group).toInt(); };
  const auto time = [&found](int group) { return found.captured(group).toLongLong(); };

  // Segments are tried before the word, as the lists name them alike under each of them. The
  // optional number in front is the channel's folder in an index.m3u8 address, to which the
  // segment names are relative.
  if (is(R"((?:\d+/)?(\d+)-(now|past)-(\d+)\.mpegts)")) {
    const auto kind = found.captured(2) == "now" ? Kind::Live : Kind::Archive;
    return {{.kind = kind, .id = number(1), .extension = "mpegts", .segment = number(3)}};
  }
  if (word == "timeshift") {
    if (!is(R"((\d{1,4})/(\d{4}-\d\d-\d\d:\d\d-\d\d)/(\d+)\.ts)")) return std::nullopt;
    return {{Kind::Archive, number(3), "ts", std::max(number(1), 1) * 60,
             beginOf(found.captured(2), account)}};
  }
  if (word == "flussonic") {
    if (is(R"((\d+)/index\.m3u8)")) return {{Kind::Live, number(1), "m3u8"}};
    if (is(R"((\d+)/mpegts)")) return {{Kind::Live, number(1), "ts"}};
    if (is(R"((\d+)/timeshift_abs-(\d+)\.ts)"))
      return {{.kind = Kind::Archive, .id = number(1), .extension = "ts", .start = time(2)}};
    if (!is(R"((\d+)/index-(\d+)-(\d{1,5})\.m3u8)")) return std::nullopt;
    return {{Kind::Archive, number(1), "m3u8", number(3), time(2)}};
  }
  if (!is(R"((\d+)\.(\w+))")) return std::nullopt;
  Streams::Wanted wanted{Kind::Live, number(1), found.captured(2)};
  if (word == "movie") wanted.kind = Kind::Film;
  if (word == "series") wanted.kind = Kind::Episode;
  const bool asksForThePast = word == "archive" || !request.query("utc").isEmpty();
  if (asksForThePast) {
    wanted.start = request.query("utc").toLongLong();
    // A missing or unreadable utc becomes 0 and is refused here, while a missing duration leaves
    // the hour that Wanted begins with.
    if (wanted.start <= 0) return std::nullopt;
    wanted.kind = Kind::Archive;
    if (const int seconds = request.query("duration").toInt(); seconds > 0)
      wanted.seconds = seconds;
  }
  return wanted;
}

} // namespace

/// A loop in real time, a tenth of a second at a time.
class Streams::Broadcast final : public ServedBody {
public:
  Broadcast(const LiveLoop& loop, const Programme& programme, qint64 onAir, int headStart)
      : _loop(loop), _programme(programme), _first(std::max<qint64>(onAir - headStart, 0)),
        _headStart(headStart) {}

  void end(LiveEnd how) { _end = how; }
  void keepIn(std::shared_ptr<QByteArray> sent) { _sent = std::move(sent); }

  QCoro::Task<QByteArray> next(HttpCall& call) override {
    if (!_running.isValid()) _running.start();
    // With a head start of 2 seconds, slices 0 to 20 are due at once and slice 21 a tenth of a
    // second after the first call. Since _first lies back by the same head start, the sending then
    // keeps to the second on air.
    const Millis early = _slice * 100ms - _headStart - Millis(_running.elapsed());
    if (early > 0ms) co_await call.wait(early);
    // Looked at after the wait, so that an end set meanwhile stops this slice. Broken cuts the
    // connection as well; another end just finishes the body.
    if (_end == LiveEnd::Broken) call.cut();
    if (_end) co_return {};

    const qint64 tenth = _slice % 10;
    // Fetched at tenth 0 alone, so a changed programme starts on a whole second. _programme refers
    // to the setting in Streams, which is why running broadcasts see the change.
    if (tenth == 0) _second = _studio.send(_loop, _first + _slice / 10, _programme);
    ++_slice;
    // A second of 1003 bytes gives 100 first and 101 last: both bounds are rounded the same way,
    // so the ten pieces join up.
    const qint64 from = _second.size() * tenth / 10;
    const QByteArray piece = _second.sliced(from, _second.size() * (tenth + 1) / 10 - from);
    if (_sent) *_sent += piece;
    co_return piece;
  }

private:
  const LiveLoop& _loop;
  const Programme& _programme;
  Studio _studio;
  qint64 _first;
  std::chrono::seconds _headStart;
  QElapsedTimer _running;
  QByteArray _second;
  qint64 _slice = 0;
  std::optional<LiveEnd> _end;
  std::shared_ptr<QByteArray> _sent;
};

Streams::Streams(const DemoHousehold& household, Lines& lines, const PanelIds& ids,
                 int liveHeadStart, bool showsClock)
    : _household(household), _lines(lines), _ids(ids), _liveHeadStart(liveHeadStart),
      _showsClock(showsClock) {
  _running.start();
}

QString Streams::pathOf(const QString& kind, Account account, int id, const QString& extension) {
  return u"/%1/%2/%3.%4"_qs.arg(kind, Login::of(account).inPath(), QString::number(id), extension);
}

std::optional<ServedReply> Streams::answer(const ServedRequest& request, HttpCall& call) {
  static const QStringList words{"live", "movie", "series", "timeshift", "archive", "flussonic"};
  auto path = request.path();
  // With bare channels /USER/PASSWORD/12 becomes /live/USER/PASSWORD/12.ts and then goes the usual
  // way. The /live/ form has to be refused before the rewriting makes one.
  if (_hasBareChannels) {
    static const QRegularExpression bare("^/[^/]+/[^/]+/\\d+$");
    if (path.startsWith("/live/")) return ServedReply::empty(404);
    if (bare.match(path).hasMatch()) path = "/live" + path + ".ts";
  }
  const auto word = path.section(u'/', 1, 1);
  if (!words.contains(word)) return std::nullopt;

  const auto account = Login{path.section(u'/', 2, 2), path.section(u'/', 3, 3)}.account();
  if (!account || account == Account::Expired) return ServedReply::empty(401);
  auto wanted = wantedBy(word, path.section(u'/', 4), request, *account);
  if (!wanted || account == Account::Empty) return ServedReply::empty(404);
  if (account == Account::OneConnection && wanted->extension == "m3u8")
    return ServedReply::empty(404);
  // A segment is named by our own list.
  if (wanted->extension != "mpegts") wanted->id = idsFor(*account).inHousehold(wanted->id);
  wanted->session = request.query("session");
  return play(*wanted, *account, request, call);
}

ServedReply Streams::play(const Wanted& wanted, Account account, const ServedRequest& request,
                          HttpCall& call) {
  const bool isFile = wanted.kind == Kind::Film || wanted.kind == Kind::Episode;
  if (const auto& lapse = _lines.lapse(account)) return noticeOf(*lapse, wanted, request);
  auto reply = isFile ? file(wanted, request) : channel(wanted, request);
  // Errors go out here, before a line is taken, so a failed request doesn't use up a connection.
  if (!reply.body) return reply;
  const auto range = request.header("Range");
  // A film or episode read from a later byte goes on with its stream; a range from byte 0 counts
  // as a new begin.
  const bool isSeek = isFile && !range.isEmpty() && !range.startsWith("bytes=0-");
  const bool isList = wanted.extension == "m3u8";
  const bool isSegmented = isList || wanted.extension == "mpegts";
  // A list and its segments give the same text, as they share kind, id and session: live channel
  // 12 in session 3 is "0 12 3".
  const auto stream = u"%1 %2 %3"_qs.arg(int(wanted.kind)).arg(wanted.id).arg(wanted.session);
  if (isList && wanted.session.isEmpty() && _lines.latestWins(account))
    return beginSession(stream, account, request, call);
  const auto errand = !wanted.session.isEmpty() ? Lines::Errand::GoOnInSession
                      : isSeek || isSegmented   ? Lines::Errand::GoOn
                                                : Lines::Errand::Begin;
  return _lines.take(account, stream, call, errand) ? reply : refuse(_lines.refusal(account), call);
}

ServedReply Streams::beginSession(const QString& stream, Account account,
                                  const ServedRequest& request, HttpCall& call) {
  const QString session = QString::number(++_sessions);
  // The stream passed in ends with a space, as its session is empty. Adding the number gives the
  // text that play() builds once the client follows the redirect: "0 12 " and "3" make "0 12 3".
  if (!_lines.take(account, stream + session, call, Lines::Errand::Begin))
    return refuse(_lines.refusal(account), call);
  auto reply = ServedReply::empty(302);
  reply.setHeader("Location", request.target + (request.target.contains('?') ? '&' : '?') +
                                  "session=" + session.toLatin1());
  return reply;
}

ServedReply Streams::refuse(Refusal how, HttpCall& call) {
  switch (how) {
  case Refusal::Forbidden: return ServedReply::empty(403);
  case Refusal::NotFound: return ServedReply::empty(404);
  case Refusal::Nothing:
    if (QTcpSocket* const socket = call.takeSocket()) {
      QObject::connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
      socket->write("HTTP/1.1 200 OK\r\nContent-Type: video/mp2t\r\nConnection: close\r\n\r\n");
      socket->disconnectFromHost();
    }
    return {};
  case Refusal::Words: return ServedReply::of("text/plain", "Max connections reached\n");
  case Refusal::SlowClip:
    return ServedReply::stream(transportType, std::make_shared<Paced>(clip("refusal.ts")));
  case Refusal::LongClip: return ServedReply::of(transportType, clip("fields.ts"));
  case Refusal::Clip:
  case Refusal::WholeClip: break;
  }
  auto reply = ServedReply::of(transportType, clip("refusal.ts"));
  if (how == Refusal::Clip) reply.length.reset();
  return reply;
}

ServedReply Streams::noticeOf(const Lapse& lapse, const Wanted& wanted,
                              const ServedRequest& request) {
  if (lapse.clipSeconds == 0) return ServedReply::empty(403);
  // The loop only serves to find the byte where a second begins, so that the clip is cut between
  // seconds. clipSeconds has to lie within the clip, as first() must not be asked for more bytes
  // than there are.
  const auto& notice = _loops.try_emplace("ended.ts", clip("ended.ts")).first->second;
  auto reply = ServedReply::ranged(request, transportType,
                                   clip("ended.ts").first(notice.offsetOf(lapse.clipSeconds)));
  if (wanted.kind == Kind::Live) reply.length.reset();
  return reply;
}

QByteArrayList Streams::keptBroadcasts() const {
  QByteArrayList all;
  for (const auto& one : _kept) all << *one;
  return all;
}

void Streams::cutLive(LiveEnd how) {
  // The list is emptied at once, and broadcasts already gone are skipped. end() only sets a flag,
  // which a broadcast sees in its next().
  for (const auto& known : std::exchange(_broadcasts, {})) {
    if (const auto broadcast = known.lock()) broadcast->end(how);
  }
}

ServedReply Streams::file(const Wanted& wanted, const ServedRequest& request) {
  // Some list their episodes among the films.
  const bool isFilm = wanted.kind == Kind::Film && _household.film(wanted.id);
  const bool listed = isFilm || _household.hasEpisode(wanted.id);
  const bool matroska = wanted.extension == "mkv";
  if (!listed || (!matroska && wanted.extension != "mp4")) return ServedReply::empty(404);
  return ServedReply::ranged(request, matroska ? "video/x-matroska" : "video/mp4",
                             clip((isFilm ? "film." : "episode.") + wanted.extension) +
                                 markOf(wanted.id, matroska));
}

ServedReply Streams::channel(const Wanted& wanted, const ServedRequest& request) {
  const bool live = wanted.kind == Kind::Live;
  const auto* listed = _household.channel(wanted.id);
  // Unlisted ids from 1 to 7 are the special channels, and these have an archive too. A listed
  // channel needs archiveDays for anything but live.
  const bool exists = listed ? live || listed->archiveDays > 0
                             : (wanted.id >= fullHdChannel && wanted.id <= interlacedChannel);
  if (!exists) return ServedReply::empty(404);
  const auto& loop = loopOf(wanted.id);
  if (loop.isEmpty()) return ServedReply::empty(500);

  if (wanted.extension == "mpegts") {
    return recording(request, loop, wanted.segment * segmentSeconds, segmentSeconds);
  }
  // The archive holds what has been sent by now.
  const qint64 held = std::min(wanted.seconds, Clock::nowMs() / 1000 - wanted.start);
  if (!live && held <= 0) return ServedReply::empty(404);
  if (wanted.extension == "m3u8") {
    // The list stops before the segment now being broadcast: at second 1001 it names 494 to 499,
    // as 500 is still under way.
    if (live)
      return segmentList(wanted, onAir() / segmentSeconds - slidingSegments, slidingSegments,
                         false);
    // While the programme runs and listsGrow is set, the list has no end mark, so players load it
    // again for the rest.
    return segmentList(wanted, wanted.start / segmentSeconds, held / segmentSeconds,
                       held == wanted.seconds || !_archive.listsGrow);
  }
  if (wanted.extension != "ts") return ServedReply::empty(404);
  if (!live) { // made as it is sent: without a length, and without ranges
    const qint64 start = loop.offsetOf(wanted.start);
    const qint64 length = loop.offsetOf(wanted.start + held) - start;
    return ServedReply::stream(transportType,
                               std::make_shared<Recording>(loop, start, length, _archive.isPaced));
  }

  // By the clock that tests move, since two connections never begin with the same picture.
  const qint64 now = _startedAt + (Clock::steady() - _since) / 1s;
  auto broadcast = std::make_shared<Broadcast>(loop, _programme, now, _liveHeadStart);
  std::erase_if(_broadcasts, [](const auto& known) { return known.expired(); });
  _broadcasts.push_back(broadcast);
  if (_keepsBroadcasts) broadcast->keepIn(_kept.emplace_back(new QByteArray));
  return ServedReply::stream(transportType, std::move(broadcast));
}

QByteArray Streams::clip(const QString& name) {
  if (!_clips.contains(name)) {
    QFile file(QString::fromUtf8(clipsFolder) + "/" + name);
    if (!file.open(QIODevice::ReadOnly)) qWarning("The clip %s is not built.", qPrintable(name));
    // A clip that can't be opened is remembered as empty, so the warning comes once, and channel()
    // answers 500 for its loop.
    _clips[name] = file.isOpen() ? file.readAll() : QByteArray();
  }
  return _clips[name];
}

const LiveLoop& Streams::loopOf(int channel) {
  // The order matters: the clock overrules the channel, and the special ids have to be tested
  // before the modulo. Channel 14 gets live-2.ts. A std::map doesn't move its entries when it
  // grows, so running bodies can keep their references.
  const auto name = _showsClock                    ? u"clock.ts"_qs
                    : channel == fullHdChannel     ? u"full-hd.ts"_qs
                    : isHd(channel)                ? u"hd.ts"_qs
                    : channel == radioChannel      ? u"radio.ts"_qs
                    : channel == interlacedChannel ? u"fields.ts"_qs
                                                   : u"live-%1.ts"_qs.arg(channel % liveLoops);
  return _loops.try_emplace(name, clip(name)).first->second;
}

// Goes by the timer's real time, so moving the tests' clock doesn't shift the live lists.
qint64 Streams::onAir() const { return _startedAt + _running.elapsed() / 1000; }
