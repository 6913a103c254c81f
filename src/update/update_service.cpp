/*
 * Asks the backend for the current version and sorts the answer into a newer build, nothing new or
 * a failure. `check` does the asking and passes usable replies on through `replied`;
 * `checkAndTell` wraps it for a person and ends in a toast or the update's page.
 */
#include "update/update_service.h"

#include "base/address.h"
#include "base/app_info.h"
#include "base/endpoints.h"
#include "base/http.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

UpdateService& UpdateService::get() {
  static auto* const instance = new UpdateService;
  return *instance;
}

bool UpdateService::canUpdate() const { return _updater && Endpoints::get().hasBackend(); }

QCoro::Task<Result<std::optional<UpdateInfo>>> UpdateService::check(QString token) {
  // Without the access token: a build whose token was withdrawn must still find its successor.
  HttpRequest request{.url = Address::withQuery(Endpoints::get().backend + "/app/version",
                                                {{"platform", AppInfo::platform}}),
                      .timeout = 8s,
                      .backendRoots = true};
  if (!token.isEmpty()) {
    request.headers.append({"X-User", token.toUtf8()});
    // No redirect is followed with this header, so the token isn't carried on to another address.
    request.mostRedirects = 0;
  }
  const auto response = co_await Http::fetch(request);
  if (!response) co_return response.failure();

  // A body that isn't JSON becomes null, which holds no version and so ends as Unreadable.
  const Json reply = response->json().value_or(Json());
  std::optional<UpdateInfo> info = UpdateInfo::fromJson(reply);
  if (!info) co_return Failure(Failure::Unreadable, "no version in the reply");
  // Comes before the comparison of builds, so listeners get the switches even when nothing is
  // newer.
  emit replied(reply);
  if (!_updater || info->build <= AppInfo::buildNumber()) info.reset();
  co_return info;
}

QCoro::Task<> UpdateService::checkAndTell(QString token) {
  // A second request during the first returns silently, so one answer appears.
  if (std::exchange(_isTelling, true)) co_return;
  const auto found = co_await check(token);
  _isTelling = false;
  if (!found)
    showToast(I18n::l("Impossible de chercher une mise à jour pour le moment.",
                      "Could not check for an update right now."));
  else if (!*found)
    showToast(I18n::l("Tavlo est à jour.", "Tavlo is up to date."));
  else
    Pages::get().push("windows_update", {{"info", QVariant::fromValue(**found)}});
}
