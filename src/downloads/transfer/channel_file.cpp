#include "downloads/transfer/channel_file.h"

#include "playback/recovery/stream_judge.h"

#include <algorithm>

namespace {

constexpr Millis longestHiccup = 3s;
/// What has lasted longer is kept, however it began.
constexpr Millis longestLoop = 2min;
/// A server may begin so far before what is on air.
constexpr Millis clockDrift = 30s;
/// By then a channel has shown its clock, and two of its connections differ.
constexpr qsizetype telling = 16 * 1024;
/// Whatever a stream carries, it may begin with the same tables.
constexpr qsizetype longestTables = 2 * 1024;
constexpr qint64 packet = 188;
/// 33 bits of a clock that ticks 90 times in a millisecond.
constexpr qint64 clockRound = (1LL << 33) / 90;

/// The clock of a transport stream; none in any other.
std::optional<Millis> clockOf(const QByteArray& bytes) {
  for (qsizetype at = 0; at + packet <= bytes.size(); at += packet) {
    const auto* header = reinterpret_cast<const quint8*>(bytes.constData() + at);
    if (header[0] != 0x47) break;
    const bool hasClock = (header[3] & 0x20) && header[4] >= 7 && (header[5] & 0x10);
    if (!hasClock) continue;
    const qint64 ticks = qint64(header[6]) << 25 | header[7] << 17 | header[8] << 9 |
                         header[9] << 1 | header[10] >> 7;
    return Millis(ticks / 90);
  }
  return std::nullopt;
}

bool beginAlike(const QByteArray& one, const QByteArray& other) {
  const qsizetype size = std::min(one.size(), other.size());
  return size > longestTables && one.first(size) == other.first(size);
}

} // namespace

ChannelFile::ChannelFile(QString path) : _path(std::move(path)), _coveredUntil(Clock::steady()) {}

std::optional<FetchEnd> ChannelFile::begin(const HttpHead&) {
  _beginning.emplace();
  _beganAt = Clock::steady();
  if (_file.open(_path, std::numeric_limits<qint64>::max())) return std::nullopt;
  return FetchEnd{FetchEnd::Unwritable};
}

std::optional<FetchEnd> ChannelFile::take(const QByteArray& piece) {
  _lastByteAt = Clock::steady();
  if (_beginning) {
    *_beginning += piece;
    return _beginning->size() < telling ? std::nullopt : recognise();
  }
  const qint64 before = _file.size();
  if (auto trouble = write(piece)) return trouble;
  const bool isOld = _lastByteAt - _beganAt >= StreamJudge::longestClip && _file.size() > before;
  if (isOld && !_doubts.empty()) settle(Stretch(_doubts.back()));
  return std::nullopt;
}

std::optional<FetchEnd> ChannelFile::recognise() {
  const QByteArray beginning = *std::exchange(_beginning, std::nullopt);
  const auto isAlike = [&](const QByteArray& known) { return beginAlike(known, beginning); };
  if (std::ranges::any_of(_clips, isAlike)) return FetchEnd{FetchEnd::Refused};
  const bool wasShort = _proof && _proof->endedAt - _proof->beganAt < longestLoop;
  const bool isLater = _proof && _beganAt - _proof->beganAt >= StreamJudge::longestClip;
  if (wasShort && isLater && isAlike(_proof->beginning)) return refuteProof();
  const auto known = std::ranges::find_if(_doubts, isAlike, &Stretch::beginning);
  if (known != _doubts.end()) {
    // Asked again within seconds, a channel's server may still begin at the same picture.
    const bool mayBeChannel =
        std::next(known) == _doubts.end() && _beganAt - known->beganAt < StreamJudge::longestClip;
    if (!mayBeChannel) return refuse(size_t(known - _doubts.begin()));
    known->isRepeated = true;
    if (!_file.open(_path, known->from)) return FetchEnd{FetchEnd::Unwritable};
    return write(beginning);
  }

  // Half a packet before the seam would cost the player the next ones too.
  if (!_file.cut(_file.size() - _file.size() % packet)) return FetchEnd{FetchEnd::Unwritable};
  const Stretch present{.from = _file.size(),
                        .beganAt = _beganAt,
                        .endedAt = _lastByteAt,
                        .beginning = beginning,
                        .clock = clockOf(beginning)};
  const auto goesWith = [&](const Stretch& other) { return isSameChannel(other, present); };
  const bool isChannel = (_proof && goesWith(*_proof)) || std::ranges::any_of(_doubts, goesWith);
  _doubts.push_back(present);
  if (isChannel) settle(present);
  return write(beginning);
}

std::optional<FetchEnd> ChannelFile::write(QByteArrayView bytes) {
  const qint64 before = _file.at();
  auto taken = _file.take(bytes);
  if (taken == GrowingFile::Differs) { // it began alike, and yet it is new
    bytes = bytes.sliced(_file.at() - before);
    if (!_file.open(_path, _file.size())) return FetchEnd{FetchEnd::Unwritable};
    taken = _file.take(bytes);
  }
  if (taken == GrowingFile::All) return std::nullopt;
  return FetchEnd{taken == GrowingFile::DiskFull ? FetchEnd::DiskFull : FetchEnd::Unwritable};
}

bool ChannelFile::isSameChannel(const Stretch& one, const Stretch& other) {
  if (!one.clock || !other.clock) return !one.clock && !other.clock;
  const qint64 drift = ((*other.clock - *one.clock) - (other.beganAt - one.beganAt)).count();
  const qint64 within = (drift % clockRound + clockRound) % clockRound;
  return std::min(within, clockRound - within) <= clockDrift.count();
}

void ChannelFile::settle(const Stretch& channel) {
  for (size_t place = 0; place < _doubts.size();) {
    if (isSameChannel(_doubts[place], channel))
      keep(_doubts[place++]);
    else
      std::ignore = refuse(place);
  }
  if (!_doubts.empty()) _proof = _doubts.back();
  _doubts.clear();
}

/// A clip, which has lasted long enough to pass for the channel.
FetchEnd ChannelFile::refuteProof() {
  _clips << _proof->beginning;
  _coveredUntil = _proof->beganAt;
  _doubts.insert(_doubts.begin(), *std::exchange(_proof, std::nullopt));
  cutOut(0);
  return {FetchEnd::Refused};
}

void ChannelFile::keep(const Stretch& stretch) {
  const Millis gap = stretch.beganAt - _coveredUntil;
  if (gap > longestHiccup) _missing += gap;
  _coveredUntil = stretch.endedAt;
}

FetchEnd ChannelFile::refuse(size_t stretch) {
  _clips << _doubts[stretch].beginning;
  cutOut(stretch);
  return {FetchEnd::Refused};
}

void ChannelFile::cutOut(size_t stretch) {
  const qint64 from = _doubts[stretch].from;
  const bool isLast = stretch + 1 == _doubts.size();
  const qint64 to = isLast ? _file.size() : _doubts[stretch + 1].from;
  std::ignore = _file.cutOut(from, to);
  _doubts.erase(_doubts.begin() + qsizetype(stretch));
  for (size_t later = stretch; later < _doubts.size(); ++later) _doubts[later].from -= to - from;
}

qint64 ChannelFile::repeated() const {
  if (_doubts.empty() || !_doubts.back().isRepeated) return 0;
  return _file.size() - _doubts.back().from;
}

FetchFile::Progress ChannelFile::progress() const {
  return {.received = _file.size() - repeated(),
          .missing = _missing,
          .added = _file.added(),
          .isServed = !_beginning && repeated() == 0};
}

QCoro::Task<FetchEnd> ChannelFile::end(Closed how) {
  if (_beginning)
    if (const auto refused = recognise()) co_return *refused;
  const Millis now = how == Closed::ByUs ? Clock::steady() : _lastByteAt;
  if (_doubts.empty()) {
    _coveredUntil = now;
    if (_proof) _proof->endedAt = now;
    co_return {FetchEnd::Truncated};
  }
  Stretch& present = _doubts.back();
  present.endedAt = now;
  // As long as the last time, too.
  const bool isSame = how == Closed::Properly && present.isRepeated && _file.at() == _file.size() &&
                      _beganAt > present.beganAt;
  co_return isSame ? refuse(_doubts.size() - 1) : FetchEnd{FetchEnd::Truncated};
}

void ChannelFile::finish() {
  if (_proof) {
    settle(Stretch(*_proof));
  } else {
    for (size_t place = 0; place < _doubts.size();)
      if (_doubts[place].isRepeated)
        std::ignore = refuse(place);
      else
        keep(_doubts[place++]);
    _doubts.clear();
  }
  const Millis gap = Clock::steady() - _coveredUntil;
  if (gap > longestHiccup) _missing += gap;
  _file.close();
}
