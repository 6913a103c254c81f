#pragma once

#include "base/waiting.h"
#include "catalog/catalog_values.h"

#include <QDateTime>

/// The stored films and series of every source: one SQLite file each, all served by one worker.
///
/// For the interface thread, which only waits here. Requests are answered in the order in which
/// they were made, but for searches: each runs at once, and sees what was last written. A read
/// fails after 25 s, or 200 s while something is written; a write after 180 s. Where an answer is
/// no `Result`, a failure reads as "nothing there". Addresses are stored without the source's login
/// and come back whole.
class CatalogDb {
public:
  template <class T> using Reply = QCoro::Task<Result<T>>;

  // Cards: only those that the audience may see, and none whose versions all lie in its hidden
  // categories. The audience need not be told the source or its categories.

  /// Within a chosen category nothing is hidden.
  static Reply<Cards> page(QString sourceId, MediaKind kind, Audience audience, PageQuery query);
  /// How many cards the pages of such a query have; it has no text.
  static Reply<int> count(QString sourceId, MediaKind kind, Audience audience, PageQuery query);
  /// Three rows of `limit` cards, and the 40 largest sagas. No row holds adult cards.
  static Reply<CuratedRows> curated(QString sourceId, MediaKind kind, Audience audience, int limit,
                                    RowLanguage language = currentRowLanguage());
  /// The 20 cards added last.
  static Reply<Cards> latest(QString sourceId, MediaKind kind, Audience audience,
                             RowLanguage language = currentRowLanguage());
  /// Cards of a matching category first, then the best rated.
  static QCoro::Task<Cards> seasonal(QString sourceId, MediaKind kind, Audience audience,
                                     SeasonalQuery query,
                                     RowLanguage language = currentRowLanguage());
  /// All that a title may be which the household doesn't keep: by its name, and its year if that is
  /// given. That may be one more or less: those who list films count differently.
  static Reply<Cards> titled(QString sourceId, Audience audience, QString title, QString year = {},
                             std::optional<MediaKind> kind = {});
  /// The likeliest of them. What the household keeps is a question for `cardOf`.
  static Reply<std::optional<VariantGroup>> findByClean(QString sourceId, Audience audience,
                                                        QString title, QString year = {},
                                                        std::optional<MediaKind> kind = {});
  /// The card that holds this version, hidden or not.
  static QCoro::Task<std::optional<VariantGroup>>
  groupOf(QString sourceId, Audience audience, QString versionId, MediaKind kind = MediaKind::vod);
  /// Which card a title is today that was kept, or that another source has: the one under its id if
  /// that is still the title, else the one of its name and all else that is known of it. None where
  /// two fit. Where the item has no name its id alone tells. Hidden or not; waits for no import.
  static QCoro::Task<std::optional<VariantGroup>> cardOf(QString sourceId, Audience audience,
                                                         MediaItem kept);
  /// The title to ask its provider for: the kept one, or what it is today under another id. None
  /// where its id means another title now.
  static QCoro::Task<std::optional<MediaItem>> itemToday(QString sourceId, Audience audience,
                                                         MediaItem kept);
  /// See `TitleIds`. `last` are the ids that have changed before. What can't be told stays.
  static Reply<IdsToday> idsToday(QString sourceId, MediaKind kind, QList<MediaItem> kept,
                                  QHash<QString, QString> last);
  /// How the provider writes those of these titles that are listed under their ids.
  static QCoro::Task<QHash<QString, QString>> writtenNames(QString sourceId, MediaKind kind,
                                                           QStringList ids);
  /// What films are called today whose names once began with a seller's mark, by those names.
  static QCoro::Task<QHash<QString, QString>> namesWithoutMark(QString sourceId,
                                                               QSet<QString> formerNames);
  /// A title that was kept without its year, with the one that its source's catalog tells.
  static QCoro::Task<MediaItem> withYear(QString sourceId, MediaItem kept);
  /// How `cardOf` finds them, in their order. Where several fit, each must be fit for the viewer.
  static Reply<QList<Standing>> standingsOf(QString sourceId, Audience audience,
                                            QList<MediaItem> kept);
  /// Up to `limit` cards of each source, in the order of `sourceIds`, by likeness; never adult
  /// ones.
  static Reply<QList<SourcedCard>> searchOthers(QStringList sourceIds, MediaKind kind,
                                                Audience audience, QString query, int limit = 40);

  // About a catalog

  /// Card id → poster, for those that have one.
  static QCoro::Task<QHash<QString, QString>> coversOf(QString sourceId, MediaKind kind,
                                                       QStringList cardIds);
  /// Category id → number of cards; those without a category count under the empty id.
  static Reply<QHash<QString, int>> counts(QString sourceId, MediaKind kind);
  /// In the provider's order.
  static Reply<QList<Category>> catsOf(QString sourceId, MediaKind kind);
  static Reply<CatalogSignature> signature(QString sourceId, MediaKind kind);
  static QCoro::Task<CatalogSignature> signatureOf(Cards cards);
  static QCoro::Task<bool> hasCatalog(QString sourceId, MediaKind kind);
  static QCoro::Task<bool> hasAnyCatalog(QString sourceId);
  /// The last import or replace of either kind; a regrouping doesn't count.
  static QCoro::Task<std::optional<QDateTime>> lastWritten(QString sourceId);
  static QString pathOf(const QString& sourceId);

  // Writing. A write that fails leaves the catalog as it was.

  /// A category that the list lacks though it has titles keeps its last known name. Fails when not
  /// one is known.
  static QCoro::Task<Result<>> replaceAll(QString sourceId, MediaKind kind,
                                          QList<Category> categories, Cards cards);
  /// Whether that would change anything.
  static QCoro::Task<bool> isStored(QString sourceId, MediaKind kind, QList<Category> categories,
                                    Cards cards);
  /// Reads, groups and stores a panel's list, and deletes its file. A refresh writes nothing when
  /// the list is empty or what is stored already.
  static QCoro::Task<ImportOutcome> importFile(QString sourceId, MediaKind kind, QString filePath,
                                               QList<Category> categories, bool refresh = false);
  /// The same for titles that didn't come as a file.
  static QCoro::Task<ImportOutcome> importTitles(QString sourceId, MediaKind kind,
                                                 QList<MediaItem> titles,
                                                 QList<Category> categories, bool refresh = false);
  /// Card id → YYYYMMDD.
  static QCoro::Task<Result<>> setReleaseDates(QString sourceId, MediaKind kind,
                                               QHash<QString, int> dates);
  /// Every stored version as the provider listed it, to be written again. Never to be shown.
  static Reply<QList<MediaItem>> ungrouped(QString sourceId, MediaKind kind);
  /// Groups the stored versions anew where other rules made the cards. True when that changed
  /// anything. It never overwrites an import that ended meanwhile.
  static QCoro::Task<bool> regroupIfStale(QString sourceId);
  /// Fills an empty kind from the catalog file of an older storage. True when the kind has cards.
  static Reply<bool> migrateFromNdjsonIfEmpty(QString sourceId, MediaKind kind);
  /// Empties the catalog.
  static QCoro::Task<> clear(QString sourceId);
  /// Deletes its files.
  static QCoro::Task<> remove(QString sourceId);

private:
  /// Called off this thread.
  using ReadTitles = std::function<Result<QList<MediaItem>>()>;
  static QCoro::Task<ImportOutcome> importRead(QString sourceId, MediaKind kind, ReadTitles read,
                                               QList<Category> categories, bool refresh);
};
