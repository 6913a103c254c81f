#pragma once

#include "store/household.h"

/// Small things that the current profile has given, earned, asked for and chosen.
class ProfileNotes {
public:
  struct Rating {
    QString profileName;
    int stars = 0;
    bool operator==(const Rating&) const = default;
  };
  struct Rows {
    QStringList order;
    QStringList hidden;
  };

  explicit ProfileNotes(Household& home) : _household(home) {}

  /// 0 when it wasn't rated.
  int myRating(const QString& titleKey) const;
  void setMyRating(const QString& titleKey, int stars);
  /// Of every profile that gave the title a star.
  QList<Rating> householdRatings(const QString& titleKey) const;
  /// By anybody.
  QSet<QString> ratedTitles() const;
  /// Everybody's stars for the one title count for the other, too, unless that has its own.
  void rateAlike(const QString& titleKey, const QString& other);
  /// Who rates, in a form that the backend can't trace back.
  QString ratingProfile(const QString& accountToken) const;

  /// When each was first earned.
  QMap<QString, qint64> earnedBadges() const;
  /// Gives those that are new.
  QStringList rememberBadges(const QStringList& ids);

  /// Newest first, at most 8.
  QStringList recentSearches() const;
  void addRecentSearch(const QString& query);
  void clearRecentSearches();

  /// How the rows of the catalog browser are arranged.
  Rows catalogRows() const;
  void setCatalogRows(const Rows& rows);

private:
  const Json& ratings() const;
  int starsOf(const QString& profileId, const QString& titleKey) const;
  QString searchesKey() const;

  Household& _household;
  Memo<Json> _ratings;
};
