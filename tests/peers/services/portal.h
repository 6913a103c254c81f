#pragma once

#include <QHash>
#include <QSet>

#include "peers/services/streams.h"

/// A Stalker-style portal. It answers on one path only, wants a known MAC address in the cookie, a
/// Referer and the newest token, pages its lists, and hands out streams through links. A link
/// opens its stream once; after that it serves only the middle of a film, as a seek needs.
/// `PortalKind` has what differs between those that are in use. All ids are those that its
/// customers have to use.
class Portal final : public Service {
public:
  static constexpr auto mac = "00:1A:79:5E:C4:27";

  Portal(const DemoProvider& provider, Streams& streams, const PanelIds& ids, PortalKind kind);

  std::optional<ServedReply> answer(const ServedRequest& request, HttpCall& call) override;

  QJsonObject titleRow(const DemoHousehold::Title& title, bool series) const;
  /// Of a category, or with 0 of all.
  QList<QJsonObject> originalFilms(int category) const;

  bool isOriginal() const { return _kind != PortalKind::Panel; }
  void setPath(const QString& path) { _path = path; }
  /// Every other row of each list is missing.
  void setHalved(bool isHalved) { _isHalved = isHalved; }
  void expireToken(PortalRefusal how);
  void setLinksSingleUse(bool singleUse) { _linksSingleUse = singleUse; }

private:
  /// Where the streams lie that need no link.
  static constexpr QLatin1String openAddresses{"/open/"};

  bool hasFiles() const { return _kind == PortalKind::OriginalWithFiles; }
  int idOf(const auto& item) const { return _ids.of(item.id); }
  // By their ids here; null without one.
  const DemoHousehold::Channel* channel(int id) const;
  const DemoHousehold::Title* film(int id) const;
  const DemoHousehold::Title* oneSeries(int id) const;

  /// Those of a category, or with 0 all.
  template <class Item> QList<const Item*> listed(const QList<Item>& items, int category) const;

  ServedReply refusal() const;
  /// The "js" member of the reply.
  QJsonValue perform(const ServedRequest& request);
  QJsonObject channels(int genre, std::optional<int> page) const;
  QJsonObject titles(bool series, int category, int page) const;
  QJsonObject seasons(int seriesId, int page) const;
  /// What lies below a title, a season or an episode.
  QList<QJsonObject> rowsBelow(int titleId, int seasonId, int episodeId) const;
  QJsonObject guideDay(int channelId, QDate date, int page) const;
  [[nodiscard]] QJsonObject createLink(const ServedRequest& request);
  QString openAddressOf(int id, const QString& extension) const;
  std::optional<Streams::Wanted> wantedBy(const ServedRequest& request) const;
  std::optional<Streams::Wanted> fileNumbered(qint64 id) const;

  const DemoProvider& _provider;
  Streams& _streams;
  const PanelIds& _ids;
  const PortalKind _kind;
  QString _path;
  QByteArray _token;
  PortalRefusal _refusal = PortalRefusal::Nothing;
  QHash<QString, Streams::Wanted> _links;
  QSet<QString> _usedLinks;
  bool _linksSingleUse = true;
  bool _isHalved = false;
};
