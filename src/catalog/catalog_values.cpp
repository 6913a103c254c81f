#include "catalog/catalog_values.h"

#include "media/catalog_keys.h"
#include "sources/human_error.h"
#include "ui/texts/i18n.h"

RowLanguage currentRowLanguage() {
  switch (I18n::lang()) {
  case AppLang::fr: return RowLanguage::French;
  case AppLang::en: return RowLanguage::English;
  default: return RowLanguage::Any;
  }
}

CatalogSignature CatalogSignature::of(const Cards& cards) {
  CatalogSignature signature;
  for (const auto& [item, versions] : cards)
    signature.add(item.id, item.name, addedTs(item.raw), versions.size() > 1);
  return signature;
}

void CatalogSignature::add(const QString& id, const QString& name, qint64 added,
                           bool severalVersions) {
  ++count;
  // Hashed together: else two cards could swap their titles unnoticed.
  hash ^= qHash(added, qHash(name, qHash(id)));
  hasVersions |= severalVersions;
}

QString ImportOutcome::sentence() const {
  if (account == Connection::Refused || account == Connection::Blocked ||
      account == Connection::Expired)
    return sentenceFor(*account, SourceType::xtream);
  return failure ? humanError(*failure) : QString();
}
