/*
 * Prepares a newly added source: signs in, counts its channels, then counts or imports its films
 * and series while three rows show the progress. Each attempt is a Run with its own Progress,
 * which passes copies to SourcePrep::show() as long as its turn lasts. retry() begins a new turn,
 * so an earlier run can no longer touch the screen. A finished run sets a flag for the source,
 * which isNeeded() reads on later openings.
 */
#include "onboarding/preparation/source_prep.h"

#include "base/app_log.h"
#include "catalog/catalog_cache.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "diagnostics/telemetry.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

namespace {

// prepare() sets this flag, isNeeded() reads it and forget() removes it, so all three have to
// build the key here.
QString preppedKey(const QString& sourceId) { return u"tavlo_prepped_"_qs + sourceId; }

// Tells a server that gave no answer from one that refused, which get different titles and
// explanations.
bool isSilent(const Connection& connection) {
  return connection == Connection::Unreachable || connection == Connection::NoAnswer;
}

/// What a panel does wrong may pass by the next import; a full disk waits for its owner.
QCoro::Task<> tellOfAFullDisk(CatalogImport::Both imports) {
  // Stops at the first storage failure, so a disk that is full for both imports gives one toast.
  // This runs detached and may outlast the Run, which is why it holds only its own copy of the
  // imports.
  for (const Pending<ImportOutcome>& import : {imports.films, imports.series}) {
    const ImportOutcome outcome = co_await import;
    if (outcome.failure && outcome.failure->kind == Failure::Storage)
      co_return showToast(outcome.sentence(), 8s);
  }
}

} // namespace

// The state of one attempt, kept in the frame of SourcePrep::run() until prepare() and the report
// are through.
struct SourcePrep::Run {
  // The kind also serves as index into Progress::counts, where films have to be 1 and series 2,
  // after the live channels at 0.
  static constexpr std::pair<MediaKind, Step> titleSteps[] = {{MediaKind::vod, Films},
                                                              {MediaKind::series, Series}};

  QCoro::Task<> prepare();
  QCoro::Task<Connection> signIn();
  QCoro::Task<int> countChannels();
  QCoro::Task<> countPortalTitles();
  QCoro::Task<> awaitImport(CatalogImport::Both imports);
  void reach(Step step);
  void journal() const;
  void report() const;
  Millis elapsed() const { return Clock::steady() - start; }

  // run() fills this and the next two members by position, so their order must stay as it is.
  const Catalog catalog;
  const std::function<bool()> wanted;
  const std::function<void(const Progress&)> show;
  const Millis start = Clock::steady();
  Progress progress;
};

// The step is recorded even for an unwanted run, but shown only for a wanted one.
void SourcePrep::Run::reach(Step step) {
  progress.step = step;
  if (wanted()) show(progress);
}

QCoro::Task<> SourcePrep::Run::prepare() {
  progress.connection = co_await signIn();
  if (!wanted()) co_return;
  // Goes back to Login even if signIn() had already reached Channels, as happens when the
  // categories are refused.
  if (progress.connection != Connection::Works) co_return reach(Login);
  // A failed count is -1 and does not stop the preparation.
  progress.counts[0] = co_await countChannels();
  if (!wanted()) co_return;

  // A source that cannot list everything at once only has its titles counted here. The others are
  // imported, and when the source describes its titles the screen does not wait for that import.
  if (!catalog.source().listsAtOnce()) {
    co_await countPortalTitles();
  } else {
    const auto imports = CatalogImport::get().background(catalog.source());
    progress.inBackground = catalog.source().describesTitles();
    if (progress.inBackground)
      detach(tellOfAFullDisk(imports));
    else
      co_await awaitImport(imports);
  }
  if (!wanted()) co_return;
  reach(Finished);
  // Set only at the very end, so an attempt that failed or was left does not mark the source as
  // prepared.
  Store::get().preferences().setFlag(preppedKey(catalog.source().id), true);
  journal();
}

/// Ends with the live categories, which are kept for the live screen's first opening: most portals
/// hand a token to anybody, and refuse a stranger only there.
QCoro::Task<Connection> SourcePrep::Run::signIn() {
  const auto login = (co_await withTimeout(catalog.signIn(), 25s)).value_or(Connection::NoAnswer);
  if (login != Connection::Works || !wanted()) co_return login;
  reach(Channels);
  const auto categories = co_await within(30s, catalog.categories(MediaKind::live));
  // Only a refusal overrules the login. A timeout or another failure of the categories still
  // counts as a working connection.
  if (!categories && categories.failure().kind == Failure::Refused)
    co_return connectionOf(categories.failure());
  co_return Connection::Works;
}

// Gives -1 when the answer fails or takes over 45 seconds. Sources that list at once are asked for
// the count alone; for the others the channel list is fetched and measured.
QCoro::Task<int> SourcePrep::Run::countChannels() {
  if (catalog.source().listsAtOnce())
    co_return (co_await within(45s, catalog.streamCount(wanted))).valueOr(-1);
  const auto channels =
      co_await within(45s, catalog.streams(MediaKind::live, Audience::unrestricted()));
  co_return channels ? int(channels->size()) : -1;
}

QCoro::Task<> SourcePrep::Run::countPortalTitles() {
  for (const auto& [kind, step] : titleSteps) {
    if (!wanted()) co_return;
    reach(step);
    // One page is enough, since it carries the total for the whole kind.
    const auto page = co_await withTimeout(catalog.stalkerFirstPage(kind, {}), 30s);
    progress.counts[size_t(kind)] = page.value_or(PortalFirstPage()).total;
  }
}

/// The import has a life of its own: it goes on when the screen is left.
QCoro::Task<> SourcePrep::Run::awaitImport(CatalogImport::Both imports) {
  // Both imports are already running; films are merely awaited first, so series that finish
  // earlier show their count only after the films.
  for (const auto& [kind, step] : titleSteps) {
    reach(step);
    const auto import = kind == MediaKind::vod ? imports.films : imports.series;
    const ImportOutcome outcome = co_await import;
    if (outcome.failure && wanted()) showToast(outcome.sentence(), 8s);
    progress.counts[size_t(kind)] = outcome.failure ? -1 : int(outcome.n);
  }
}

void SourcePrep::Run::journal() const {
  const auto [live, films, series] = progress.counts;
  // Whole seconds, rounded down: 12'900 ms gives 12.
  const qint64 seconds = elapsed() / 1s;
  const QString rest = progress.inBackground
                           ? u"ready in %1s, films+series in the background"_qs.arg(seconds)
                           : u"vod=%1 series=%2 in %3s"_qs.arg(films).arg(series).arg(seconds);
  AppLog::add(u"prep"_qs,
              u"source %1 live=%2 %3"_qs.arg(catalog.source().id, QString::number(live), rest));
}

// Sent after each attempt, including failed and abandoned ones, whereas journal() writes only
// about finished ones.
void SourcePrep::Run::report() const {
  Telemetry::event("source_prep", {{"ms", elapsed().count()},
                                   {"ok", progress.connection == Connection::Works},
                                   {"type", sourceTypeName(catalog.source().type)},
                                   {"bg", progress.inBackground},
                                   {"live", progress.counts[0]},
                                   {"vod", progress.counts[1]},
                                   {"series", progress.counts[2]}});
}

QCoro::Task<bool> SourcePrep::isNeeded(QString sourceId) {
  if (Store::get().preferences().flag(preppedKey(sourceId)).value_or(false)) co_return false;
  // The cache is asked only when the database holds no catalog; finding one in either place makes
  // the preparation unnecessary.
  co_return !co_await CatalogDb::hasAnyCatalog(sourceId) && !CatalogCache::hasAny(sourceId);
}

// Drops only the flag: while a catalog is still stored, isNeeded() goes on answering no.
void SourcePrep::forget(const QString& sourceId) {
  Store::get().preferences().remove(preppedKey(sourceId));
}

void SourcePrep::start(const QString& sourceId) {
  const Source* source = Store::get().sources().byId(sourceId);
  if (!source) return;
  _source = *source;
  // A source that was added in the settings is prepared below them.
  if (Pages::get().names().size() <= 1) Telemetry::setScreen("source_prep");
  // Started here and not in retry(), so the 15 seconds count from the first attempt.
  _slowTimer.once(15s, [this] {
    _isSlow = true;
    emit changed();
  });
  retry();
}

QString SourcePrep::title() const {
  // The failed case has to be settled first, since the connection is dereferenced below and has no
  // value before the sign-in has ended.
  if (!hasFailed())
    return I18n::l("Préparation de « %1 »", "Preparing “%1”")
        .arg(Store::get().sources().labelOf(_source));
  return isSilent(*_progress.connection) ? I18n::l("Source injoignable", "Source unreachable")
                                         : I18n::l("Source indisponible", "Source unavailable");
}

QString SourcePrep::explanation() const {
  if (!hasFailed())
    return I18n::l("Première ouverture sur cet appareil : ta bibliothèque se construit une bonne "
                   "fois — ensuite tout s'ouvre instantanément.",
                   "First open on this device: your library is built once — everything opens "
                   "instantly afterwards.");
  if (!isSilent(*_progress.connection)) return sentenceFor(*_progress.connection, _source.type);
  return I18n::l("Le serveur de ta source ne répond pas. Tu peux réessayer ou entrer quand même — "
                 "le catalogue se chargera plus tard.",
                 "Your source's server is not answering. Retry, or enter anyway — the catalog will "
                 "load later.");
}

void SourcePrep::retry() {
  // Clears the old rows before the new run can show its own progress.
  show({});
  detach(run());
}

void SourcePrep::skip() {
  // Relies on the order of the steps. prepare() does not wait between starting the import and
  // reaching Films or Finished, so an earlier step means that no import was started by this run.
  // One is then begun here, so that the catalog still loads after the user has gone in.
  const bool importHasBegun = _progress.step >= Films;
  if (!importHasBegun && _source.listsAtOnce()) CatalogImport::get().background(_source);
  stop();
  emit done();
}

QCoro::Task<> SourcePrep::run() {
  Run run{Catalog(_source), _run.next(), [this](const Progress& progress) { show(progress); }};
  co_await run.prepare();
  run.report();
  if (run.progress.step != Finished) co_return;
  // Time to read the result.
  co_await delay(900ms);
  // Asked again after the pause, during which the user may have skipped or retried.
  if (run.wanted()) emit done();
}

void SourcePrep::show(const Progress& progress) {
  _progress = progress;
  std::vector<PrepRow> rows{{"live_tv", I18n::l("Chaînes TV", "Live channels")},
                            {"movie", I18n::l("Films", "Movies")},
                            {"video_library", I18n::l("Séries", "Shows")}};
  for (int row = 0; row < int(rows.size()); ++row) {
    rows[row].count = progress.counts[row];
    // Row numbers, counts and steps run in parallel, so Channels, Films and Series must follow one
    // another. With step Films and counts 812, -1, -1, only row 1 is working: row 0 has its number
    // and row 2 waits for its step.
    rows[row].working = rows[row].count < 0 && progress.step == row + Channels;
    rows[row].inBackground = progress.inBackground && row > 0;
  }
  _rows.show(std::move(rows));
  emit changed();
}
