#pragma once

// What is asked of a stored catalog, and what it answers.

#include "base/result.h"
#include "media/media_item.h"
#include "sources/connection.h"
#include "store/audience.h"

#include <QHash>
#include <QSet>

#include <optional>

using Cards = QList<VariantGroup>;
using CategoryIds = QSet<QString>;

enum class CatalogOrder {
  NewestAdded,
  OldestAdded,
  Year,
  Rating,
  Title,
  ReleaseDate,
  Likeness, ///< Of the title to the query, then `NewestAdded`.
};

struct PageQuery {
  int limit = 60;
  int offset = 0;
  /// None for all categories. A card is in every category that one of its versions is in.
  std::optional<QString> catId{};
  /// A part of the title. When the first page finds fewer than five, similar titles follow.
  QString query{};
  CatalogOrder sort = CatalogOrder::NewestAdded;
  int minYear = 0;
  int minRating = 0; ///< Out of ten; a stored rating up to five counts double.
  /// Whatever this says, a child gets no adult card.
  bool excludeAdult = true;
};

/// Where enough cards are tagged with it, the rows of a home screen leave the others out.
enum class RowLanguage { French, English, Any };
/// That of the interface; any where sellers don't tag its titles. Interface thread only.
RowLanguage currentRowLanguage();

/// The cards whose title holds one of `words` or whose category's name holds one of `cats`.
struct SeasonalQuery {
  QStringList words{};
  QStringList cats{};
  int limit = 30;
  bool needsCover = false;
};

struct Saga {
  QString title;
  int count = 0; ///< Of the cards in the row's language. `cards` also holds foreign ones.
  Cards cards;   ///< Oldest first.
};

struct CuratedRows {
  Cards top;
  Cards latest;
  Cards cinema;
  QList<Saga> sagas;
};

/// Where kept titles of one kind are in a list of today, by the ids under which they are kept.
struct IdsToday {
  QHash<QString, QString> ids;
  QSet<QString> unlisted; ///< Nothing bears their names.
  int stayed = 0;
  int moved = 0;   ///< Under their ids is something else now.
  int renamed = 0; ///< The same, but nothing bears their names.

  /// Providers rename or replace some titles every day. Once or twice a year they make a list anew,
  /// and may begin with half of it.
  bool isNewList() const { return moved > 2 && moved + renamed > stayed; }
};

/// What a catalog tells of a title that was kept elsewhere: in a list, the history, a download.
enum class Standing {
  Unknown, ///< It has no such title.
  Refused, ///< It has, but not for this viewer.
  Shown,
};

struct SourcedCard {
  QString sourceId;
  VariantGroup card;
};

/// Tells whether two lists hold the same cards, by ids, titles and dates, in whatever order.
/// It is only good within one run of the program.
struct CatalogSignature {
  qint64 count = 0;
  quint64 hash = 0;
  bool hasVersions = false; ///< Some card has more than one.

  static CatalogSignature of(const Cards& cards);
  void add(const QString& id, const QString& name, qint64 added, bool severalVersions);
  bool hasSameCards(const CatalogSignature& other) const {
    return count == other.count && hash == other.hash;
  }
  /// Whether these stored cards can stay in place of `fresh` ones. A catalog without a single
  /// merged card may stem from before versions were kept.
  bool standsFor(const CatalogSignature& fresh) const { return hasVersions && hasSameCards(fresh); }
};

enum class ImportStatus {
  Written,
  Unchanged, ///< The provider's list equals the stored one.
  Empty,     ///< A refresh, or a playlist, has no cards; the stored ones stay.
  Failed,    ///< The stored catalog stays.
};

struct ImportOutcome {
  ImportStatus status = ImportStatus::Failed;
  qint64 n = 0;                     ///< The cards written or found unchanged.
  std::optional<Failure> failure{}; ///< Why it failed.
  /// What the panel said about the account, when it was asked because it gave no list.
  std::optional<Connection> account{};

  bool succeeded() const {
    return status == ImportStatus::Written || status == ImportStatus::Unchanged;
  }
  /// Why it failed, in one plain sentence for the user; empty when it didn't.
  QString sentence() const;
};
