#include "downloads/transfer/channel_file.h"

namespace {

constexpr Millis longestHiccup = 3s;
constexpr qint64 packet = 188;

/// By the date: the steady clock stands still while the computer sleeps.
Millis dateNow() { return Millis(Clock::nowMs()); }

} // namespace

ChannelFile::ChannelFile(QString path) : _path(std::move(path)), _coveredUntil(dateNow()) {}

std::optional<FetchEnd> ChannelFile::begin(const HttpHead&) {
  _beganAt = _lastByteAt = dateNow();
  _digest.reset();
  if (!_file.open(_path, std::numeric_limits<qint64>::max())) return FetchEnd{FetchEnd::Unwritable};
  // Half a packet before the seam would cost the player the next ones too.
  _from = _file.size() - _file.size() % packet;
  _isClip = true;
  if (_file.cut(_from)) return std::nullopt;
  return FetchEnd{FetchEnd::Unwritable};
}

std::optional<FetchEnd> ChannelFile::take(const QByteArray& piece) {
  const Millis now = dateNow();
  // The computer has slept, and this is what had still reached it.
  if (const Millis gap = now - _lastByteAt; gap > longestSilence) _missing += gap;
  _lastByteAt = now;
  _digest.addData(piece);
  if (followsClip()) _isClip = _isClip && repeatsClip(piece);
  const auto taken = _file.take(piece);
  if (taken == GrowingFile::All) return std::nullopt;
  return FetchEnd{taken == GrowingFile::DiskFull ? FetchEnd::DiskFull : FetchEnd::Unwritable};
}

QCoro::Task<FetchEnd> ChannelFile::end(Closed) {
  const QByteArray digest = _digest.result();
  if (_earlier.contains(digest)) {
    _largestClip = std::max(_largestClip, _file.size() - _from);
    co_return {_file.cut(_from) ? FetchEnd::Refused : FetchEnd::Unwritable};
  }
  _earlier << digest;
  _missing = missingUntil(_beganAt);
  _coveredUntil = _lastByteAt;
  co_return {FetchEnd::Truncated};
}

Millis ChannelFile::missingUntil(Millis now) const {
  const Millis gap = now - _coveredUntil;
  return gap > longestHiccup ? _missing + gap : _missing;
}

/// Until the present connection nothing has come but the clip that refuses.
bool ChannelFile::followsClip() const {
  return _largestClip > 0 && _from <= std::min(_largestClip, largestClip);
}

bool ChannelFile::repeatsClip(const QByteArray& piece) const {
  const qint64 at = _file.size() - _from;
  if (at + piece.size() > _largestClip) return false;
  // Of its last packet a part may have been cut off.
  const qint64 known = std::clamp<qint64>(_from - at, 0, piece.size());
  QFile clip(_path);
  return clip.open(QFile::ReadOnly) && clip.seek(at) && clip.read(known) == piece.first(known);
}

FetchFile::Progress ChannelFile::progress() const {
  // The clip that has refused before may come again.
  const bool isServed = followsClip() ? !_isClip : _file.size() - _from > _largestClip;
  const qint64 before = followsClip() ? 0 : _from;
  return {.received = isServed ? _file.size() : before,
          .missing = isServed ? missingUntil(_beganAt) : _missing,
          .added = _file.added(),
          .isServed = isServed};
}

void ChannelFile::finish() {
  _missing = missingUntil(dateNow());
  _file.close();
  if (followsClip() && _isClip) QFile::remove(_path);
}
