#include "catalog/catalog_db.h"

#include "base/files.h"
#include "catalog/database/card_marks.h"
#include "catalog/database/card_reader.h"
#include "catalog/database/catalog_reader.h"
#include "catalog/database/catalog_request.h"
#include "media/catalog_keys.h"
#include "media/kept_title.h"
#include "media/quality.h"
#include "store/title_ids.h"

#include <QFileInfo>
#include <ranges>

using namespace CatalogRequest;

namespace {

/// Asks `question(CatalogReader)` of one kind.
template <class Question>
auto ask(const QString& sourceId, MediaKind kind, const char* op, Question question) {
  return send(sourceId, op, Access::Read,
              [=](Sqlite& db) { return question(CatalogReader(db, kind)); });
}

/// Asks `question(CardReader)` of one kind.
template <class Question>
auto askForCards(const QString& sourceId, MediaKind kind, const Audience& audience, const char* op,
                 Question question) {
  return send(sourceId, op, Access::Read, [=, marks = CardMarks(sourceId)](Sqlite& db) {
    return marks.filled(question(CardReader(db, kind, audience.in(sourceId))));
  });
}

/// Looks into a file without making the worker switch to it.
template <class Job> auto probe(const QString& path, const char* op, Job job) {
  return CatalogWorker::get().call(op, Access::Read, [=] { return readOnly(path, job); });
}

/// Runs `job(Sqlite&)` beside the worker; gives `none` for a source without a catalog.
template <class T, class Job>
CatalogDb::Reply<T> askBeside(const QString& sourceId, const char* op, T none, Job job) {
  return CatalogWorker::get().callBeside(op, [=, path = CatalogDb::pathOf(sourceId)] {
    return QFileInfo::exists(path) ? readOnly(path, job) : Result(none);
  });
}

/// Asks `question(CardReader)` of one kind: a search looks at every title, and those in several
/// catalogs run at the same time.
template <class Question>
CatalogDb::Reply<Cards> searchIn(const QString& sourceId, MediaKind kind, const Audience& audience,
                                 Question question) {
  return askBeside(sourceId, "search", Cards(), [=, marks = CardMarks(sourceId)](Sqlite& db) {
    return marks.filled(question(CardReader(db, kind, audience.in(sourceId))));
  });
}

/// Where several fit, it can't be told which one it is. But films of one name and one known year
/// are one, of which some versions are spelled differently.
std::optional<VariantGroup> theOnly(Cards cards) {
  // The 0 keeps the article: "Un Prince" isn't "Le Prince", nor is "Che (2)" "Che (1)".
  const auto wholeName = [](const MediaItem& film) { return normTitle(u'0' + film.name); };
  const auto isFirst = [&](const VariantGroup& card) {
    const MediaItem& first = cards.first().item;
    const QString year = Quality::yearOf(first);
    return first.kind == MediaKind::vod && card.item.kind == first.kind && !year.isEmpty() &&
           Quality::yearOf(card.item) == year && wholeName(card.item) == wholeName(first);
  };
  if (cards.isEmpty() || !std::ranges::all_of(cards | std::views::drop(1), isFirst))
    return std::nullopt;
  return cards.takeFirst();
}

void judge(Sqlite& db, MediaKind kind, const Audience& audience, const QList<MediaItem>& kept,
           QList<Standing>& standings) {
  if (!std::ranges::count(kept, kind, &MediaItem::kind)) return;
  const CardReader seen(db, kind, audience);
  const CardReader all(db, kind, Audience::unrestricted());
  const auto isShown = [&](const VariantGroup& card) {
    return seen.groupOf(card.item.id).has_value();
  };
  for (qsizetype place = 0; place < kept.size(); ++place) {
    if (kept.at(place).kind != kind) continue;
    const Cards cards = all.cardsOf(kept.at(place));
    if (!cards.isEmpty())
      standings[place] = std::ranges::all_of(cards, isShown) ? Standing::Shown : Standing::Refused;
  }
}

/// The version whose name is written as when the title was kept, and of several the one under `id`;
/// empty without one. The history has that name with more behind it.
QString idOfVersion(const VariantGroup& card, const MediaItem& kept, const QString& id) {
  const MediaItem* best = nullptr;
  const auto rankOf = [&](const MediaItem& version) {
    return std::pair(version.rawName().size(), version.id == id);
  };
  for (const MediaItem& version : card.versions) {
    const QString written = version.rawName();
    const bool isIt =
        written == kept.rawName() || (!kept.raw.has("name") && kept.name.startsWith(written));
    if (isIt && (!best || rankOf(*best) < rankOf(version))) best = &version;
  }
  return best ? best->id : QString();
}

/// Where the id bears another name, the own one may stand elsewhere. Half a list may lack a title
/// whose namesake it has: so where the id is nobody's, only one that is written alike will do.
QString idToday(const CardReader& list, MediaItem kept, const QString& last, IdsToday& today) {
  const auto orElse = [](const QString& id, const QString& other) {
    return id.isEmpty() ? other : id;
  };
  const QString first = TitleIds::plainId(kept.id);
  const QString none = TitleIds::idOfNone(kept.id);
  const auto owner = list.groupOf(last);
  const bool isThere = owner && KeptTitle::isStill(*owner, kept);
  // Where all ids have gone up by one, it is another version's.
  if (const auto card = list.groupOf(first); card && KeptTitle::isStill(*card, kept)) {
    ++(isThere || !owner ? today.stayed : today.moved);
    return kept.raw.has("name") ? orElse(idOfVersion(*card, kept, first), first) : first;
  }
  if (isThere) {
    ++today.stayed;
    return orElse(idOfVersion(*owner, kept, last), last);
  }
  const QString keptId = std::exchange(kept.id, {});
  if (const auto found = theOnly(list.cardsOf(kept))) {
    const QString id = idOfVersion(*found, kept, last);
    const QString year = Quality::yearOf(kept);
    const bool isSurely =
        !kept.raw.has("name") && !year.isEmpty() && year == Quality::yearOf(found->item);
    if (owner || !id.isEmpty() || isSurely) {
      // It may only be written otherwise: "Spider-Man" for "Spiderman".
      const auto isLast = [&](const MediaItem& version) { return version.id == last; };
      if (owner) ++(std::ranges::any_of(found->versions, isLast) ? today.stayed : today.moved);
      return orElse(id, found->item.id);
    }
  }
  today.unlisted << keptId;
  if (owner) ++today.renamed;
  return owner && !Quality::mayBeOfOneYear(*owner, kept) ? none : last;
}

template <class T> QCoro::Task<T> orNothing(CatalogDb::Reply<T> reply) {
  Result<T> answer = co_await std::move(reply);
  co_return std::move(answer).valueOr({});
}

} // namespace

QString CatalogDb::pathOf(const QString& sourceId) {
  return Paths::data(u"catalog_%1.db"_qs.arg(Files::safeName(sourceId)));
}

CatalogDb::Reply<Cards> CatalogDb::page(QString sourceId, MediaKind kind, Audience audience,
                                        PageQuery query) {
  if (query.catId) audience = audience.includingHidden();
  const auto page = [=](const CardReader& catalog) { return catalog.page(query); };
  return query.query.isEmpty() ? askForCards(sourceId, kind, audience, "page", page)
                               : searchIn(sourceId, kind, audience, page);
}

CatalogDb::Reply<int> CatalogDb::count(QString sourceId, MediaKind kind, Audience audience,
                                       PageQuery query) {
  if (query.catId) audience = audience.includingHidden();
  return send(sourceId, "count", Access::Read,
              [=](Sqlite& db) { return CardReader(db, kind, audience.in(sourceId)).count(query); });
}

CatalogDb::Reply<CuratedRows> CatalogDb::curated(QString sourceId, MediaKind kind,
                                                 Audience audience, int limit,
                                                 RowLanguage language) {
  return askForCards(sourceId, kind, audience, "curated",
                     [=](const auto& catalog) { return catalog.curated(language, limit); });
}

CatalogDb::Reply<Cards> CatalogDb::latest(QString sourceId, MediaKind kind, Audience audience,
                                          RowLanguage language) {
  return askForCards(sourceId, kind, audience, "latest",
                     [=](const auto& catalog) { return catalog.latest(language, 20); });
}

QCoro::Task<Cards> CatalogDb::seasonal(QString sourceId, MediaKind kind, Audience audience,
                                       SeasonalQuery query, RowLanguage language) {
  return orNothing(askForCards(sourceId, kind, audience, "seasonal", [=](const auto& catalog) {
    return catalog.seasonal(query, language);
  }));
}

CatalogDb::Reply<Cards> CatalogDb::titled(QString sourceId, Audience audience, QString title,
                                          QString year, std::optional<MediaKind> kind) {
  const MediaItem wanted{.name = title, .raw = Json{{"year", year}}};
  co_return co_await send(
      sourceId, "find", Access::Read, [=, marks = CardMarks(sourceId)](Sqlite& db) {
        return marks.filled(CardReader::called(db, audience.in(sourceId), wanted, kind));
      });
}

CatalogDb::Reply<std::optional<VariantGroup>>
CatalogDb::findByClean(QString sourceId, Audience audience, QString title, QString year,
                       std::optional<MediaKind> kind) {
  Result<Cards> cards = co_await titled(sourceId, audience, title, year, kind);
  if (!cards) co_return cards.failure();
  co_return cards->isEmpty() ? std::nullopt : std::optional(cards->takeFirst());
}

QCoro::Task<std::optional<VariantGroup>> CatalogDb::groupOf(QString sourceId, Audience audience,
                                                            QString versionId, MediaKind kind) {
  const Audience viewer = audience.in(sourceId).includingHidden();
  return orNothing(askBeside(sourceId, "groupOf", std::optional<VariantGroup>(),
                             [=, marks = CardMarks(sourceId)](Sqlite& db) {
                               return marks.filled(CardReader(db, kind, viewer).groupOf(versionId));
                             }));
}

QCoro::Task<std::optional<VariantGroup>> CatalogDb::cardOf(QString sourceId, Audience audience,
                                                           MediaItem kept) {
  const Audience viewer = audience.in(sourceId).includingHidden();
  return orNothing(askBeside(
      sourceId, "cardOf", std::optional<VariantGroup>(),
      [kept, viewer, marks = CardMarks(sourceId)](Sqlite& db) {
        // First which one it is, and then whether the viewer may see it: not the other way round.
        auto card = theOnly(CardReader(db, kept.kind, Audience::unrestricted()).cardsOf(kept));
        if (card && viewer.isRestricted())
          card = CardReader(db, kept.kind, viewer).groupOf(card->item.id);
        return marks.filled(card);
      }));
}

QCoro::Task<std::optional<MediaItem>> CatalogDb::itemToday(QString sourceId, Audience audience,
                                                           MediaItem kept) {
  const auto card = co_await cardOf(sourceId, audience, kept);
  if (card) co_return card->item.allIds().contains(kept.id) ? kept : card->item;
  // It may be of a catalog that isn't stored.
  if (co_await groupOf(sourceId, audience, kept.id, kept.kind)) co_return std::nullopt;
  co_return kept;
}

CatalogDb::Reply<IdsToday> CatalogDb::idsToday(QString sourceId, MediaKind kind,
                                               QList<MediaItem> kept,
                                               QHash<QString, QString> last) {
  return askBeside(sourceId, "idsToday", IdsToday(), [=](Sqlite& db) {
    const CardReader list(db, kind, Audience::unrestricted());
    IdsToday today;
    for (const MediaItem& title : kept) {
      const QString before = last.value(title.id, TitleIds::plainId(title.id));
      today.ids.insert(title.id, idToday(list, title, before, today));
    }
    return today;
  });
}

QCoro::Task<QHash<QString, QString>> CatalogDb::writtenNames(QString sourceId, MediaKind kind,
                                                             QStringList ids) {
  return orNothing(askBeside(sourceId, "written", QHash<QString, QString>(), [=](Sqlite& db) {
    const CardReader list(db, kind, Audience::unrestricted());
    QHash<QString, QString> names;
    for (const QString& id : ids)
      if (const auto card = list.groupOf(id))
        for (const MediaItem& version : card->versions)
          if (version.id == id) names.insert(id, version.rawName());
    return names;
  }));
}

QCoro::Task<QHash<QString, QString>> CatalogDb::namesWithoutMark(QString sourceId,
                                                                 QSet<QString> formerNames) {
  return orNothing(
      askBeside(sourceId, "withoutMark", QHash<QString, QString>(), [formerNames](Sqlite& db) {
        const CardReader films(db, MediaKind::vod, Audience::unrestricted());
        QHash<QString, QString> today;
        for (const QString& former : formerNames)
          if (const auto card = films.withoutMark(former))
            today.insert(former, Quality::cleanTitle(card->item.name));
        return today;
      }));
}

QCoro::Task<MediaItem> CatalogDb::withYear(QString sourceId, MediaItem kept) {
  if (!Quality::yearOf(kept).isEmpty()) co_return kept;
  const auto card = co_await cardOf(sourceId, Audience::unrestricted(), kept);
  if (card && card->item.allIds().contains(kept.id))
    kept.raw.setText("year", Quality::yearOf(card->item));
  co_return kept;
}

CatalogDb::Reply<QList<Standing>> CatalogDb::standingsOf(QString sourceId, Audience audience,
                                                         QList<MediaItem> kept) {
  const QList<Standing> unknown(kept.size());
  return askBeside(sourceId, "standings", unknown,
                   [=, viewer = audience.in(sourceId).includingHidden()](Sqlite& db) {
                     QList<Standing> standings = unknown;
                     for (const MediaKind kind : {MediaKind::vod, MediaKind::series})
                       judge(db, kind, viewer, kept, standings);
                     return standings;
                   });
}

CatalogDb::Reply<QList<SourcedCard>> CatalogDb::searchOthers(QStringList sourceIds, MediaKind kind,
                                                             Audience audience, QString query,
                                                             int limit) {
  if (query.isEmpty()) co_return QList<SourcedCard>();
  std::vector<Reply<Cards>> searches;
  for (const QString& id : std::as_const(sourceIds))
    searches.push_back(searchIn(id, kind, audience, [=](const CardReader& catalog) {
      return catalog.search(query, limit);
    }));
  QList<SourcedCard> found;
  for (qsizetype place = 0; place < sourceIds.size(); ++place)
    for (const VariantGroup& card : (co_await std::move(searches[place])).valueOr({}))
      found << SourcedCard{sourceIds[place], card};
  co_return found;
}

QCoro::Task<QHash<QString, QString>> CatalogDb::coversOf(QString sourceId, MediaKind kind,
                                                         QStringList cardIds) {
  if (cardIds.isEmpty() || !QFileInfo::exists(pathOf(sourceId)))
    co_return QHash<QString, QString>();
  co_return co_await orNothing(
      ask(sourceId, kind, "covers", [=, marks = CardMarks(sourceId)](const auto& catalog) {
        QHash<QString, QString> covers = catalog.covers(cardIds);
        for (QString& cover : covers) cover = marks.filled(cover);
        return covers;
      }));
}

CatalogDb::Reply<QList<MediaItem>> CatalogDb::ungrouped(QString sourceId, MediaKind kind) {
  return ask(sourceId, kind, "ungrouped", [marks = CardMarks(sourceId)](const auto& catalog) {
    return marks.filled(catalog.ungrouped());
  });
}

CatalogDb::Reply<QHash<QString, int>> CatalogDb::counts(QString sourceId, MediaKind kind) {
  return ask(sourceId, kind, "counts", [](const auto& catalog) { return catalog.counts(); });
}

CatalogDb::Reply<QList<Category>> CatalogDb::catsOf(QString sourceId, MediaKind kind) {
  return ask(sourceId, kind, "cats", [](const auto& catalog) { return catalog.categories(); });
}

CatalogDb::Reply<CatalogSignature> CatalogDb::signature(QString sourceId, MediaKind kind) {
  return ask(sourceId, kind, "sig", [](const auto& catalog) { return catalog.signature(); });
}

QCoro::Task<CatalogSignature> CatalogDb::signatureOf(Cards cards) {
  return inBackground([cards = std::move(cards)] { return CatalogSignature::of(cards); });
}

QCoro::Task<bool> CatalogDb::hasCatalog(QString sourceId, MediaKind kind) {
  const QString path = pathOf(sourceId);
  if (!QFileInfo::exists(path)) co_return false;
  const Result<bool> hasCards = co_await CatalogWorker::get().call("hasAt", Access::Read, [=] {
    Sqlite db(path, Sqlite::Mode::ReadOnly);
    const Result<bool> found = db.outcome(CatalogReader(db, kind).hasCards());
    return db.isDamaged() ? Result(false) : found;
  });
  if (hasCards) co_return bool(*hasCards);
  // A file that can't be read for the moment is taken for a catalog if it is large enough for one.
  constexpr qint64 largestEmptyFile = 8192;
  if (hasCards.failure().kind == Failure::Timeout) co_return false;
  co_return QFileInfo(path).size() > largestEmptyFile;
}

QCoro::Task<bool> CatalogDb::hasAnyCatalog(QString sourceId) {
  if (co_await hasCatalog(sourceId, MediaKind::vod)) co_return true;
  co_return co_await hasCatalog(sourceId, MediaKind::series);
}

QCoro::Task<std::optional<QDateTime>> CatalogDb::lastWritten(QString sourceId) {
  const QString path = pathOf(sourceId);
  if (!QFileInfo::exists(path)) co_return std::nullopt;
  const qint64 ms = co_await orNothing(probe(path, "writtenAt", &KindStamps::lastWrittenMs));
  co_return ms > 0 ? std::optional(QDateTime::fromMSecsSinceEpoch(ms)) : std::nullopt;
}
