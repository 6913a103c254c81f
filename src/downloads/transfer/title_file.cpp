#include "downloads/transfer/title_file.h"

#include "base/files.h"
#include "base/pattern.h"
#include "base/worker.h"
#include "playback/engine/media_length.h"
#include "playback/recovery/stream_judge.h"

#include <QDir>

namespace {

constexpr qint64 copiedAtOnce = megabytes(1);

struct Place {
  qint64 from = 0;
  qint64 total = 0;
};

/// Where the body begins and how long the whole is, as far as it is told.
Place placeOf(const HttpHead& head, qint64 asked) {
  static const Pattern range(uR"(bytes\s+(?:(\d+)-\d+|\*)/(\d+|\*))");
  const qint64 length = head.header("Content-Length").toLongLong();
  if (head.status == 200) return {0, length};
  const QString span = QString::fromLatin1(head.header("Content-Range"));
  const Match told = range.match(span);
  if (!told) return {asked, head.status == 206 && length > 0 ? asked + length : 0};
  const qint64 from = told.text(1).isEmpty() ? asked : told.text(1).toLongLong();
  const bool isTold = told.view(2) != u"*";
  return {from, isTold ? told.text(2).toLongLong() : length > 0 ? from + length : 0};
}

FetchEnd troubleOf(GrowingFile::Taken taken) {
  return {taken == GrowingFile::DiskFull ? FetchEnd::DiskFull : FetchEnd::Unwritable};
}

} // namespace

/// The one that was written last comes first.
QList<TitleFile::Part> TitleFile::partsOf(const QString& path) {
  static const Pattern name(uR"(\.(\d+)(?:-\d+)?\.part$)");
  const QFileInfo file(path);
  QList<Part> parts;
  for (const QFileInfo& found :
       file.dir().entryInfoList({file.fileName() + u".*.part"_qs}, QDir::Files, QDir::Time)) {
    const QString partName = found.fileName();
    if (const Match total = name.match(partName))
      parts << Part{found.filePath(), total.text(1).toLongLong(), found.size()};
  }
  return parts;
}

FetchFile::Progress TitleFile::arrived(const QString& path) {
  if (const QFileInfo file(path); file.exists()) return {.received = file.size()};
  const auto parts = partsOf(path);
  if (parts.isEmpty()) return {};
  return {.received = parts.first().size, .total = parts.first().total};
}

void TitleFile::removeParts(const QString& path) {
  for (const Part& part : partsOf(path)) QFile::remove(part.path);
}

void TitleFile::remove(const QString& path) {
  QFile::remove(path);
  removeParts(path);
}

TitleFile::Part TitleFile::partOf(qint64 total) const {
  for (const Part& part : partsOf(_path))
    if (part.total == total) return part;
  return newPart(total);
}

TitleFile::Part TitleFile::newPart(qint64 total) const {
  const QString stem = _path + u'.' + QString::number(total);
  QString path = stem + u".part"_qs;
  for (int number = 2; QFile::exists(path); ++number)
    path = u"%1-%2.part"_qs.arg(stem, QString::number(number));
  return {path, total, 0};
}

std::optional<qint64> TitleFile::wanted() {
  if (!_part) {
    if (QFile::exists(_path)) std::ignore = Files::replace(_path, newPart(_knownTotal).path);
    if (const auto parts = partsOf(_path); !parts.isEmpty()) _part = parts.first();
  }
  if (!_part) return _asked = 0;
  _part->size = QFileInfo(_part->path).size();
  const bool isWhole = _part->total > 0 && _part->size == _part->total;
  if (isWhole && !open(*_part, _part->size)) return std::nullopt;
  // Without a length nobody knows whether an answer is the same file's.
  return _asked = _hasNoRanges || _part->size > _part->total ? 0 : _part->size;
}

std::optional<FetchEnd> TitleFile::begin(const HttpHead& head) {
  const Place place = placeOf(head, _asked);
  if (head.status == 416) return noRest(place.total);
  const bool isOurs = _part && _part->total == place.total;
  _from = place.from;
  if (isOurs) {
    if (place.from <= _part->size) return open(*_part, place.from);
    _hasNoRanges = true;
    return FetchEnd{FetchEnd::OtherFile};
  }
  _part = partOf(place.total);
  const bool hasMore = _part->size > 0 && _part->total > 0 && !_hasNoRanges;
  if (place.from > 0 || hasMore) return FetchEnd{FetchEnd::OtherFile};
  return open(*_part, 0);
}

FetchEnd TitleFile::noRest(qint64 total) {
  const bool isOurs = _part && _part->total == total;
  _hasNoRanges = isOurs || total == 0;
  if (_hasNoRanges) return {FetchEnd::OtherFile};
  const std::optional<Part> before = std::exchange(_part, partOf(total));
  if (!before || before->size != total) return {FetchEnd::OtherFile};
  // It is whole: more was announced than there is.
  _file.close();
  const bool isNamed = Files::replace(before->path, _part->path).ok();
  return {isNamed ? FetchEnd::OtherFile : FetchEnd::Unwritable};
}

std::optional<FetchEnd> TitleFile::open(const Part& part, qint64 at) {
  _isBesideLarger = std::ranges::any_of(
      partsOf(_path), [&part](const Part& other) { return other.total > part.total; });
  if (_file.open(part.path, at)) return std::nullopt;
  return FetchEnd{FetchEnd::Unwritable};
}

std::optional<FetchEnd> TitleFile::take(const QByteArray& piece) {
  const qint64 before = _file.at();
  const auto taken = _file.take(piece);
  if (taken == GrowingFile::All) return std::nullopt;
  if (taken == GrowingFile::Differs)
    return branchOff(QByteArrayView(piece).sliced(_file.at() - before));
  return troubleOf(taken);
}

/// As long, and yet another file: it gets a part of its own, with the beginning that both share.
std::optional<FetchEnd> TitleFile::branchOff(QByteArrayView rest) {
  QFile shared(_part->path);
  const qint64 end = _file.at();
  _part = newPart(_part->total);
  // What lies before the answer is known from the other file only.
  if (_from > 0) return FetchEnd{open(*_part, 0) ? FetchEnd::Unwritable : FetchEnd::OtherFile};
  if (!shared.open(QFile::ReadOnly) || !_file.open(_part->path, 0))
    return FetchEnd{FetchEnd::Unwritable};
  while (_file.at() < end) {
    const QByteArray block = shared.read(std::min(copiedAtOnce, end - _file.at()));
    const auto taken = block.isEmpty() ? GrowingFile::Unwritable : _file.take(block);
    if (taken != GrowingFile::All) return troubleOf(taken);
  }
  const auto taken = _file.take(rest);
  if (taken == GrowingFile::All) return std::nullopt;
  return troubleOf(taken);
}

QCoro::Task<FetchEnd> TitleFile::end(Closed how) {
  const bool isWhole = _part->total > 0 ? _file.at() >= _part->total
                                        : how == Closed::Properly && _file.at() == _file.size();
  if (!isWhole) co_return {FetchEnd::Truncated};
  // What is longer than it should be has been written by somebody else.
  if (_file.size() > _file.at()) _file.file().resize(_file.at());
  // Elsewhere: it may take seconds, which a recording can't spare.
  const bool isSafe =
      co_await inBackground([this] { return Files::flushToDisk(_file.file()).ok(); });
  if (!isSafe) co_return {FetchEnd::Unwritable};
  if (co_await isClip()) {
    _file.close();
    QFile::remove(std::exchange(_part, std::nullopt)->path);
    co_return {FetchEnd::Refused};
  }
  _file.close();
  if (!Files::replace(_part->path, _path).ok()) co_return {FetchEnd::Unwritable};
  removeParts(_path);
  co_return {FetchEnd::Whole};
}

bool TitleFile::mayBeClip() const { return _isBesideLarger && _file.size() <= largestClip; }

QCoro::Task<bool> TitleFile::isClip() {
  if (_file.at() > largestClip) co_return false;
  const auto seconds = co_await inBackground([path = _part->path] { return mediaSeconds(path); });
  if (!seconds || *seconds >= StreamJudge::shortestTitle) co_return false;
  co_return StreamJudge::isClip(*seconds, _minutes * 60) || _isBesideLarger;
}
