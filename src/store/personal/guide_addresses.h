#pragma once

#include "store/household.h"

/// The address of each source's XMLTV guide. The source's login is stored as marks; an address with
/// a login of its own is sealed as a whole.
class GuideAddresses {
public:
  explicit GuideAddresses(Household& home) : _household(home) {}

  /// Ready to be fetched; empty when there is none.
  QString of(const QString& sourceId) const;
  /// An empty address takes it away. Fails when it can't be sealed.
  Result<> set(const QString& sourceId, const QString& address);

private:
  Household& _household;
};
