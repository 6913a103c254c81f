#include "base/app_log.h"
#include "catalog/catalog_cache.h"
#include "catalog/catalog_db.h"
#include "catalog/database/card_marks.h"
#include "catalog/database/catalog_reader.h"
#include "catalog/database/catalog_request.h"
#include "catalog/database/last_known.h"
#include "catalog/database/provider_list.h"
#include "diagnostics/telemetry.h"
#include "media/plain_words.h"
#include "media/quality.h"
#include "store/title_in_use.h"

#include <QFile>
#include <QFileInfo>

using namespace CatalogRequest;

namespace {

/// False when a regrouping came too late.
CatalogDb::Reply<bool> replace(const QString& sourceId, MediaKind kind, Replacement replacement) {
  replacement.beforeStoring = std::bind_front(&CardMarks::hide, CardMarks(sourceId));
  return send(sourceId, "replace", Access::Write,
              [kind, replacement = std::move(replacement)](Sqlite& db) mutable {
                return CatalogWriter(db, kind).replace(std::move(replacement));
              });
}

/// Runs `job(Sqlite&)`, which answers nothing.
template <class Job>
QCoro::Task<Result<>> change(const QString& sourceId, const char* op, Job job) {
  return send(sourceId, op, Access::Write, [=](Sqlite& db) {
    job(db);
    return std::monostate();
  });
}

/// What an import comes to, and the cards if they are still to be written.
struct PreparedImport {
  ImportOutcome outcome;
  Cards cards{};
};

/// What is stored of a kind.
struct StoredList {
  QList<Category> categories;
  CatalogSignature signature;
};

/// `stored` is given for a refresh.
PreparedImport prepareImport(Result<QList<MediaItem>> items, const QList<Category>& listed,
                             const std::optional<StoredList>& stored) {
  if (!items) return {{.failure = items.failure()}};
  Cards cards = groupProviderList(*std::move(items));
  const qint64 count = cards.size();
  if (stored && count == 0) return {{ImportStatus::Empty}};
  if (stored && stored->signature.standsFor(CatalogSignature::of(cards))) {
    const auto categories = withLastKnown(listed, stored->categories, cards);
    // They tell which cards are for adults.
    if (categories && *categories == stored->categories) return {{ImportStatus::Unchanged, count}};
  }
  return {{ImportStatus::Written, count}, std::move(cards)};
}

/// The stored items, with the categories and the stamp of the same moment, grouped by today's
/// rules. None where some have lost their sellers' names: the next refresh writes these anew.
Result<std::optional<Replacement>> regrouped(const QString& path, MediaKind kind,
                                             const CardMarks& marks) {
  Replacement replacement;
  bool lacksNames = false;
  Result<QList<MediaItem>> items = readOnly(path, [&](Sqlite& db) {
    const CatalogReader catalog(db, kind);
    db.runScript("BEGIN");
    lacksNames = catalog.lacksNames();
    replacement.regroupedFrom = KindStamps(db, kind).written();
    replacement.categories = catalog.categories();
    return catalog.ungrouped();
  });
  if (!items) return items.failure();
  if (lacksNames) return std::optional<Replacement>();
  replacement.cards = Quality::dedupe(marks.filled(*std::move(items)));
  return std::optional(std::move(replacement));
}

CatalogDb::Reply<bool> regroup(QString sourceId, MediaKind kind) {
  const CatalogWorker::WriteInFlight writing;
  Result<bool> stale = co_await send(sourceId, "groupStale", Access::Read,
                                     [=](Sqlite& db) { return KindStamps(db, kind).groupStale(); });
  if (!stale || !*stale) co_return stale;

  auto fresh = co_await inBackground([=, marks = CardMarks(sourceId)] {
    return regrouped(CatalogDb::pathOf(sourceId), kind, marks);
  });
  if (!fresh) co_return fresh.failure();
  if (!*fresh) co_return false;
  if (!(*fresh)->cards.isEmpty()) co_return co_await replace(sourceId, kind, **std::move(fresh));
  co_return co_await send(sourceId, "markGrouped", Access::Read, [=](Sqlite& db) {
    KindStamps(db, kind).markGrouped();
    return false;
  });
}

/// Titles that the provider gives no category stay in those of `known` where they are stored.
QCoro::Task<Result<Replacement>> settled(QString sourceId, MediaKind kind, QList<Category> known,
                                         QList<Category> listed, Cards cards) {
  const auto strays = co_await inBackground([=] { return StrayTitles(listed, known, cards); });
  Result<QList<MediaItem>> stored = QList<MediaItem>();
  if (strays.mayBeKnown()) stored = co_await CatalogDb::ungrouped(sourceId, kind);
  if (!stored) co_return stored.failure();
  co_return co_await inBackground(
      [=, stored = *std::move(stored), cards = std::move(cards)]() mutable -> Result<Replacement> {
        if (strays.mayBeKnown()) strays.settle(listed, cards, stored);
        auto all = withLastKnown(std::move(listed), known, cards);
        if (!all) return all.failure();
        return Replacement{*std::move(all), std::move(cards)};
      });
}

/// Whether the ids of a new list mean other titles than those of the stored one: most of a sample
/// are called otherwise there, or none is there at all.
QCoro::Task<bool> hasNewIds(QString sourceId, MediaKind kind, Cards cards) {
  constexpr qsizetype sampleSize = 500;
  QHash<QString, QString> today;
  const qsizetype step = cards.size() / sampleSize + 1;
  for (qsizetype place = 0; place < cards.size(); place += step)
    today.insert(cards.at(place).item.id, cards.at(place).item.rawName());
  const auto before = co_await CatalogDb::writtenNames(sourceId, kind, today.keys());
  co_return co_await inBackground([=] {
    const auto isRenamed = [&](const QString& id) {
      const QString &last = *before.constFind(id), &now = *today.constFind(id);
      return last != now && nameKey(Quality::cleanTitle(last)) != nameKey(Quality::cleanTitle(now));
    };
    const qsizetype renamed = std::count_if(before.keyBegin(), before.keyEnd(), isRenamed);
    return 2 * renamed >= before.size();
  });
}

} // namespace

QCoro::Task<Result<>> CatalogDb::replaceAll(QString sourceId, MediaKind kind,
                                            QList<Category> categories, Cards cards) {
  const auto known = co_await catsOf(sourceId, kind);
  if (!known) co_return known.failure();
  Result<Replacement> whole =
      co_await settled(sourceId, kind, *known, categories, std::move(cards));
  if (!whole) co_return whole.failure();
  const Result<bool> written = co_await replace(sourceId, kind, *std::move(whole));
  co_return written ? Result<>() : written.failure();
}

QCoro::Task<bool> CatalogDb::isStored(QString sourceId, MediaKind kind, QList<Category> categories,
                                      Cards cards) {
  const auto stored = co_await signature(sourceId, kind);
  if (!stored || !stored->standsFor(co_await signatureOf(cards))) co_return false;
  // They tell which cards are for adults.
  const auto known = co_await catsOf(sourceId, kind);
  if (!known) co_return false;
  const auto whole = co_await settled(sourceId, kind, *known, categories, std::move(cards));
  co_return whole && whole->categories == *known;
}

QCoro::Task<ImportOutcome> CatalogDb::importFile(QString sourceId, MediaKind kind, QString filePath,
                                                 QList<Category> categories, bool refresh) {
  const auto read = [=] {
    auto items = readProviderList(filePath, kind);
    QFile::remove(filePath);
    return items;
  };
  return importRead(sourceId, kind, read, categories, refresh);
}

QCoro::Task<ImportOutcome> CatalogDb::importTitles(QString sourceId, MediaKind kind,
                                                   QList<MediaItem> titles,
                                                   QList<Category> categories, bool refresh) {
  const auto given = std::make_shared<QList<MediaItem>>(std::move(titles));
  const auto read = [given]() -> Result<QList<MediaItem>> { return std::exchange(*given, {}); };
  return importRead(sourceId, kind, read, categories, refresh);
}

QCoro::Task<ImportOutcome> CatalogDb::importRead(QString sourceId, MediaKind kind, ReadTitles read,
                                                 QList<Category> categories, bool refresh) {
  std::optional<CatalogWorker::WriteInFlight> writing(std::in_place);
  std::optional<StoredList> stored;
  if (refresh) {
    const auto known = co_await catsOf(sourceId, kind);
    stored = {known.valueOr({}), (co_await signature(sourceId, kind)).valueOr({})};
  }
  PreparedImport prepared =
      co_await inBackground([=] { return prepareImport(read(), categories, stored); });
  ImportOutcome outcome = prepared.outcome;
  if (outcome.status == ImportStatus::Written) {
    if (refresh && co_await hasNewIds(sourceId, kind, prepared.cards)) {
      writing.reset();
      co_await TitleInUse::none();
      writing.emplace();
    }
    const Result<> written =
        co_await replaceAll(sourceId, kind, categories, std::move(prepared.cards));
    if (!written) outcome = {.failure = written.failure()};
  }
  if (outcome.failure) {
    const QString& why = outcome.failure->detail;
    AppLog::add(u"prep"_qs, u"import %1 failed: %2"_qs.arg(kindName(kind), why));
    Telemetry::event(u"import_fail"_qs, {{"kind", kindName(kind)}, {"err", why.left(120)}});
  }
  co_return outcome;
}

QCoro::Task<Result<>> CatalogDb::setReleaseDates(QString sourceId, MediaKind kind,
                                                 QHash<QString, int> dates) {
  if (dates.isEmpty()) co_return Result<>();
  co_return co_await change(sourceId, "setRd",
                            [=](Sqlite& db) { CatalogWriter(db, kind).setReleaseDates(dates); });
}

QCoro::Task<bool> CatalogDb::regroupIfStale(QString sourceId) {
  if (!QFileInfo::exists(pathOf(sourceId))) co_return false;
  bool rewritten = false;
  for (const MediaKind kind : {MediaKind::vod, MediaKind::series}) {
    const Result<bool> result = co_await regroup(sourceId, kind);
    rewritten |= result.valueOr(false);
    if (!result)
      AppLog::add(u"prep"_qs,
                  u"regroup %1 failed: %2"_qs.arg(kindName(kind), result.failure().detail));
  }
  co_return rewritten;
}

CatalogDb::Reply<bool> CatalogDb::migrateFromNdjsonIfEmpty(QString sourceId, MediaKind kind) {
  return send(sourceId, "migrate", Access::Write, [=, marks = CardMarks(sourceId)](Sqlite& db) {
    const CatalogReader catalog(db, kind);
    if (catalog.hasCards()) return true;
    auto legacy = readLegacyCatalog(CatalogCache::legacyPath(sourceId, kind));
    if (!legacy) return false;
    legacy->beforeStoring = std::bind_front(&CardMarks::hide, marks);
    CatalogWriter(db, kind).adopt(std::move(*legacy));
    return catalog.hasCards();
  });
}

QCoro::Task<> CatalogDb::clear(QString sourceId) {
  std::ignore = co_await change(sourceId, "clear", &CatalogWriter::clear);
}

QCoro::Task<> CatalogDb::remove(QString sourceId) {
  noteRemoved(sourceId);
  return CatalogWorker::get().remove(pathOf(sourceId));
}
