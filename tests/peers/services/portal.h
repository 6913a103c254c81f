#pragma once

#include <QHash>
#include <QSet>

#include "peers/services/streams.h"

/// A Stalker-style portal. It answers on one path only, wants a known MAC address in the cookie, a
/// Referer and the newest token, pages its lists, and hands out streams through links. A link
/// opens its stream once; after that it serves only the middle of a film, as a seek needs.
class Portal final : public Service {
public:
  static constexpr auto mac = "00:1A:79:5E:C4:27";

  Portal(const DemoProvider& provider, Streams& streams) : _provider(provider), _streams(streams) {}

  std::optional<ServedReply> answer(const ServedRequest& request, HttpCall& call) override;

  QJsonObject titleRow(const DemoHousehold::Title& title, bool series) const;

  void setPath(const QString& path) { _path = path; }
  void expireToken(PortalRefusal how);
  void setLinksSingleUse(bool singleUse) { _linksSingleUse = singleUse; }

private:
  ServedReply refusal() const;
  /// The "js" member of the reply.
  QJsonValue perform(const ServedRequest& request);
  QJsonObject channels(int genre, std::optional<int> page) const;
  QJsonObject titles(bool series, int category, int page) const;
  QJsonObject seasons(int seriesId, int page) const;
  QJsonObject guideDay(int channelId, QDate date, int page) const;
  [[nodiscard]] QJsonObject createLink(const ServedRequest& request);
  std::optional<Streams::Wanted> wantedBy(const ServedRequest& request) const;

  const DemoProvider& _provider;
  Streams& _streams;
  QString _path = "/server/load.php";
  QByteArray _token;
  PortalRefusal _refusal = PortalRefusal::Status;
  QHash<QString, Streams::Wanted> _links;
  QSet<QString> _usedLinks;
  bool _linksSingleUse = true;
};
