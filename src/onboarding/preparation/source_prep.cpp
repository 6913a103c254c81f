#include "onboarding/preparation/source_prep.h"

#include "base/app_log.h"
#include "catalog/catalog_cache.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "diagnostics/telemetry.h"
#include "sources/human_error.h"
#include "store/info_cache.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

namespace {

QString preppedKey(const QString& sourceId) { return u"tavlo_prepped_"_qs + sourceId; }

} // namespace

struct SourcePrep::Run {
  QCoro::Task<> prepare();
  QCoro::Task<int> countChannels();
  QCoro::Task<int> storeTitles(MediaKind kind);
  void reach(Step step);
  void journal() const;
  void report() const;
  Millis elapsed() const { return Clock::steady() - start; }

  const Catalog catalog;
  const std::function<bool()> wanted;
  const std::function<void(const Progress&)> show;
  const Millis start = Clock::steady();
  Progress progress;
};

void SourcePrep::Run::reach(Step step) {
  progress.step = step;
  if (wanted()) show(progress);
}

QCoro::Task<> SourcePrep::Run::prepare() {
  if (!(co_await withTimeout(catalog.authenticate(), 25s)).value_or(false)) co_return;
  reach(Channels);
  if (!wanted()) co_return;
  progress.counts[0] = co_await countChannels();
  if (!wanted()) co_return;

  if (catalog.isXtream()) {
    CatalogImport::get().background(catalog.source());
    progress.inBackground = true;
  } else {
    for (const auto& [kind, step] :
         {std::pair(MediaKind::vod, Films), {MediaKind::series, Series}}) {
      reach(step);
      progress.counts[size_t(kind)] = co_await storeTitles(kind);
      if (!wanted()) co_return;
    }
  }
  reach(Finished);
  Store::get().preferences().setFlag(preppedKey(catalog.source().id), true);
  journal();
}

/// The categories are kept on the way, for the live screen's first opening.
QCoro::Task<int> SourcePrep::Run::countChannels() {
  const auto categories = (co_await within(30s, catalog.categories(MediaKind::live))).valueOr({});
  if (!wanted()) co_return -1;
  Json cached = Json::array();
  for (const Category& category : categories)
    cached.push_back({{"id", category.id}, {"name", category.name}});
  if (!cached.empty()) detach(InfoCache::write(u"livecats_"_qs + catalog.source().id, cached));

  // A portal tells no number of channels.
  if (catalog.source().type == SourceType::stalker) co_return int(categories.size());
  co_return (co_await within(45s, catalog.streamCount(wanted))).valueOr(-1);
}

QCoro::Task<int> SourcePrep::Run::storeTitles(MediaKind kind) {
  if (catalog.source().type == SourceType::stalker) co_return 0;
  const auto categories = (co_await within(30s, catalog.categories(kind))).valueOr({});
  auto cards = (co_await within(120s, catalog.catalogGroups(kind))).valueOr({});
  const int count = int(cards.size());
  if (!wanted() || count == 0) co_return 0;
  const auto written =
      co_await CatalogDb::replaceAll(catalog.source().id, kind, categories, std::move(cards));
  if (written)
    CatalogImport::get().noteWritten();
  else
    showToast(humanError(written.failure()), 8s);
  co_return written ? count : 0;
}

void SourcePrep::Run::journal() const {
  const auto [live, films, series] = progress.counts;
  const qint64 seconds = elapsed() / 1s;
  const QString rest = progress.inBackground
                           ? u"ready in %1s, films+series in the background"_qs.arg(seconds)
                           : u"vod=%1 series=%2 in %3s"_qs.arg(films).arg(series).arg(seconds);
  AppLog::add(u"prep"_qs, u"source \"%1\" live=%2 %3"_qs.arg(catalog.source().name,
                                                             QString::number(live), rest));
}

void SourcePrep::Run::report() const {
  Telemetry::event("source_prep", {{"ms", elapsed().count()},
                                   {"ok", progress.step != Login},
                                   {"type", sourceTypeName(catalog.source().type)},
                                   {"bg", progress.inBackground},
                                   {"live", progress.counts[0]},
                                   {"vod", progress.counts[1]},
                                   {"series", progress.counts[2]}});
}

QCoro::Task<bool> SourcePrep::isNeeded(QString sourceId) {
  if (Store::get().preferences().flag(preppedKey(sourceId)).value_or(false)) co_return false;
  co_return !co_await CatalogDb::hasAnyCatalog(sourceId) && !CatalogCache::hasAny(sourceId);
}

void SourcePrep::forget(const QString& sourceId) {
  Store::get().preferences().remove(preppedKey(sourceId));
}

void SourcePrep::start(const QString& sourceId) {
  const Source* source = Store::get().sources().byId(sourceId);
  if (!source) return;
  _source = *source;
  // A source that was added in the settings is prepared below them.
  if (Pages::get().names().size() <= 1) Telemetry::setScreen("source_prep");
  _slowTimer.once(15s, [this] {
    _isSlow = true;
    emit changed();
  });
  retry();
}

void SourcePrep::retry() {
  _hasFailed = false;
  show({});
  detach(run());
}

QCoro::Task<> SourcePrep::run() {
  Run run{Catalog(_source), _run.next(), [this](const Progress& progress) { show(progress); }};
  co_await run.prepare();
  run.report();
  if (!run.wanted()) co_return;
  if (run.progress.step == Login) {
    _hasFailed = true;
    emit changed();
    co_return;
  }
  // Time to read the result.
  co_await delay(900ms);
  if (run.wanted()) emit done();
}

void SourcePrep::show(const Progress& progress) {
  _progress = progress;
  std::vector<PrepRow> rows{{"live_tv", I18n::l("Chaînes TV", "Live channels")},
                            {"movie", I18n::l("Films", "Movies")},
                            {"video_library", I18n::l("Séries", "Shows")}};
  for (int row = 0; row < int(rows.size()); ++row) {
    rows[row].count = progress.counts[row];
    rows[row].working = rows[row].count < 0 && progress.step == row + Channels;
    rows[row].inBackground = progress.inBackground && row > 0;
  }
  _rows.show(std::move(rows));
  emit changed();
}
