/*
 * Translates the service's loosely typed JSON into plain records, and the records into labels. The
 * fromJson functions go through textIn, which evens out missing values, so later code only has to
 * test for an empty string. Records that can't do without certain fields return none, and the
 * callers leave them out. The labels are worked out at each call, as they depend on the language
 * and partly on the current time.
 */
#include "sports/service/sport_records.h"

#include "base/address.h"
#include "base/clock.h"
#include "media/catalog_keys.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"
#include "ui/texts/lang_dates.h"

namespace {

/// The service writes the text "null" for much that it doesn't know.
QString textIn(const Json& row, std::initializer_list<std::string_view> keys) {
  const QString text = json::text(json::first(row, keys)).trimmed();
  return text == u"null" ? QString() : text;
}

// A missing number becomes 0, which StandingRow::fromJson relies on to reject a row without a
// rank.
int countIn(const Json& row, const char* key) {
  return int(json::integer(json::at(row, key)).value_or(0));
}

/// The service's times are UTC unless they say otherwise.
QDateTime kickoffOf(const Json& row) {
  const QString time = textIn(row, {"strTime"});
  // An event with a date but no time is taken to start at midnight UTC.
  const QString inPieces = textIn(row, {"dateEvent"}) + u'T' + (time.isEmpty() ? "00:00:00" : time);
  // The full timestamp is tried first; date and time put together are the fallback.
  for (const QString& text : {textIn(row, {"strTimestamp"}), inPieces}) {
    QDateTime moment = QDateTime::fromString(text, Qt::ISODate);
    // Qt reads a text without an offset as local time. Such a text is parsed again with a "Z", so
    // "2025-06-14T18:45:00" means 18:45 UTC and not 18:45 here.
    if (moment.timeSpec() == Qt::LocalTime)
      moment = QDateTime::fromString(text + u'Z', Qt::ISODate);
    if (moment.isValid()) return moment.toLocalTime();
  }
  return {};
}

} // namespace

SportEvent SportEvent::fromJson(const Json& row) {
  return {textIn(row, {"idEvent"}),
          textIn(row, {"strEvent"}),
          textIn(row, {"strHomeTeam"}),
          textIn(row, {"strAwayTeam"}),
          textIn(row, {"strLeague"}),
          textIn(row, {"strVenue"}),
          textIn(row, {"strThumb", "strEventThumb"}),
          kickoffOf(row)};
}

QList<SportEvent> SportEvent::inOrder(QList<SportEvent> events) {
  QSet<QString> seen;
  // Repeats go before the sorting, so "the first" means first in the given order.
  events.removeIf([&seen](const SportEvent& event) {
    const bool isRepeat = seen.contains(event.id);
    seen << event.id;
    return isRepeat;
  });
  // An unknown kick-off gets the largest possible key and lands at the end; equal keys keep their
  // order.
  std::ranges::stable_sort(events, {}, [](const SportEvent& event) {
    return event.kickoff.isValid() ? event.kickoff.toSecsSinceEpoch()
                                   : std::numeric_limits<qint64>::max();
  });
  return events;
}

QString SportEvent::label() const {
  return homeTeam.isEmpty() || awayTeam.isEmpty() ? name : homeTeam + " — " + awayTeam;
}

// Words that normTitle leaves with fewer than four characters, such as "FC", are dropped, as they
// would fit too many programmes.
QStringList SportEvent::teamTokens() const {
  QStringList tokens;
  for (const QString& word : (homeTeam + u' ' + awayTeam).simplified().split(u' '))
    if (const QString token = normTitle(word); token.size() >= 4) tokens << token;
  return tokens;
}

QString SportEvent::whenLabel() const {
  if (!kickoff.isValid()) return {};
  const QDate day = kickoff.date();
  // Qt counts the days of the week from Monday as 1 to Sunday as 7, the list from 0.
  return LangDates::daysShort().at(day.dayOfWeek() - 1) +
         u" %1/%2 · "_qs.arg(day.day()).arg(day.month()) + Format::clock(kickoff);
}

QString SportEvent::dayLabel() const {
  // daysTo counts dates and not spans of 24 hours: at 23:00 a kick-off at 01:00 is one day away.
  // For an invalid kick-off it gives 0, which would pass for today without the check below.
  const qint64 days = Clock::now().daysTo(kickoff);
  if (!kickoff.isValid() || days < 0 || days > 1) return whenLabel();
  return Format::day(kickoff) + " · " + Format::clock(kickoff);
}

SportTeam SportTeam::fromAnswer(const Json& row) {
  return {textIn(row, {"idTeam"}), textIn(row, {"strTeam"}), textIn(row, {"strSport"}),
          textIn(row, {"strLeague"}), textIn(row, {"strBadge"})};
}

// The short names must stay the same as in toJson, or teams already stored would lose their
// fields.
SportTeam SportTeam::fromJson(const Json& stored) {
  return {textIn(stored, {"id"}), textIn(stored, {"n"}), textIn(stored, {"s"}),
          textIn(stored, {"l"}), textIn(stored, {"b"})};
}

Json SportTeam::toJson() const {
  return {{"id", id}, {"n", name}, {"s", sport}, {"l", league}, {"b", badge}};
}

std::optional<StandingRow> StandingRow::fromJson(const Json& row) {
  StandingRow standing{countIn(row, "intRank"),   countIn(row, "intPlayed"),
                       countIn(row, "intPoints"), countIn(row, "intGoalDifference"),
                       textIn(row, {"strTeam"}),  textIn(row, {"strBadge"})};
  if (standing.team.isEmpty() || standing.rank < 1) return std::nullopt;
  // A badge that isn't a web address is emptied, but the row stays.
  if (!Address::isHttp(standing.badge)) standing.badge.clear();
  return standing;
}

Broadcaster Broadcaster::fromJson(const Json& row) {
  return {textIn(row, {"strChannel", "strTVStation"}), textIn(row, {"strCountry"})};
}

// The scores stay optional, so that an unknown score is not mistaken for 0. The status is put in
// upper case because the checks below compare it exactly.
std::optional<SportScore> SportScore::fromJson(const Json& row) {
  SportScore score{textIn(row, {"strHomeTeam"}),
                   textIn(row, {"strAwayTeam"}),
                   textIn(row, {"strStatus"}).toUpper(),
                   textIn(row, {"strProgress"}),
                   json::integer(json::at(row, "intHomeScore")),
                   json::integer(json::at(row, "intAwayScore"))};
  if (score.home.isEmpty() || score.away.isEmpty()) return std::nullopt;
  return score;
}

QString SportScore::line() const {
  const auto goals = [](auto count) { return count ? QString::number(*count) : u"-"_qs; };
  // An unknown score shows as "-". All four values are put in by one call, so a "%1" inside a
  // team's name would not be replaced.
  return u"%1 %2–%3 %4"_qs.arg(home, goals(homeScore), goals(awayScore), away);
}

// An empty status counts as not started.
bool SportScore::notStarted() const {
  return QStringList{"", "NS", "NOT STARTED"}.contains(status);
}

bool SportScore::finished() const {
  return QStringList{"FT", "AET", "PEN", "AWD", "MATCH FINISHED"}.contains(status);
}

QString SportScore::state() const {
  // The minute wins over the status: "67" and "67'" both give "67'". Without it, a status that no
  // check knows reads as live.
  if (!progress.isEmpty()) return progress.endsWith(u'\'') ? progress : progress + u'\'';
  if (status == u"HT") return I18n::l("Mi-temps", "Half-time");
  if (finished()) return I18n::l("Terminé", "Full time");
  return notStarted() ? I18n::l("Bientôt", "Soon") : I18n::l("En cours", "Live now");
}
