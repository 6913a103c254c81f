#pragma once

#include <QHash>

#include "peers/household/household.h"

/// The household's films and series as a movie database has them: each work once, with its people.
/// About one in twelve is unknown to it, and all for adults.
class Filmography {
public:
  struct Work {
    const DemoHousehold::Title* title = nullptr; ///< its first version, whose id is the work's
    bool isSeries = false;

    bool isForKids() const { return title->genre.contains("Family"); }
  };
  struct Part {
    QString person;
    QString role;
  };

  explicit Filmography(const DemoHousehold& household);

  /// The newest titles are all known.
  static bool knows(const DemoHousehold::Title& title);
  /// Those whom the providers name come first.
  static QList<Part> cast(const Work& work);

  /// In any letter case. Null when it is unknown.
  const Work* find(const QString& name, bool isSeries) const;
  const Work* byId(int id) const;
  /// Of the newest thousand works of that kind, the first `count` that `fits` takes.
  [[nodiscard]] QList<Work> select(bool series, int count,
                                   const std::function<bool(const Work&)>& fits) const;

  /// Everybody who can be in a cast. A person's id is the place here, from 1.
  const QStringList& people() const { return _people; }

private:
  QList<Work> _works;
  QHash<std::pair<QString, bool>, qsizetype> _places;
  QStringList _people;
};
