/*
 * Prepares the figures of the statistics for the interface. `refresh` takes a snapshot of the
 * diary and the time, settles the badges and then emits `changed`; the lists are built from that
 * snapshot when they are read. The week, the streak, the activity and the challenges thus share
 * one moment, which moves on with the next `refresh`.
 */
#include "statistics/overview/statistics.h"

#include "base/endpoints.h"
#include "catalog/remembered.h"
#include "statistics/figures/figure_texts.h"
#include "store/store.h"
#include "ui/texts/i18n.h"

Statistics::Statistics(QObject* parent) : QObject(parent) {
  connect(&Store::get(), &Store::historyChanged, this, &Statistics::refresh);
  // No new snapshot is needed here: `records` asks for the permitted titles each time it is read.
  connect(&Remembered::get(), &Remembered::changed, this, &Statistics::changed);
  // The badges hold texts that were translated when they were built, so a new language has to
  // build them again.
  connect(&I18n::get(), &I18n::changed, this, &Statistics::refresh);
  refresh();
}

bool Statistics::offersRank() { return Endpoints::get().hasBackend(); }

void Statistics::refresh() {
  _viewing = Viewing::current();
  _now = Clock::now();
  // Comes before the signal, whose listeners may read the badges at once.
  awardBadges();
  emit changed();
}

void Statistics::awardBadges() {
  ProfileNotes& notes = Store::get().profileNotes();
  _badges = Badges::of(_viewing);
  // Runs once in this object's life, at the first refresh that has a history. The answer is kept,
  // so the same badges remain marked as new through later refreshes.
  if (!_newBadges && !isEmpty()) {
    QStringList reached;
    for (const Goal& badge : _badges)
      if (badge.isReached()) reached << badge.id;
    _newBadges = notes.rememberBadges(reached);
  }
  const auto earned = notes.earnedBadges();
  for (Goal& badge : _badges) {
    badge.isEarned = badge.isReached() || earned.contains(badge.id);
    badge.isNew = _newBadges && _newBadges->contains(badge.id);
  }
}

int Statistics::earnedCount() const { return int(std::ranges::count_if(_badges, &Goal::isEarned)); }

QString Statistics::recordNight() const {
  const auto night = _viewing.inYear(year()).recordNight();
  if (!night) return {};
  return Format::labelled(I18n::l("Soirée record", "Record night"),
                          u"%1 — %2h"_qs.arg(dayAndMonth(night->day), exactHours(night->seconds)));
}

QVariantList Statistics::yearFigures() const {
  const Viewing thisYear = _viewing.inYear(year());
  const int finished = thisYear.finished().parts();
  return asVariants<Figure>({
      {roundHours(thisYear.seconds()), hoursLabel(thisYear.seconds())},
      {QString::number(finished), finishedLabel(finished)},
      {QString::number(thisYear.sessions()),
       I18n::plural(double(thisYear.sessions()), I18n::l("session", "session"),
                    I18n::l("sessions", "sessions"))},
  });
}

QVariantList Statistics::tiles() const {
  // The last seven times 24 hours, not a calendar week: on a Saturday at 21:00 it begins the
  // Saturday before at 21:00.
  const Viewing week = _viewing.since(_now.addSecs(-7 * 24 * 3600));
  const int streak = _viewing.streak(_now.date());
  return asVariants<Figure>({
      {QString::number(streak), streakLabel(streak), "local_fire_department"},
      {exactHours(week.seconds()) + u'h', I18n::l("cette semaine", "this week"), "date_range"},
      {QString::number(_viewing.of(MediaKind::vod).titles().size()), I18n::l("Films", "Movies"),
       "movie"},
      {QString::number(_viewing.of(MediaKind::series).titles().size()), I18n::l("Séries", "Series"),
       "tv"},
  });
}

QVariantList Statistics::records() const {
  // Without sessions there would be no oldest day to write, and the favourite hour would be a mere
  // default.
  if (isEmpty()) return {};
  QList<Figure> all;
  const QList<Viewing::Title> titles = _viewing.permitted().titles();
  // Titles that may not be named are left out, so the list can be empty even with a history. Of
  // equals the most recent wins, and a single session isn't a return. The figures below name no
  // title and use the whole history.
  const auto most = std::ranges::max_element(titles, {}, &Viewing::Title::sessions);
  if (most != titles.end() && most->sessions > 1)
    all.append({u"%1 (%2×)"_qs.arg(most->name, QString::number(most->sessions)),
                I18n::l("Le plus repris", "Most re-opened"), "replay"});
  all.append({hourSpan(_viewing.favoriteHour()), I18n::l("Ton heure fétiche", "Favorite hour"),
              "schedule"});
  all.append({_viewing.oldestDay().toString(u"d/M/yyyy"),
              I18n::l("Plus ancien souvenir", "Oldest memory"), "history"});
  return asVariants(all);
}

QVariantList Statistics::activity() const {
  const auto days = _viewing.dailySeconds(_now.date(), 8 * 7);
  // At least 1, so that eight weeks without viewing give zeros and no division by zero. If the
  // fullest day has 7200 s, one of 3600 s becomes 0.5.
  const qint64 fullest = std::max<qint64>(std::ranges::max(days), 1);
  QVariantList shares;
  for (const qint64 seconds : days) shares << double(seconds) / double(fullest);
  return shares;
}

QVariantList Statistics::challenges() const {
  return asVariants(monthlyChallenges(_viewing, _now.date()));
}
