/*
 * Joins the program's parts at start: `connectServices` ties signals of the store, the updates and
 * the page stack to the services that react to them, and `addAllPages` registers the screens by
 * name or section. The connections have no receiver object, so they last as long as the singletons
 * that send the signals. Removing a source is handled in two places, both listening to
 * `Store::sourceRemoved`. Screens are only named here, as a QML module and a type in it.
 */
#include "app/wiring.h"

#include "account/account_pages.h"
#include "ambience/ambience_pages.h"
#include "arranger/arranger_pages.h"
#include "browse/browse_pages.h"
#include "catalog/catalog.h"
#include "catalog/catalog_import.h"
#include "details/details_pages.h"
#include "diagnostics/diagnostics_pages.h"
#include "diagnostics/telemetry.h"
#include "diagnostics/usage_metrics.h"
#include "discover/discover_pages.h"
#include "downloads/downloads_pages.h"
#include "guide/guide_pages.h"
#include "guide/guide_wiring.h"
#include "home/home_pages.h"
#include "library/library_pages.h"
#include "lists/list_detail.h"
#include "multiscreen/multiscreen_pages.h"
#include "onboarding/onboarding_pages.h"
#include "onboarding/preparation/source_prep.h"
#include "playback/failure/external_player.h"
#include "player/player_pages.h"
#include "profiles/profiles_pages.h"
#include "relay/relay_switch.h"
#include "settings/settings_pages.h"
#include "shell/sections.h"
#include "shell/shell_pages.h"
#include "sources/provider_wire.h"
#include "sources/source_health.h"
#include "sports/event/match_reminders.h"
#include "statistics/statistics_pages.h"
#include "store/storage/storage_reports.h"
#include "store/store.h"
#include "taste/taste_pages.h"
#include "together/together_pages.h"
#include "trailers/trailer_viewing.h"
#include "update/update_pages.h"
#include "update/update_service.h"

#include <QDir>
#include <QGuiApplication>
#include <QProcess>
#include <QWindow>

namespace {

// Covers both sides of the moment of the call: the keys already found unreadable are read from the
// list, later ones come by the signal. So nothing is lost although other services have started
// before this runs.
void reportUnreadableData() {
  const auto report = [](const QString& key) {
    Telemetry::event("storage_unreadable", {{"key", key}});
  };
  std::ranges::for_each(StorageReports::get().unreadableKeys(), report);
  QObject::connect(&StorageReports::get(), &StorageReports::foundUnreadable, report);
}

void connectCatalog() {
  CatalogImport::removeLeftoverDownloads();
  // `discard` is a task, and a slot can't wait for it, so it is detached and runs on by itself.
  QObject::connect(&Store::get(), &Store::sourceRemoved,
                   [](const Source& source) { detach(CatalogImport::get().discard(source.id)); });
}

void connectUpdates() {
  UpdateService& updates = UpdateService::get();
  QObject::connect(&updates, &UpdateService::replied, RelaySwitch::apply);
#ifdef Q_OS_WIN
  // The updater gets its contact with the system through these hooks, and only on Windows. `exit`
  // closes the windows instead of quitting outright, so each of them gets its close event.
  updates.setUpdater({
      .temporaryFolder = QDir::tempPath(),
      .executable = QGuiApplication::applicationFilePath(),
      .startDetached =
          [](const QString& program, const QStringList& arguments) {
            // The third argument is the working folder of the new process. Windows doesn't let a
            // folder be removed or renamed while a process works in it, so the program's own
            // folder would be a bad choice here.
            return QProcess::startDetached(program, arguments, QDir::tempPath());
          },
      .exit = [] { std::ranges::for_each(QGuiApplication::topLevelWindows(), &QWindow::close); },
  });
  // Has to follow `setUpdater`, since it goes through `updater()`.
  detach(updates.updater()->cleanLeftovers());
#endif
}

} // namespace

void connectServices() {
  rememberProgramNames();
  SourceHealth::init();
  // Connected before the handler in `connectCatalog`, and Qt calls slots in the order of
  // connection: the catalog and the preparation forget the source first, then its import is
  // discarded.
  QObject::connect(&Store::get(), &Store::sourceRemoved, [](const Source& source) {
    Catalog::forget(source.id);
    SourcePrep::forget(source.id);
  });
  connectCatalog();
  ExternalPlayer::removeLeftover();
  startAccountServices();
  connectGuideFiles();
  connectUpdates();
  MatchReminders::restore();
  reportUnreadableData();
  // Each opened screen is recorded together with the one before it, which `Telemetry` looks up by
  // the new screen's name.
  QObject::connect(&Pages::get(), &Pages::screenOpened, [](const QString& name) {
    ScreenOpens::record(name, Telemetry::screenBefore(name));
  });
}

// The first argument of `pages.add` is the name that callers give to `Pages::push`, such as
// "downloads" or "category_organizer", so a rename has to be made on both sides. Sections go by
// `SectionId` instead.
void addAllPages() {
  Pages& pages = Pages::get();
  pages.add("waiting", "Tavlo.App", "WaitingScreen");
  addDiagnosticsPages(pages);
  addUpdatePages(pages);
  addAccountPages(pages);
  addAmbiencePages(pages);
  addPlayerPages(pages);
  addDownloadsPages(pages);
  addGuidePages(pages);
  addArrangerPages(pages);
  addTrailerPages(pages);
  addTastePages(pages);
  addListsPages(pages);
  addDetailsPages(pages);
  addBrowsePages(pages);
  Sections::add(SectionId::films, "Tavlo.Browse", "FilmsScreen");
  Sections::add(SectionId::series, "Tavlo.Browse", "SeriesScreen");
  Sections::add(SectionId::live, "Tavlo.Live", "LiveScreen");
  addStatisticsPages(pages);
  addTogetherPages(pages);
  addMultiscreenPages(pages);
  // Stands beside `addMultiscreenPages`, not in place of it: the section's own screen is
  // registered apart from that folder's pages.
  Sections::add(SectionId::multiscreen, "Tavlo.Multiscreen", "MultiscreenScreen");
  addDiscoverPages(pages);
  addLibraryPages(pages);
  Sections::add(SectionId::search, "Tavlo.Search", "SearchScreen");
  Sections::add(SectionId::suggestions, "Tavlo.Discover", "DiscoveryScreen");
  Sections::add(SectionId::favoris, "Tavlo.Library", "LibraryScreen");
  addHomePages(pages);
  Sections::add(SectionId::sports, "Tavlo.Sports", "SportsScreen");
  pages.add("sport_event", "Tavlo.Sports", "SportEventScreen");
  Sections::add(SectionId::home, "Tavlo.Home", "HomeScreen");
  addShellPages(pages);
  addProfilesPages(pages);
  addSettingsPages(pages);
  addOnboardingPages(pages);
}
