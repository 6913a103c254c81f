#pragma once

#include "base/result.h"
#include "base/turn.h"
#include "base/waiting.h"
#include "guide/search/program_row.h"
#include "store/source.h"

/// The controller of `TonightTvScreen`: what the favourite channels show this evening, and a few
/// words about it from the backend's chat service.
class TonightTv : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(bool loading MEMBER _isLoading NOTIFY changed)
  /// Stands in the place of the list.
  Q_PROPERTY(QString message MEMBER _message NOTIFY changed)
  Q_PROPERTY(RowsModelBase* programs READ programs CONSTANT)
  Q_PROPERTY(QString digest MEMBER _digest NOTIFY changed)
  Q_PROPERTY(bool digestLoading MEMBER _isDigestLoading NOTIFY changed)
  Q_PROPERTY(bool offersDigest READ offersDigest NOTIFY changed)

public:
  explicit TonightTv(QObject* parent = nullptr);

  /// The first 25 favourites; without any, the source's first 25 channels.
  static QCoro::Task<Result<QList<MediaItem>>> channelsOf(Source source);
  /// The first of the list that runs between 20:00, or `now` if that is later, and 23:30.
  static std::optional<EpgProgram> primeOf(const QList<EpgProgram>& programs, const QDateTime& now);

  Q_INVOKABLE void summarize() { detach(buildDigest()); }
  Q_INVOKABLE void watch(int row) { detach(zap(_programs.at(row))); }
  Q_INVOKABLE void toggleReminder(int row);

  bool offersDigest() const;
  RowsModelBase* programs() { return &_programs; }

signals:
  void changed();

private:
  QCoro::Task<> load();
  QCoro::Task<> buildDigest();
  QCoro::Task<> zap(ProgramRow row);

  Source _source;
  ProgramRows _programs{this};
  QString _message;
  QString _digest;
  bool _isLoading = true;
  bool _isDigestLoading = false;
  bool _isZapping = false;
  Turn _loads;
  Turn _life;
};
