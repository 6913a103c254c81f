#pragma once

#include "playback/screen/playback_visibility.h"
#include "trailers/trailer_playback.h"

#include <QQmlParserStatus>

class Pages;

/// "trailer".
void addTrailerPages(Pages& pages);
/// Plays a trailer over the whole window; `backdrop` is shown until it begins.
void openTrailer(const QString& watchAddress, const QString& backdrop = {});

/// The controller of `TrailerScreen`. The trailer stops while nobody can see it, goes on from there
/// afterwards, and closes the page at its end.
class TrailerViewing : public QObject, public QQmlParserStatus {
  Q_OBJECT
  Q_INTERFACES(QQmlParserStatus)
  QML_ELEMENT
  Q_PROPERTY(QString watchAddress MEMBER _watchAddress NOTIFY changed)
  Q_PROPERTY(TrailerPlayback* playback READ playback CONSTANT)

public:
  using QObject::QObject;

  TrailerPlayback* playback() { return &_playback; }

  void classBegin() override {}
  void componentComplete() override;

signals:
  void changed();

private:
  void follow(bool visible);

  QString _watchAddress;
  double _stoppedAt = 0;
  TrailerPlayback _playback{TrailerPlayback::Role::Feature, this};
  PlaybackVisibility _visibility;
};
