#include "settings/help/system_status.h"

#include "backend/backend.h"
#include "base/app_log.h"
#include "base/endpoints.h"
#include "catalog/catalog_db.h"
#include "diagnostics/telemetry.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

#include <QClipboard>
#include <QGuiApplication>

namespace {

constexpr int journalLines = 120;

} // namespace

SystemStatus::SystemStatus(QObject* parent)
    : QObject(parent), _journal(AppLog::tail(journalLines).join(u'\n')) {
  if (_journal.isEmpty()) _journal = I18n::l("(vide)", "(empty)");
  show();
  _everySecond.every(1s, [this] { show(); });
  if (Endpoints::get().hasBackend()) detach(measureBackend());
  if (const auto source = Store::get().sources().current()) detach(countCatalog(*source));
}

bool SystemStatus::hasSupport() { return Endpoints::get().hasBackend(); }

void SystemStatus::copyJournal() const {
  QGuiApplication::clipboard()->setText(u"Tavlo %1 · %2\n%3"_qs.arg(
      Telemetry::appVersion(), QSysInfo::productType(), AppLog::dump(journalLines)));
  showToast(I18n::l("Journal copié", "Journal copied"));
}

QCoro::Task<> SystemStatus::measureBackend() {
  const auto alive = _life.now();
  const Millis start = Clock::steady();
  const auto response = co_await Http::send(Backend::request("/changelog", 8s));
  if (!alive()) co_return;
  _backend = response && response->status < 500 ? u"%1 ms"_qs.arg((Clock::steady() - start).count())
                                                : I18n::l("injoignable", "unreachable");
  show();
}

QCoro::Task<> SystemStatus::countCatalog(Source source) {
  const auto alive = _life.now();
  QList<int> sums;
  for (const MediaKind kind : {MediaKind::vod, MediaKind::series, MediaKind::live}) {
    const auto count = co_await CatalogDb::count(source.id, kind, Audience::unrestricted(),
                                                 {.excludeAdult = false});
    if (!alive() || !count) co_return;
    sums << *count;
  }
  _catalog =
      I18n::counted(sums[0], I18n::l("%1 film", "%1 film"), I18n::l("%1 films", "%1 films")) +
      " · " +
      I18n::counted(sums[1], I18n::l("%1 série", "%1 show"), I18n::l("%1 séries", "%1 shows"));
  // Only a playlist's channels are stored; "0 channels" would be untrue of any other source.
  if (sums[2] > 0)
    _catalog += " · " + I18n::counted(sums[2], I18n::l("%1 chaîne", "%1 channel"),
                                      I18n::l("%1 chaînes", "%1 channels"));
  show();
}

void SystemStatus::show() {
  const auto source = Store::get().sources().current();
  std::vector<StatusRow> rows{
      {"info", I18n::l("Version", "Version"), Telemetry::appVersion()},
      {"memory", I18n::l("Plateforme", "Platform"),
       QSysInfo::productType() + " · " + QSysInfo::prettyProductName().trimmed()}};
  if (Endpoints::get().hasBackend())
    rows.push_back({"cloud", I18n::l("Serveur Tavlo", "Tavlo backend"), _backend});
  rows.push_back({"dns", I18n::l("Source active", "Active source"),
                  source ? Store::get().sources().labelOf(*source) : I18n::l("aucune", "none")});
  if (!_catalog.isEmpty())
    rows.push_back({"video_library", I18n::l("Catalogue local", "Local catalog"), _catalog});
  rows.push_back(
      {"timer", I18n::l("Session", "Session"), u"%1 s"_qs.arg((Clock::steady() - _openedAt) / 1s)});
  _rows.show(std::move(rows));
}
