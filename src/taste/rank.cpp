#include "taste/rank.h"

#include "backend/backend.h"
#include "media/quality.h"
#include "store/store.h"
#include "ui/texts/i18n.h"

#include <QUrl>

namespace {

constexpr Millis rankTimeout = 10s;

QList<RankLevel> rankLevels() {
  return {
      {0, I18n::l("Nouveau venu", "Newcomer"), "🎬"},
      {50, I18n::l("Spectateur", "Viewer"), "🍿"},
      {150, I18n::l("Habitué", "Regular"), "🎟️"},
      {300, I18n::l("Cinéphile", "Film buff"), "🎞️"},
      {500, I18n::l("Marathonien", "Marathoner"), "🛋️"},
      {800, I18n::l("Critique", "Critic"), "🎭"},
      {1200, I18n::l("Collectionneur", "Collector"), "📀"},
      {1700, I18n::l("Encyclopédie", "Encyclopedia"), "🧠"},
      {2300, I18n::l("Projectionniste", "Projectionist"), "📽️"},
      {3000, I18n::l("Réalisateur", "Director"), "🎥"},
      {4000, I18n::l("Producteur", "Producer"), "💰"},
      {5000, I18n::l("Légende du 7ᵉ art", "Screen legend"), "👑"},
  };
}

QCoro::Task<std::optional<Json>> askRank(HttpRequest request) {
  const auto reply = co_await Http::fetch(request);
  const auto body = reply ? reply->json() : std::nullopt;
  co_return body && body->is_object() ? body : std::nullopt;
}

HttpRequest aboutDevice(const QString& path, const QString& deviceId) {
  return Backend::request(path + "?device_id=" + QUrl::toPercentEncoding(deviceId), rankTimeout);
}

/// None for a member that is there and is no number.
std::optional<int> countIn(const Json& object, const char* key, std::optional<int> absent = 0) {
  const Json& value = json::at(object, key);
  if (value.is_null()) return absent;
  if (!value.is_number()) return std::nullopt;
  return int(json::integer(value).value_or(0));
}

} // namespace

void Rank::reportFinished(const MediaItem& title, bool isEpisode) {
  Store& store = Store::get();
  if (title.kind == MediaKind::live || store.device().id.isEmpty() ||
      !store.display().rankReporting())
    return;
  const Profile* profile = store.profiles().current();
  detach(report(store.device().id, isEpisode ? "episode" : "movie",
                profile ? profile->name : QString(), Quality::cleanTitle(title.name)));
}

QCoro::Task<std::optional<int>> Rank::report(QString deviceId, QString kind, QString name,
                                             QString title) {
  const Json body{{"device_id", deviceId}, {"kind", kind}, {"title", title}, {"name", name}};
  const auto reply = co_await askRank(Backend::post("/rank/report", body, rankTimeout));
  co_return reply ? countIn(*reply, "points", std::nullopt) : std::nullopt;
}

QCoro::Task<std::optional<QList<RankRow>>> Rank::leaderboard(QString deviceId) {
  const auto reply = co_await askRank(aboutDevice("/rank/leaderboard", deviceId));
  if (!reply) co_return std::nullopt;
  const Json& top = json::at(*reply, "top");
  if (!top.is_null() && !top.is_array()) co_return std::nullopt;
  QList<RankRow> rows;
  for (const Json& row : json::array(top)) {
    if (!row.is_object()) continue;
    const auto points = countIn(row, "points");
    if (!points) co_return std::nullopt;
    rows.append({json::text(json::at(row, "name"), I18n::l("Anonyme", "Anonymous")), *points,
                 json::boolean(json::at(row, "me"))});
  }
  co_return rows;
}

QCoro::Task<std::optional<RankMe>> Rank::me(QString deviceId) {
  const auto reply = co_await askRank(aboutDevice("/rank/me", deviceId));
  if (!reply) co_return std::nullopt;
  RankMe own;
  for (const auto& [key, count] : {std::pair{"points", &own.points},
                                   {"movies", &own.movies},
                                   {"episodes", &own.episodes},
                                   {"rank", &own.rank},
                                   {"total", &own.total}}) {
    const auto told = countIn(*reply, key, *count);
    if (!told) co_return std::nullopt;
    *count = *told;
  }
  co_return own;
}

Rank::Standing Rank::levelFor(int points) {
  const auto levels = rankLevels();
  const auto next =
      std::ranges::upper_bound(levels, std::max(points, 0), {}, &RankLevel::minPoints);
  const RankLevel& level = *std::prev(next);
  if (next == levels.end()) return {level};
  return {level, *next,
          std::max(0.0, double(points - level.minPoints) / (next->minPoints - level.minPoints))};
}
