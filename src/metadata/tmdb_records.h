#pragma once

// What the movie database knows. Pictures are addresses for `NetImage`, and may be empty. A reader
// gives none only where something else stands in the place of a list.

#include "base/json.h"

#include <QObject>

struct TmdbSeason {
  int season = 0;
  int episodes = 0;

  static TmdbSeason fromJson(const Json& object);
  bool operator==(const TmdbSeason&) const = default;
};

struct TmdbCast {
  Q_GADGET
  Q_PROPERTY(int id MEMBER id)
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(QString role MEMBER role)
  Q_PROPERTY(QString photo MEMBER photo)

public:
  int id = 0; ///< for `Tmdb::person`
  QString name;
  QString role;
  QString photo;

  static TmdbCast fromJson(const Json& object);
  bool operator==(const TmdbCast&) const = default;
};

/// An entry of a list of titles: similar ones, a chart, a collection, a person's credits.
struct TmdbRef {
  QString title;
  QString alt; ///< another title of the same work
  QString year;
  double rating = 0; ///< out of 10
  QString role;      ///< in a credit
  int episodes = 0;  ///< of a mini-series
  int minutes = 0;   ///< of a whole mini-series

  static TmdbRef fromJson(const Json& object);
  static std::optional<QList<TmdbRef>> listFromJson(const Json& list);
  bool operator==(const TmdbRef&) const = default;
};

struct TmdbEpisode {
  int number = 0;
  QString name;
  QString overview;
  QString still;
  QString airDate;
  int runtime = 0; ///< minutes
  double rating = 0;

  static TmdbEpisode fromJson(const Json& object);
  static std::optional<QList<TmdbEpisode>> listFromJson(const Json& list);
  bool operator==(const TmdbEpisode&) const = default;
};

struct TmdbPerson {
  QString name;
  QString photo;
  QString bio;
  QString birthday;
  QString place;
  QString knownFor; ///< a department in English: "Acting", "Directing", "Writing", "Production"
  QList<TmdbRef> credits;

  static std::optional<TmdbPerson> fromJson(const Json& object);
  bool operator==(const TmdbPerson&) const = default;
};

/// A result of the search for people.
struct TmdbPersonHit {
  int id = 0;
  QString knownFor; ///< two titles, joined by " · "
  QString name;
  QString photo;

  static std::optional<QList<TmdbPersonHit>> listFromJson(const Json& list);
  bool operator==(const TmdbPersonHit&) const = default;
};

/// All that is known of a film or a series. Made without values, it is the one of which nothing is.
struct TmdbDetail {
  static const TmdbDetail notFound;

  bool found = false; ///< never true without a `tmdbId`
  int tmdbId = 0;
  QString title;
  QString logo;
  QString poster;
  QString backdrop;
  QString overview;
  QStringList genres;
  int runtime = 0;   ///< minutes
  double rating = 0; ///< out of 10
  QString cert;      ///< for `AgeRating`
  QString year;
  QList<TmdbCast> cast;
  QString trailer; ///< a video site's id, or an address when it holds a "/"
  QStringList keywords;
  QList<TmdbRef> similar;
  QList<TmdbSeason> seasons;
  QString imdb;

  /// "2 h 05"; empty without a running time.
  QString runtimeLabel() const;

  static std::optional<TmdbDetail> fromJson(const Json& object);
  bool operator==(const TmdbDetail&) const = default;
};

/// "45 min", "1 h 35", "2 h"
QString durationLabel(int minutes);
