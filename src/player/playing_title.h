#pragma once

#include "base/waiting.h"
#include "playback/play_request.h"

#include <QtQml/qqmlregistration.h>

/// The words and pictures that present a title: in the top bar, on the opening curtain and on the
/// pause screen.
class PlayingTitle : public QObject {
  Q_OBJECT
  QML_ANONYMOUS
  Q_PROPERTY(QString title READ title CONSTANT)
  /// The cleaned name of the film, or of an episode's series.
  Q_PROPERTY(QString name READ name CONSTANT)
  /// "S2 · E7"; empty for what is no episode.
  Q_PROPERTY(QString episodeLabel READ episodeLabel CONSTANT)
  Q_PROPERTY(QString cover READ cover CONSTANT)
  /// Empty for what is no channel.
  Q_PROPERTY(QString channelId READ channelId CONSTANT)
  /// A film or an episode of a catalog, as against a channel or a bare address.
  Q_PROPERTY(bool hasCurtain READ hasCurtain CONSTANT)
  Q_PROPERTY(bool hasVersions READ hasVersions CONSTANT)
  Q_PROPERTY(QString backdrop READ backdrop NOTIFY factsArrived)
  Q_PROPERTY(QString logo READ logo NOTIFY factsArrived)
  Q_PROPERTY(QString summary READ summary NOTIFY factsArrived)

public:
  explicit PlayingTitle(const PlayRequest& request);

  QString title() const;
  QString name() const;
  QString episodeLabel() const;
  QString cover() const;
  QString channelId() const;
  bool hasCurtain() const { return _request.item && !_request.isLive(); }
  bool hasVersions() const { return _request.hasVersions; }
  QString backdrop() const { return _backdrop; }
  QString logo() const { return _logo; }
  QString summary() const;

signals:
  void factsArrived();

private:
  QCoro::Task<> lookUpFacts();

  const PlayRequest& _request;
  QString _backdrop;
  QString _logo;
  QString _overview;
  Turn _life;
};
