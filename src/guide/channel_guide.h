#pragma once

#include "base/cache.h"
#include "base/limiter.h"
#include "base/result.h"
#include "media/epg_program.h"
#include "media/media_item.h"
#include "store/source.h"

#include <QObject>

/// The two programmes that a row or a panel shows. In a gap of the guide nothing is on.
struct NowAndNext {
  std::optional<EpgProgram> now;
  std::optional<EpgProgram> next;

  /// What runs at `time`, and the first that is still to come. When all have ended, the first two.
  static NowAndNext of(const QList<EpgProgram>& programs, const QDateTime& time = Clock::now());
};

/// What is on a channel, for every screen. Its lists are already moved by the channel's guide
/// shift, and empty when neither the provider nor the guide file has any. It fails when the
/// provider doesn't answer and the file has none. Only a few requests are under way at a time; the
/// others wait their turn. Interface thread only.
class ChannelGuide : public QObject {
  Q_OBJECT

public:
  /// Asked while a request waits its turn: false saves the request.
  using Wanted = std::function<bool()>;
  using Programs = Result<QList<EpgProgram>>;

  static ChannelGuide& get();

  /// The next `count` programmes. An answer is remembered for a few minutes, but never beyond the
  /// end of its first programme.
  QCoro::Task<Programs> upcoming(Source source, QString channelId, int count, Wanted wanted = {});
  /// What `upcoming` would answer without asking anybody.
  std::optional<QList<EpgProgram>> remembered(const QString& sourceId, const QString& channelId,
                                              int count) const;
  /// All that the provider tells of the channel, the past included; else what the guide file does.
  QCoro::Task<Programs> schedule(Source source, QString channelId, Wanted wanted = {});

  /// Moves a list that came another way by the channel's guide shift.
  static QList<EpgProgram> shifted(const QString& channelId, QList<EpgProgram> programs);
  /// Stores the channel's guide shift.
  void setShift(const MediaItem& channel, int minutes);

signals:
  /// Lists given earlier are out of date: a guide file came or went (`channelId` is empty), or the
  /// channel got another shift.
  void changed(const QString& channelId);

private:
  struct Remembered {
    Programs programs;
    int count = 0; ///< that was asked for
    int shift = 0; ///< that moved them
  };

  ChannelGuide();
  static QCoro::Task<Remembered> ask(Source source, QString channelId, int count);
  void forgetAll();

  Cache<std::pair<QString, QString>, Remembered> _remembered;
  Limiter _requests;
};
