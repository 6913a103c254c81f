/*
 * Keeps viewers ordered by points, takes reports of watched titles, and answers with the whole
 * table or one device's standing. A report adds or updates a viewer and sorts the list again, so a
 * rank is simply a place in it.
 */
#include "peers/services/leaderboard.h"

#include <QJsonArray>

ServedReply Leaderboard::reply(const QString& path, const ServedRequest& request) {
  if (path == "/rank/report" && request.method == "POST")
    return count(QJsonDocument::fromJson(request.body).object());
  const QString device = request.query("device_id");
  if (device.isEmpty()) return ServedReply::empty(400);
  if (path == "/rank/me") return standingOf(device);
  if (path != "/rank/leaderboard") return ServedReply::empty(404);
  QJsonArray top;
  for (const Viewer& viewer : _viewers)
    top << QJsonObject{
        {"name", viewer.name}, {"points", viewer.points()}, {"me", viewer.device == device}};
  return jsonReply({{"top", top}});
}

ServedReply Leaderboard::count(const QJsonObject& report) {
  const QString device = report["device_id"].toString();
  const QString kind = report["kind"].toString();
  const QString title = report["title"].toString();
  if (device.isEmpty() || title.isEmpty() || (kind != "movie" && kind != "episode"))
    return ServedReply::empty(400);
  auto viewer = std::ranges::find(_viewers, device, &Viewer::device);
  if (viewer == _viewers.end()) viewer = _viewers.insert(_viewers.cend(), {device, {}});
  viewer->name = report["name"].toString();
  // Films and episodes share one set of titles, so a repeated title adds nothing, whichever kind
  // it is reported as.
  if (!viewer->counted.contains(title)) ++(kind == "movie" ? viewer->movies : viewer->episodes);
  viewer->counted << title;
  // Read before the sort, after which the iterator may stand at another viewer.
  const int points = viewer->points();
  // Equal points keep their order: on the starting table, a new device with one episode has 5
  // points like Ines and ranks seventh, behind her.
  std::ranges::stable_sort(_viewers, std::greater(), &Viewer::points);
  return jsonReply({{"points", points}});
}

ServedReply Leaderboard::standingOf(const QString& device) const {
  const auto viewer = std::ranges::find(_viewers, device, &Viewer::device);
  if (viewer == _viewers.end()) return jsonReply({{"total", _viewers.size()}});
  return jsonReply({{"points", viewer->points()},
                    {"movies", viewer->movies},
                    {"episodes", viewer->episodes},
                    {"rank", int(viewer - _viewers.begin()) + 1},
                    {"total", _viewers.size()}});
}
