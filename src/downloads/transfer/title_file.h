#pragma once

#include "downloads/transfer/fetch_file.h"
#include "downloads/transfer/growing_file.h"

/// The file of a film or an episode.
///
/// Providers answer with other things now and then: a clip that refuses, another version of the
/// film. So until a title is whole its parts lie beside its place, each under the length that was
/// told: "film.mkv.734003200.part". An answer goes on with the part that it belongs to, and no byte
/// is lost for one that doesn't fit. The first part that is whole, and no clip, takes the place.
class TitleFile final : public FetchFile {
public:
  /// What lies at `path` already is a part of `knownTotal` bytes: older versions left it there.
  /// `minutes`: what it should play; 0 while unknown.
  TitleFile(QString path, qint64 knownTotal, int minutes)
      : _path(std::move(path)), _knownTotal(knownTotal), _minutes(minutes) {}

  /// What there is of it, with a total where it is a part. Any thread may ask.
  static Progress arrived(const QString& path);
  /// With all its parts.
  static void remove(const QString& path);

  std::optional<qint64> wanted() override;
  std::optional<FetchEnd> begin(const HttpHead& head) override;
  std::optional<FetchEnd> take(const QByteArray& piece) override;
  QCoro::Task<FetchEnd> end(Closed how) override;
  Progress progress() const override {
    return {.received = _file.size(),
            .total = _part ? _part->total : 0,
            .added = _file.added(),
            .isServed = !mayBeClip()};
  }
  bool isThere() const override { return _file.isThere(); }

private:
  struct Part {
    QString path;
    qint64 total = 0; ///< 0: the answer told none
    qint64 size = 0;
  };
  static QList<Part> partsOf(const QString& path);
  static void removeParts(const QString& path);
  /// The latest of that length, else a new one.
  Part partOf(qint64 total) const;
  Part newPart(qint64 total) const;
  /// The server has no byte from there on, and says how long the whole is.
  FetchEnd noRest(qint64 total);
  std::optional<FetchEnd> open(const Part& part, qint64 at);
  std::optional<FetchEnd> branchOff(QByteArrayView rest);
  /// A smaller file than one that has begun, as yet.
  bool mayBeClip() const;
  QCoro::Task<bool> isClip();

  const QString _path;
  const qint64 _knownTotal;
  const int _minutes;
  std::optional<Part> _part;
  bool _isBesideLarger = false;
  GrowingFile _file;
  qint64 _asked = 0;
  qint64 _from = 0; ///< where the present answer begins
  bool _hasNoRanges = false;
};
