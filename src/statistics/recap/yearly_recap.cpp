/*
 * Condenses the current year's viewing into texts, figures and covers. `refresh` rebuilds the
 * state when the history or the remembered titles change, and the getters derive their answers
 * from it on each read. A change of language touches no state, so it just emits `changed`. Covers
 * need catalog lookups that suspend, so they follow later with a `changed` of their own.
 */
#include "statistics/recap/yearly_recap.h"

#include "catalog/catalog_db.h"
#include "catalog/remembered.h"
#include "statistics/figures/figure_texts.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

#include <QClipboard>
#include <QGuiApplication>

namespace {

// The title is taken by value: a reference could dangle once the coroutine is suspended.
QCoro::Task<QString> coverOf(Viewing::Title title) {
  const QList<Source> sources = Store::get().sources().all();
  // The viewer's rules still hold, but a category that the household has hidden doesn't keep a
  // cover back.
  const Audience viewer = Audience::current().includingHidden();
  const MediaItem kept{.kind = title.kind, .name = title.name, .raw = Json{{"year", title.year}}};
  for (const Source& source : sources) {
    const auto found = co_await CatalogDb::cardOf(source.id, viewer, kept);
    if (found && !found->item.cover.isEmpty()) co_return found->item.cover;
  }
  co_return QString();
}

} // namespace

YearlyRecap::YearlyRecap(QObject* parent) : QObject(parent) {
  connect(&Store::get(), &Store::historyChanged, this, &YearlyRecap::refresh);
  connect(&Remembered::get(), &Remembered::changed, this, &YearlyRecap::refresh);
  connect(&I18n::get(), &I18n::changed, this, &YearlyRecap::changed);
  refresh();
}

void YearlyRecap::refresh() {
  // Has to come first, because `year()` reads `_today`.
  _today = Clock::now().date();
  _year = Viewing::current().inYear(year());
  // The ranking leaves out what `permitted` does, while hours, sessions and records still count
  // the whole `_year`.
  _top = _year.permitted().titles();
  std::ranges::stable_sort(_top, std::greater(), &Viewing::Title::seconds);
  _top = _top.mid(0, 5);
  // Keeps one place for each title. Earlier covers stay until `findCovers` has the new ones.
  _covers.resize(_top.size());
  emit changed();
  detach(findCovers());
}

QString YearlyRecap::name() {
  const Profile* profile = Store::get().profiles().current();
  return profile ? profile->name : QString();
}

QString YearlyRecap::hours() const { return roundHours(_year.seconds()); }

QString YearlyRecap::championHours() const { return exactHours(_top.value(0).seconds); }

/// A title is shown as the catalogs have it today: whichever source had it then may be gone.
QCoro::Task<> YearlyRecap::findCovers() {
  const auto wanted = _finding.next();
  QStringList covers(_top.size());
  for (qsizetype place = 0; place < covers.size(); ++place) {
    covers[place] = co_await coverOf(_top[place]);
    // Checked after each wait, before `_top` is read again: `refresh` may have put a shorter list
    // there meanwhile.
    if (!wanted()) co_return;
  }
  if (std::exchange(_covers, covers) != covers) emit changed();
}

QVariantList YearlyRecap::records() const {
  // Decides between equally full hours: with ten minutes each at 8 and at 20, the favorite is 20h
  // – 21h.
  constexpr int primeTime = 20;
  const auto night = _year.recordNight();
  return asVariants<Figure>({
      {night ? u"%1 · %2 h"_qs.arg(dayAndMonth(night->day), exactHours(night->seconds)) : u"—"_qs,
       I18n::l("Soirée record", "Record night"), "🌙"},
      {hourSpan(_year.favoriteHour(primeTime)), I18n::l("Ton heure fétiche", "Favorite hour"),
       "⏰"},
      {streakInWords(), I18n::l("Meilleure série de jours", "Longest streak"), "📆"},
  });
}

QString YearlyRecap::finishedTitles() const {
  const int finished = _year.finished().parts();
  return QString::number(finished) + u' ' + finishedLabel(finished);
}

QString YearlyRecap::streakInWords() const {
  return QString::number(streak()) + u' ' + streakLabel(streak());
}

QVariantList YearlyRecap::totals() const {
  const int finished = _year.finished().parts();
  return asVariants<Figure>({
      {hours() + " h", I18n::l("regardées", "watched")},
      {QString::number(finished), finishedLabel(finished)},
      {QString::number(streak()), streakLabel(streak())},
  });
}

QString YearlyRecap::summary() const {
  // Brings its own leading space, so that the sentence closes up without a name. The five texts go
  // into one `arg` call, so a "%3" within a name is not filled in by a later value.
  const QString whose = name().isEmpty() ? QString() : u" (%1)"_qs.arg(name());
  QString text =
      I18n::l("Mon année %1 sur Tavlo%2 : %3 h devant l'écran, %4, %5",
              "My %1 on Tavlo%2: %3 h watched, %4, %5")
          .arg(QString::number(year()), whose, hours(), finishedTitles(), streakInWords());
  if (!_top.isEmpty()) text += " — " + I18n::l("champion : %1", "champion: %1").arg(champion());
  return text;
}

void YearlyRecap::share() const {
  QGuiApplication::clipboard()->setText(summary());
  showToast(I18n::l("Résumé copié — colle-le où tu veux", "Summary copied — paste it anywhere"));
}
