#pragma once

#include <QStringList>

#include "peers/household/dice.h"
#include "peers/household/household.h"

/// The stock of one language, from which titles, plots and guides are put together. All invented.
struct Words {
  /// A title is a subject and a setting.
  QStringList subjects;
  QStringList settings;
  QStringList kidsSubjects;
  QStringList kidsSettings;
  /// A plot is a hero, a deed and a twist.
  QStringList heroes;
  QStringList deeds;
  QStringList twists;
  QStringList kidsPlots;
  QStringList firstNames;
  QStringList lastNames;
  QStringList episodes;
  /// Television programmes, as "title~description", by `DemoHousehold::Theme`.
  QList<QStringList> shows;

  static const Words& of(bool french);
  /// Invented towns, for either language.
  static const QStringList& places();

  /// Different numbers give different titles.
  QString title(int number, bool forKids = false) const;
  QString plot(Dice& dice) const;
  QString person(Dice& dice) const;
};
