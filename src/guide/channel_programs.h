#pragma once

#include "base/retry_pauses.h"
#include "base/turn.h"
#include "guide/channel_guide.h"

#include <QQmlEngine>

/// What is on one channel of the current source, for a row, a tile or the panel. It asks only after
/// it has been shown for a moment, so that rows which are scrolled past cost no request, and then
/// keeps up with the clock. A question that fails is asked again; so is one whose answer is empty,
/// but less and less often: many channels have no guide.
class ChannelPrograms : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString channelId MEMBER _channelId WRITE setChannelId NOTIFY changed)
  /// How many programmes to ask for.
  Q_PROPERTY(int count MEMBER _count NOTIFY changed)
  /// Milliseconds before it asks.
  Q_PROPERTY(int wait MEMBER _wait NOTIFY changed)
  /// False while nobody can see it: it then neither asks nor ticks.
  Q_PROPERTY(bool active MEMBER _active WRITE setActive NOTIFY changed)

  /// Nothing is known yet, and an answer is to come.
  Q_PROPERTY(bool pending READ isPending NOTIFY changed)
  /// False in a gap of the guide, where there may yet be a next programme.
  Q_PROPERTY(bool hasNow READ hasNow NOTIFY changed)
  Q_PROPERTY(QString time READ time NOTIFY changed)
  Q_PROPERTY(QString title READ title NOTIFY changed)
  Q_PROPERTY(QString description READ description NOTIFY changed)
  /// From 0 to 1; -1 when the programme's times are unknown.
  Q_PROPERTY(double progress READ progress NOTIFY changed)
  /// -1 unless the programme is running.
  Q_PROPERTY(int minutesLeft READ minutesLeft NOTIFY changed)
  Q_PROPERTY(bool hasNext READ hasNext NOTIFY changed)
  Q_PROPERTY(QString nextTime READ nextTime NOTIFY changed)
  Q_PROPERTY(QString nextTitle READ nextTitle NOTIFY changed)

public:
  explicit ChannelPrograms(QObject* parent = nullptr);
  ChannelPrograms(int count, Millis wait);

  /// Empty for none.
  void setChannelId(const QString& id);
  void setActive(bool active);

  const std::optional<EpgProgram>& now() const { return _shown.now; }
  const std::optional<EpgProgram>& next() const { return _shown.next; }
  bool isPending() const { return _pending && _programs.isEmpty(); }
  bool hasNow() const { return now().has_value(); }
  QString time() const { return hasNow() ? now()->timeLabel() : QString(); }
  QString title() const { return hasNow() ? now()->title : QString(); }
  QString description() const { return hasNow() ? now()->description : QString(); }
  double progress() const;
  int minutesLeft() const;
  bool hasNext() const { return next().has_value(); }
  QString nextTime() const { return hasNext() ? next()->timeLabel() : QString(); }
  QString nextTitle() const { return hasNext() ? next()->title : QString(); }

signals:
  void changed();

private:
  void arm();
  void tick();
  QCoro::Task<> load();
  void show(QList<EpgProgram> programs);

  QString _channelId;
  int _count = 3;
  int _wait = 300;
  bool _active = true;
  bool _pending = false;
  bool _answered = false;
  RetryPauses _retryPauses;
  RetryPauses _emptyPauses{1min, 16min};
  QList<EpgProgram> _programs;
  NowAndNext _shown;
  Timer _timer;
  Turn _request;
};
