#include "media/media_meta.h"

#include "base/pattern.h"
#include "media/html_entities.h"

namespace {

/// The first of these members that holds a text. Providers write "N/A" for nothing.
QString textOf(const Json& info, std::initializer_list<const char*> keys) {
  for (const char* key : keys) {
    const Json& value = json::at(info, key);
    if (value.is_structured()) continue;
    const QString text = withoutEntities(json::text(value)).trimmed();
    if (!text.isEmpty() && text.compare(u"N/A", Qt::CaseInsensitive) != 0) return text;
  }
  return {};
}

QString dateLabel(const QString& text) {
  static const Pattern iso(uR"(^(\d{4})-(\d{2})-(\d{2}))");
  const Match date = iso.match(text);
  return date ? date.text(3) + u'/' + date.text(2) + u'/' + date.text(1) : text.left(10);
}

double ratingIn(const QString& text) {
  const double rating = text.toDouble();
  return std::isfinite(rating) ? std::max(0.0, rating) : 0;
}

std::optional<int> clockSeconds(const QString& text) {
  static const Pattern clock(uR"(^(\d{1,2}):(\d{2}):(\d{2}))");
  const Match time = clock.match(text);
  if (!time) return std::nullopt;
  return time.view(1).toInt() * 3600 + time.view(2).toInt() * 60 + time.view(3).toInt();
}

std::optional<int> positive(const QString& digits, int factor) {
  const int value = digits.toInt();
  if (value <= 0 || value > std::numeric_limits<int>::max() / factor) return std::nullopt;
  return value * factor;
}

QString lengthLabel(int seconds) {
  const int minutes = seconds / 60;
  if (minutes < 60) return u"%1 min"_qs.arg(minutes);
  return u"%1h%2"_qs.arg(minutes / 60).arg(minutes % 60, 2, 10, QChar(u'0'));
}

} // namespace

MediaMeta MediaMeta::fromInfo(const Json& info) {
  const QString written = textOf(info, {"duration"});
  const auto clock = clockSeconds(written);
  const auto runTime = positive(textOf(info, {"episode_run_time"}).section(u'.', 0, 0), 60);
  const auto exact = positive(textOf(info, {"duration_secs"}), 1);
  // People are told the round figure; the end of a film is reckoned from the exact one.
  const auto told = clock ? clock : runTime ? runTime : exact;
  return {.director = textOf(info, {"director"}),
          .cast = textOf(info, {"cast", "actors"}),
          .genre = textOf(info, {"genre"}),
          .duration = told ? lengthLabel(*told) : written,
          .seconds = clock.value_or(exact.value_or(runTime.value_or(0))),
          .releaseDate = dateLabel(textOf(info, {"releasedate", "releaseDate", "release_date"})),
          .rating = ratingIn(textOf(info, {"rating"})),
          .country = textOf(info, {"country"})};
}

QString MediaMeta::trailerOf(const Json& info) { return textOf(info, {"youtube_trailer"}); }

QString MediaMeta::plotOf(const Json& info) { return textOf(info, {"plot", "description"}); }
