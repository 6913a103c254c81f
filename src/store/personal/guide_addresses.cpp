#include "store/personal/guide_addresses.h"

QString GuideAddresses::of(const QString& sourceId) const {
  const Source* source = _household.sources.byId(sourceId);
  if (!source) return {};
  const auto key = setting::guideAddress.of(sourceId);
  const QString stored = _household.settings.get(key);
  return CredentialMarks(*source).fill(CredentialVault::isSealed(stored)
                                           ? _household.vault.unseal(key.name, stored).valueOr({})
                                           : stored);
}

Result<> GuideAddresses::set(const QString& sourceId, const QString& address) {
  const Source* source = _household.sources.byId(sourceId);
  if (!source) return Failure(Failure::NotFound, "no such source");
  const auto key = setting::guideAddress.of(sourceId);
  const QString marked = CredentialMarks(*source).hide(address);
  const auto stored =
      CredentialMarks::showsLogin(marked) ? _household.vault.seal(key.name, marked) : marked;
  if (!stored) return stored.failure();
  _household.settings.set(key.name, address.isEmpty() ? Json() : Json(*stored));
  return {};
}
