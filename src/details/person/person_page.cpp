/*
 * Loads a person from the movie database, then matches their credits with the titles on offer. The
 * page is told of each stage through `reach`, so the person can be shown while the matching still
 * runs. The free functions word the facts and choose the best rated titles.
 */
#include "details/person/person_page.h"

#include "metadata/tmdb.h"
#include "ui/texts/i18n.h"

namespace {

QString departmentLabel(const QString& department) {
  if (department == u"Acting") return I18n::l("Interprète", "Acting");
  if (department == u"Directing") return I18n::l("Réalisation", "Directing");
  if (department == u"Writing") return I18n::l("Scénario", "Writing");
  if (department == u"Production") return I18n::l("Production", "Production");
  return department;
}

/// The year, not an age: nobody tells whether the person is still alive.
QString birthLabel(const QString& birthday) {
  // Only the date part is read, so "1970-05-02T00:00" gives 1970. Text that is no date is shown as
  // it came.
  const QDate born = QDate::fromString(birthday.left(10), Qt::ISODate);
  return born.isValid() ? I18n::l("Naissance : %1", "Born %1").arg(born.year()) : birthday;
}

QList<AvailableTitle> topThree(QList<AvailableTitle> titles) {
  const auto ratingOf = [](const AvailableTitle& title) { return title.ref.rating; };
  // Unrated titles are dropped first, so fewer than three may remain; equal ratings keep their
  // order.
  titles.removeIf([&](const AvailableTitle& title) { return ratingOf(title) <= 0; });
  std::ranges::stable_sort(titles, std::greater(), ratingOf);
  return titles.mid(0, 3);
}

} // namespace

QString PersonPage::factsOf(const TmdbPerson& person) {
  QStringList facts{departmentLabel(person.knownFor), birthLabel(person.birthday), person.place};
  // Missing facts go before joining, or separators would stand next to each other.
  facts.removeAll(QString());
  return facts.join(u"  ·  ");
}

QCoro::Task<> PersonPage::load() {
  const auto alive = _life.now();
  const auto person = co_await Tmdb::person(_id);
  if (!alive()) co_return;
  if (!person) co_return reach(Unknown);
  _person = *person;
  // `_person` must be set before this, as `changed` makes the page read name, photo and facts
  // anew.
  reach(Matching);

  const auto titles = co_await titlesOnOffer(person->credits, {});
  if (!alive()) co_return;
  _best.showTitles(topThree(titles));
  _titles.showTitles(titles);
  reach(Complete);
}

void PersonPage::reach(Stage stage) {
  _stage = stage;
  emit changed();
}
