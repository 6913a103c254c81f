/*
 * Looks up a source's subscription and the age of its local catalog, and words both as a few
 * lines. followSource() clears the old answers and starts two independent loads, each of which
 * emits changed() when it ends, so the text fills in step by step. Both loads hold a token of the
 * current turn, and an answer that arrives after the source has changed is dropped.
 */
#include "onboarding/manage/source_standing.h"

#include "catalog/catalog.h"
#include "catalog/catalog_cache.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "onboarding/manage/source_words.h"
#include "store/store.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"

SourceStanding::SourceStanding(QObject* parent) : QObject(parent) {
  // A finished write changes only the catalog's date, so the account is not asked for again.
  connect(&CatalogImport::get(), &CatalogImport::writtenChanged, this,
          [this] { detach(loadCatalogDate()); });
  connect(&Store::get(), &Store::sourcesChanged, this, &SourceStanding::followSource);
}

void SourceStanding::setSourceId(const QString& sourceId) {
  _sourceId = sourceId;
  followSource();
}

/// Asks again once the source has a new login.
void SourceStanding::followSource() {
  const Source* source = Store::get().sources().byId(_sourceId);
  // The whole source is compared with the one last checked. The store's signal also comes for
  // changes to other sources, and those must not start a new check.
  if (!source || _checked == *source) return;
  _checked = *source;
  // Ends the turn before the new loads begin, so that a late answer for the previous login cannot
  // overwrite theirs.
  _source.end();
  _isChecking = true;
  _account.reset();
  _catalogDate.reset();
  emit changed();
  detach(loadAccount());
  detach(loadCatalogDate());
}

QCoro::Task<> SourceStanding::loadAccount() {
  const auto wanted = _source.now();
  auto account = co_await Catalog(*_checked).accountInfo();
  if (!wanted()) co_return;
  // An empty answer is stored too; with _isChecking off, status() then says that the state is
  // unverified.
  _account = std::move(account);
  _isChecking = false;
  emit changed();
}

QCoro::Task<> SourceStanding::loadCatalogDate() {
  const auto wanted = _source.now();
  const auto written = co_await CatalogDb::lastWritten(_sourceId);
  if (!wanted()) co_return;
  // The database's date comes first, and the cache is asked only when the database has none.
  _catalogDate = written ? written : CatalogCache::lastRefresh(_sourceId);
  emit changed();
}

QString SourceStanding::status() const {
  if (_isChecking) return I18n::l("Vérification…", "Checking…");
  if (!_account)
    return I18n::l("État non vérifié · utilise « Tester cette source »",
                   "Status unverified · use “Test this source”");
  // Case is ignored, so "Active" passes; another value leads to the advice to check.
  return json::text(json::at(*_account, "status")).toLower() == u"active"
             ? I18n::l("Abonnement actif", "Subscription active")
             : I18n::l("Abonnement à vérifier", "Check subscription");
}

QString SourceStanding::text() const {
  QStringList lines{status(),
                    Format::labelled(I18n::l("Catalogue local", "Local catalog"),
                                     _catalogDate ? Format::date(*_catalogDate)
                                                  : I18n::l("date inconnue", "date unknown"))};
  const qint64 end = _account ? json::integer(json::at(*_account, "exp_date")).value_or(0) : 0;
  constexpr qint64 year10000 = 253'402'300'800;
  // A missing or zero end date adds no line, and neither does one from the year 10000 on. The
  // value is read as seconds since 1970, so 1'700'000'000 gets a line.
  if (end > 0 && end < year10000)
    lines += Format::labelled(I18n::l("Expiration", "Expires"),
                              Format::date(QDateTime::fromSecsSinceEpoch(end)));
  return lines.join(u'\n');
}
