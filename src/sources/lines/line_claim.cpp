/*
 * Holds the rules for comparing claims to a provider's connections: which use yields to which,
 * which account an address belongs to, and when two claims mean the same stream.
 */
#include "sources/lines/line_claim.h"

#include "base/address.h"
#include "store/store.h"

#include <QUrl>

namespace {

QString serverOf(const QString& url) {
  const QUrl parsed(url);
  // With the default port written out, an http address without a port equals the same one with
  // port 80.
  return u"%1:%2"_qs.arg(parsed.host()).arg(parsed.port(parsed.scheme() == u"https" ? 443 : 80));
}

} // namespace

QString nameOf(LineUse use) {
  // Indexed by the enum's value, so the order must follow LineUse.
  static const QString names[] = {"prefetch", "download",     "preview", "cell",
                                  "viewer",   "other player", "cast",    "recording"};
  return names[size_t(use)];
}

bool yieldsTo(LineUse holder, LineUse taker) {
  using enum LineUse;
  switch (holder) {
  case Prefetch:
  case Download: return taker > holder;
  // A preview yields to another preview, but a download not to another download.
  case Preview: return taker >= holder;
  case Cell:
  case Viewer: return taker == Viewer;
  case OtherPlayer:
  case Cast:
  case Recording: break;
  }
  return false;
}

LineAccount LineAccount::of(const Source& source) { return {source.syncKey()}; }

LineAccount LineAccount::ofAddress(const QString& url) {
  const QString server = serverOf(url);
  for (const Source& source : Store::get().sources().all()) {
    const auto isInPath = [&](const QString& user) { return url.contains(u'/' + user + u'/'); };
    // Tells apart several logins on one server, by the user between slashes, plain or encoded.
    const bool isItsLogin = !source.buildsAddresses() || isInPath(source.user) ||
                            isInPath(Address::encoded(source.user));
    if (isItsLogin && serverOf(source.url) == server) return of(source);
  }
  return {server};
}

bool LineClaim::isSameStream(const LineClaim& other) const {
  return (!stream.isEmpty() && stream == other.stream) || (!item.isEmpty() && item == other.item);
}
