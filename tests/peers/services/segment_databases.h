#pragma once

#include "peers/services/service.h"

/// The two public databases of intros and recaps. The first knows the intro of every episode, after
/// a span that can't be one; the second knows a recap of the second episode of each season.
class SegmentDatabases final : public Service {
public:
  std::optional<ServedReply> answer(const ServedRequest& request, HttpCall&) override {
    const bool first = request.path() == "/v3/media";
    if (!first && request.path() != "/segments") return std::nullopt;
    const int episode = request.query("episode").toInt();
    if (request.query(first ? "tmdb_id" : "imdb_id").isEmpty() ||
        request.query("season").isEmpty() || episode < 1)
      return ServedReply::empty(400);

    if (first) return jsonReply({{"intro", QJsonArray{span(0, 900), span(4000, 12000)}}});
    if (episode != 2) return ServedReply::empty(404);
    return jsonReply({{"intro", QJsonValue::Null}, {"recap", span(QJsonValue::Null, 4000)}});
  }

private:
  static QJsonObject span(const QJsonValue& start, int end) {
    return {{"start_ms", start}, {"end_ms", end}};
  }
};
