#include "store/personal/guide_addresses.h"

#include "store/personal/keys.h"

QString GuideAddresses::of(const QString& sourceId) const {
  const Source* source = _home.sources.byId(sourceId);
  if (!source) return {};
  const QString key = keys::guideAddress(sourceId);
  const QString stored = _home.settings.text(key);
  return CredentialMarks(*source).fill(
      CredentialVault::isSealed(stored) ? _home.vault.unseal(key, stored).valueOr({}) : stored);
}

Result<> GuideAddresses::set(const QString& sourceId, const QString& address) {
  const Source* source = _home.sources.byId(sourceId);
  if (!source) return Failure(Failure::NotFound, "no such source");
  const QString key = keys::guideAddress(sourceId);
  const QString marked = CredentialMarks(*source).hide(address);
  const auto stored = CredentialMarks::showsLogin(marked) ? _home.vault.seal(key, marked) : marked;
  if (!stored) return stored.failure();
  _home.settings.set(key, address.isEmpty() ? Json() : Json(*stored));
  return {};
}
