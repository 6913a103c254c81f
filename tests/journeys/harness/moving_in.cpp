/*
 * Turns the description of a household into stored data, and the address of the peers into the
 * program's endpoints. `moveIn` writes settings, then sources, then profiles, and flushes last, so
 * that another store on the same folder can read them. A profile or a flush that fails throws
 * instead of letting the test go on.
 */
#include "journeys/harness/moving_in.h"

#include "store/store.h"
#include "support/waits.h"

Endpoints endpointsOf(const QString& address) {
  return {.backend = address + Peers::backendRoot,
          .token = Peers::backendToken(),
          .site = "https://tavlo.example",
          .logos = address,
          .weatherSearch = address,
          .weather = address,
          .subtitles = address,
          .segments = address,
          .moreSegments = address,
          .sports = address,
          .videos = address + "/trailers"};
}

Profile profileNamed(const QString& name, bool kids, const QString& pin) {
  // "Anna" gets the id "anna", so names that differ only in case would share one.
  return {.id = name.toLower(),
          .name = name,
          .kids = kids,
          .avatar = kids ? "prune" : "nova",
          .pin = Profile::hashPin(pin)};
}

void moveIn(Store& store, const Home& home) {
  Json settings = {{"onboarded", true},
                   {"diag_consent", "no"},
                   {"telemetry", false},
                   {"ask_profile", home.asksWhoIsWatching}};
  // Keys of the home win over the defaults: {"onboarded": false} gives a household that hasn't
  // finished its first run.
  settings.update(home.settings);
  for (const auto& [key, value] : settings.items())
    store.settings().set(QString::fromStdString(key), value);

  for (const Source& source : home.sources) {
    store.sources().add(source);
    if (home.isPrepared) store.preferences().setFlag("tavlo_prepped_" + source.id, true);
  }
  if (!home.sources.isEmpty()) store.sources().select(home.sources.first().id);

  for (const Profile& profile : home.profiles)
    if (!wait(store.profiles().add(profile))) throw std::runtime_error("a profile wasn't saved");
  if (home.asksWhoIsWatching)
    store.profiles().resetSelection();
  else if (!home.profiles.isEmpty())
    store.profiles().select(home.profiles.first().id);
  if (!wait(store.flush())) throw std::runtime_error("the household wasn't saved");
}
