#pragma once

#include "peers/services/backend_service.h"
#include "peers/services/portal.h"

/// The backend's copy of the portal's films and series, always complete. A fault on
/// "/stalker/catalog" plays one that is still being built, or a backend that has none.
class PortalCatalog final : public BackendService {
public:
  PortalCatalog(const DemoProvider& provider, const Portal& portal)
      : BackendService({"/stalker/catalog"}), _provider(provider), _portal(portal) {}

private:
  ServedReply reply(const QString&, const ServedRequest& request) override {
    if (!request.query("portal").startsWith(_provider.address) ||
        request.query("mac") != Portal::mac)
      return ServedReply::empty(502);
    const bool series = request.query("kind") == "series";
    QJsonArray items;
    if (_portal.isOriginal() && !series)
      for (const auto& film : _portal.originalFilms(0)) items.append(film);
    else if (!_portal.isOriginal())
      for (const auto& title : series ? _provider.household.series : _provider.household.films)
        items.append(_portal.titleRow(title, series));
    return jsonReply({{"status", "ready"}, {"items", items}});
  }

  const DemoProvider& _provider;
  const Portal& _portal;
};
