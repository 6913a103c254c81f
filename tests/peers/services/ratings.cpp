/*
 * Takes votes by POST and sums them up together with invented ones. Votes live in `_stars` only,
 * so they last as long as the object.
 */
#include "peers/services/ratings.h"

#include "peers/household/dice.h"

ServedReply Ratings::reply(const QString& path, const ServedRequest& request) {
  if (path == "/ratings") {
    QJsonObject all;
    for (const QString& title : request.query("titles").split(u',', Qt::SkipEmptyParts))
      if (const auto known = summary(title); !known.isEmpty()) all[title] = known;
    return jsonReply(all);
  }
  if (path != "/rating" || request.method != "POST") return ServedReply::empty(404);

  const auto vote = QJsonDocument::fromJson(request.body).object();
  const QString title = vote["title"].toString().toLower(); // as it is asked for
  const QString profile = vote["profile"].toString();
  const int stars = vote["stars"].toInt();
  if (title.isEmpty() || profile.isEmpty() || stars < 1 || stars > 5)
    return ServedReply::empty(400);
  // A second vote of the same profile replaces its first.
  _stars[title][profile] = stars;
  return jsonReply(summary(title));
}

QJsonObject Ratings::summary(const QString& title) const {
  Dice dice(title);
  int count = dice.oneIn(3) ? 0 : dice.between(2, 24);
  // Ten strangers at 3.5 make a sum of 35; a user's 5 then gives 40 / 11, about 3.64.
  int sum = qRound(count * dice.real(2.8, 4.8));
  for (const int stars : _stars.value(title)) {
    ++count;
    sum += stars;
  }
  // Returning here also avoids dividing by zero.
  if (count == 0) return {};
  return {{"avg", double(sum) / count}, {"count", count}};
}
