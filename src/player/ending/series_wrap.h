#pragma once

#include "store/personal/diary.h"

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

  /// Of the series that ends with the episode of that title.
  static SeriesWrap of(const QString& lastTitle, const QList<DiaryEntry>& watched);
};
