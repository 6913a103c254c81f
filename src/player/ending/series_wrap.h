#pragma once

#include "store/records.h"

#include <QObject>

/// How much of a series somebody has watched, for the card after its last episode.
struct SeriesWrap {
  Q_GADGET
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(int episodes MEMBER episodes)
  Q_PROPERTY(int minutes MEMBER minutes)

public:
  QString name;
  int episodes = 0;
  int minutes = 0;

  /// An episode's cleaned title, up to its season and number.
  static QString seriesName(const QString& title);
  static SeriesWrap of(const QString& name, const QList<WatchEntry>& history);
};
