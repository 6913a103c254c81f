#pragma once

#include "base/turn.h"
#include "curation/collections.h"
#include "curation/genre_tiles.h"
#include "curation/kids_heroes.h"
#include "curation/launch_something.h"
#include "sports/service/sport_records.h"
#include "taste/friends/recommendations.h"

/// A saga of which two films or more were watched, but not all.
struct SagaToComplete {
  QString title;
  int seen = 0;
  Cards left; ///< ten at most

  /// The first such one.
  static SagaToComplete among(const QList<Saga>& sagas, const QSet<QString>& finishedIds);
};

/// What is like the title that the profile loved last.
struct BecauseLoved {
  QString title;
  Cards cards; ///< none, or 3 to 14

  QString reason() const;
};

/// What the catalog and the movie database have for the home, all of it fit for the audience.
struct HomeContent {
  Cards topTen;
  QList<KidsHero> heroes;
  BecauseLoved because;
  QList<Recommendations::Received> recos;
  Cards recentlyAdded;
  QList<AvailableTitle> gems;
  QList<AvailableTitle> minis;
  std::optional<Collections::OfTheDay> ofTheDay;
  SagaToComplete saga;
  QList<GenreTile> genres;
  QList<SportEvent> matches; ///< today's, of the followed teams

  bool hasLaunchIdeas() const {
    return !topTen.isEmpty() || !gems.isEmpty() || !because.cards.isEmpty() || ofTheDay;
  }
  /// Its films, each with the reason to watch it.
  QList<LaunchSomething::Candidate> launchCandidates(bool forKids) const;
  /// The title that the home presents while nothing can be resumed.
  std::optional<VariantGroup> suggestion() const;
};

/// Fills a `HomeContent` for the current source, each part when its answer comes.
class HomeFeeds : public QObject {
  Q_OBJECT

public:
  using QObject::QObject;

  /// The light part at once, and what keeps the database busy after `heavyAfter`.
  void start(Millis heavyAfter);
  /// After an import, or for another audience or language. Older answers are dropped. With
  /// `keepsNewest`, what was added recently waits for `loadNewest`.
  void reload(bool keepsNewest = false);
  void loadNewest();
  /// While a catalog fills. Nothing that is shown moves or goes: the newest titles of all, in their
  /// order, come with the `reload` at the end.
  void grow();
  /// When the key, the teams or the day may have changed. Costs no request for teams it knows.
  void loadMatches();
  /// When another account may be signed in.
  void loadRecos();
  /// For a taste that is new or was cleared. A row that is shown stays: the focus may be in it.
  void followTaste();

  const HomeContent& content() const { return _content; }

signals:
  void changed();
  /// What was loaded is yesterday's.
  void dayChanged();

private:
  void loadLight();
  void loadHeavy(bool keepsNewest = false);
  void loadBecause();
  void watchTime();
  QCoro::Task<> watchBackend(bool wasAway);
  template <class T> void load(T HomeContent::* part, QCoro::Task<T> answer);

  HomeContent _content;
  QString _lovedAsked;
  Timer _heavy;
  Timer _minute;
  QDateTime _lookedAt = Clock::now();
  Turn _turn;
};
