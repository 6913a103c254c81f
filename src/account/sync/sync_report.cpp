/*
 * Turns the outcome of a sync into telemetry events built from counts, flags and an error's type.
 * The pull report sets the cloud document beside the merge outcome and the local store, so the two
 * sides can be compared in one event. Two flags in the object let the first pull and the first
 * failed push through; failed merges use no such state and go to the log as well.
 */
#include "account/sync/sync_report.h"

#include "base/app_log.h"
#include "diagnostics/telemetry.h"
#include "store/store.h"

void SyncReport::pulled(const Json& document, const CloudMerge::Outcome& outcome) {
  // The profile is tested first: without a current one the exchange doesn't run, so the flag stays
  // unset and a later pull can still be reported.
  if (!_store.profiles().current() || std::exchange(_hasToldOfPull, true)) return;
  const QString viewer = _store.profiles().currentId();
  const Json& profiles = json::array(json::at(document, "profiles"));
  const Json& histories = json::at(document, "history_by_profile");
  // The flat history list counts only where history_by_profile is no object, so a document that
  // has both isn't counted twice.
  size_t entries = histories.is_object() ? 0 : json::array(json::at(document, "history")).size();
  for (const Json& history : json::object(histories)) entries += json::array(history).size();
  const auto isViewer = [&](const Json& it) { return json::text(json::at(it, "id")) == viewer; };

  Telemetry::event("sync_pull",
                   {{"cloud_profiles", profiles.size()},
                    {"local_profiles", _store.profiles().all().size()},
                    {"active_in_cloud", json::object(histories).contains(viewer.toStdString())},
                    {"active_listed", std::ranges::any_of(profiles, isViewer)},
                    {"hist_cloud", entries},
                    {"hist_active_cloud", json::array(json::at(histories, viewer)).size()},
                    {"hist_routed", outcome.historyRouted},
                    {"hist_skipped_host", outcome.historySkipped},
                    {"hist_active_local", _store.history().entries().size()},
                    {"resume_local", _store.history().continueWatchingAll().size()},
                    {"cloud_sources", json::array(json::at(document, "sources")).size()},
                    {"local_sources", _store.sources().all().size()},
                    {"has_current", _store.sources().current() != nullptr}});
}

void SyncReport::pushFailed() {
  // The exchange returns the old value and sets the flag at once, so the first call goes on and
  // later ones stop here.
  if (std::exchange(_hasToldOfPush, true)) return;
  Telemetry::event("sync_push_fail", {{"sources", _store.sources().all().size()},
                                      {"profiles", _store.profiles().all().size()}});
}

void SyncReport::mergeFailed(const std::exception& error) {
  // Not what it says, which may quote the document.
  const QString type = QString::fromLatin1(typeid(error).name());
  AppLog::add("sync", "merge failed: " + type);
  Telemetry::event("sync_merge_fail", {{"error", type}});
}
