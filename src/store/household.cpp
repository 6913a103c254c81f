#include "store/household.h"

#include "store/personal/keys.h"
#include "store/personal/upkeep.h"

Household::Household(Preferences& prefs, CredentialVault& vault, StoreEvents& events)
    : prefs(prefs), vault(vault), events(events), secure(vault, prefs),
      settings(prefs, secure, events), tombstones(prefs, secure),
      sources(prefs, secure, tombstones, events), profiles(prefs, settings, tombstones, events) {
  QObject::connect(&events, &StoreEvents::sourceRemoved, &_listener,
                   [this](const Source& source) { Upkeep::forgetSource(*this, source.id); });
  QObject::connect(&events, &StoreEvents::profileRemoved, &_listener,
                   [this](const QString& id) { Upkeep::forgetProfile(*this, id); });
}

QCoro::Task<> Household::load() {
  auto reading = prefs.load();
  co_await vault.open();
  co_await std::move(reading);
  co_await settings.load();
  co_await tombstones.load();
  co_await sources.load();
  profiles.load();
  Upkeep::migrate(*this);
}

QString Household::key(QLatin1StringView subject, const QString& sourceId) const {
  return Keys::of(subject, sourceId, profiles.currentId());
}

QString Household::profileKey(QLatin1StringView subject) const {
  return Keys::of(subject, profiles.currentId());
}

QStringList Household::tombKeys(Tomb::Area area, const Source& source,
                                const MediaItem& title) const {
  QStringList keys;
  for (const QString& id : titleIds.idsOnAllDevices(source.id, title))
    keys += Tomb::title(area, source, profiles.currentId(), title.kind, id);
  return keys;
}

void Household::bury(Tomb::Area area, const Source& source, const MediaItem& title,
                     const std::function<bool(const Source&)>& has, qint64 changedAt) {
  const bool isShared = std::ranges::any_of(sources.all(), [&](const Source& other) {
    return Tomb::areNeighbours(source, other) && has(other);
  });
  for (const QString& id : titleIds.idsOnAllDevices(source.id, title)) {
    const QStringList keys = Tomb::title(area, source, profiles.currentId(), title.kind, id);
    tombstones.bury(isShared ? keys.last() : keys.first(), changedAt);
  }
}

Household::Stamp Household::stamp() const {
  return {prefs.revision(), settings.revision(), sources.revision(), profiles.currentId()};
}

Household::Stamp Household::stamp(const QString& key) const {
  return {prefs.revision(key), titleIds.revision(), sources.revision(), key};
}
