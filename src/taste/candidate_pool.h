#pragma once

#include "base/result.h"
#include "base/waiting.h"
#include "catalog/catalog_values.h"
#include "media/genre_words.h"
#include "store/audience.h"

#include <QRandomGenerator>

#include <algorithm>

template <class T> QList<T> inRandomOrder(QList<T> all) {
  std::shuffle(all.begin(), all.end(), *QRandomGenerator::global());
  return all;
}

/// Where the quiz, tonight's recommender and the movie match draw their titles: the stored catalog
/// of the current source, as far as whoever is watching may see it. A value, whose tasks may
/// outlive it.
class CandidatePool {
public:
  explicit CandidatePool(MediaKind kind) : _kind(kind) {}

  /// The categories that may stand for a genre: none that groups a quality or a language, unless
  /// all do, and none that the household has hidden. In the provider's order; none when they can't
  /// be read.
  QCoro::Task<QList<Category>> categories() const;
  /// Those of the `limit` best rated that have a cover, of one category or of all. None for adults.
  QCoro::Task<Result<Cards>> bestRated(int limit, std::optional<QString> categoryId = {}) const;
  /// The same without the films that this profile has seen.
  QCoro::Task<Result<Cards>> bestUnseen(int limit, std::optional<QString> categoryId = {}) const;

  static QList<Category> matching(QList<Category> categories, FilmGenres genres);

private:
  MediaKind _kind;
  QString _sourceId = currentSourceId();
  Audience _audience = Audience::current();

  static QString currentSourceId();
};
