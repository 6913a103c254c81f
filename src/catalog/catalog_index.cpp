#include "catalog/catalog_index.h"

#include "base/pattern.h"
#include "catalog/catalog_db.h"
#include "media/title_text.h"

namespace {

/// None also when the catalog can't be asked.
QCoro::Task<std::optional<VariantGroup>> find(QString sourceId, Audience audience,
                                              CatalogIndex::Wanted entry,
                                              std::optional<MediaKind> kind) {
  entry.titles.removeDuplicates();
  entry.titles.removeAll(QString());
  for (const QString& title : std::as_const(entry.titles)) {
    const auto card = co_await CatalogDb::findByClean(sourceId, audience, title, entry.year, kind);
    if (card && *card) co_return *card;
  }
  co_return std::nullopt;
}

} // namespace

bool LangGuard::ok(const QString& title) {
  static const Pattern french(uR"(\b(FR|VFF?|TRUEFRENCH|FRENCH|MULTI)\b)", Pattern::IgnoreCase);
  static const Pattern english(uR"(\b(EN|ENG|ENGLISH|VO|MULTI)\b)", Pattern::IgnoreCase);
  static const Pattern leadingTag(uR"(^\s*\|?\s*([A-Z]{2,3})\s*(\||[-–]))");
  static const QStringList languageTags =
      u"EN ENG US UK GB TR AR DE GER IT ES SPA LAT PT BR NL PL RU RO SE SWE NO DK FI GR GRE HU CZ "
      u"SK BG SR HR AL MK BS IN HI TA TE ML PK UR CN ZH KR KO JP JA VN TH ID MY PH IR FA IL HE UA "
      u"AZ KU AF SO ET FR VF VFF"_qs.split(u' ');
  const RowLanguage language = currentRowLanguage();
  if (language == RowLanguage::Any) return true;
  if ((language == RowLanguage::French ? french : english).test(title)) return true;
  const QString upper = TitleText::withPlainSigns(title).toUpper();
  return !languageTags.contains(leadingTag.match(upper).view(1));
}

QCoro::Task<QList<CatalogIndex::Available>> CatalogIndex::available(QString sourceId,
                                                                    Audience audience,
                                                                    QList<Wanted> list,
                                                                    std::optional<MediaKind> kind) {
  QList<Available> found;
  QSet<QString> metIds;
  // All at once: each answer arrives between two frames, which take their time on a busy home.
  std::vector<QCoro::Task<std::optional<VariantGroup>>> asked;
  for (const Wanted& entry : std::as_const(list))
    asked.push_back(find(sourceId, audience, entry, kind));
  for (qsizetype place = 0; place < list.size(); ++place) {
    auto card = co_await std::move(asked[place]);
    if (!card || metIds.contains(card->item.id)) continue;
    metIds << card->item.id;
    if (LangGuard::ok(card->item.name)) found << Available{std::move(*card), place};
  }
  co_return found;
}

QCoro::Task<> CatalogIndex::ensureLoaded(QString sourceId) {
  for (const MediaKind kind : {MediaKind::vod, MediaKind::series})
    std::ignore = co_await CatalogDb::migrateFromNdjsonIfEmpty(sourceId, kind);
}
