#include "taste/friends/recommendations.h"

#include "backend/backend.h"
#include "base/pattern.h"
#include "catalog/catalog_db.h"
#include "media/catalog_keys.h"
#include "media/episode_item.h"
#include "media/quality.h"
#include "store/store.h"

namespace {

constexpr qsizetype mostReceived = 14;

QString seriesKeyOf(const QString& name) {
  return normTitle(Quality::displayTitle(name, {}, true));
}

} // namespace

std::optional<Reco> Reco::fromJson(const Json& entry) {
  const Json& id = json::at(entry, "id");
  const QString title = json::text(json::at(entry, "title")).trimmed();
  const QString kind = json::text(json::at(entry, "kind"));
  if (!id.is_number() || title.isEmpty()) return std::nullopt;
  return Reco{json::integer(id).value_or(0), json::text(json::at(entry, "from")).trimmed(), title,
              json::text(json::at(entry, "year")),
              kind.isEmpty() ? std::nullopt : std::optional(kindFromName(kind))};
}

QCoro::Task<QList<Recommendations::Received>> Recommendations::forHome(QString token,
                                                                       QString sourceId,
                                                                       Audience audience,
                                                                       QList<WatchEntry> history) {
  QList<Received> received;
  const auto inbox = co_await Backend::recoInbox(token);
  for (const Json& entry : inbox) {
    const auto reco = Reco::fromJson(entry);
    if (!reco) continue;
    const auto card =
        (co_await CatalogDb::findByClean(sourceId, audience, reco->title, reco->year, reco->kind))
            .valueOr({});
    if (!card) continue;
    const auto isIt = [&card](const Received& it) { return it.card.item.isSameTitle(card->item); };
    if (watchedIn(history, card->item) || Store::get().history().hasFinished(card->item))
      co_await Backend::recoDismiss(token, reco->id);
    else if (std::ranges::none_of(received, isIt))
      received.append({*reco, *card});
    if (received.size() == mostReceived) break;
  }
  co_return received;
}

bool Recommendations::watchedIn(const QList<WatchEntry>& history, const MediaItem& item) {
  const QString series = seriesKeyOf(item.name);
  return std::ranges::any_of(history, [&](const WatchEntry& entry) {
    if (entry.kind != item.kind) return false;
    if (item.kind != MediaKind::series) return entry.id == item.id && entry.isFinished();
    return !series.isEmpty() && seriesKeyOf(EpisodeItem::seriesName(entry.title)) == series;
  });
}

QCoro::Task<bool> Recommendations::send(QString token, MediaItem item, QString senderName,
                                        QString email) {
  return Backend::recoSend(token, {{"to", email.trimmed().toLower()},
                                   {"title", Quality::cleanTitle(item.name)},
                                   {"year", Quality::yearOf(item)},
                                   {"kind", item.kind == MediaKind::series ? "series" : "vod"},
                                   {"from", senderName}});
}

bool Recommendations::validEmail(const QString& text) {
  static const Pattern address(uR"(^[^@\s]+@[^@\s]+\.[^@\s]+$)");
  return address.test(text.trimmed());
}
