#include "browse/wall/drill.h"

#include "ui/texts/i18n.h"

QString sortLabel(const QString& sort) {
  if (sort == u"added") return I18n::l("Ajoutés récemment", "Recently added");
  if (sort == u"added_asc") return I18n::l("Ajoutés il y a longtemps", "Added long ago");
  if (sort == u"year") return I18n::l("Année", "Year");
  if (sort == u"rating") return I18n::l("Note", "Rating");
  if (sort == u"az") return u"A-Z"_qs;
  return I18n::l("Récents", "Recent");
}

QString ratingLabel(double minRating) { return u"★ %1+"_qs.arg(minRating); }

Drill::Drill(QObject* parent) : QObject(parent) {
  connect(&I18n::get(), &I18n::changed, this, &Drill::showChips);
}

void Drill::reset(DrillChoices choices) {
  dropSearch();
  change([&](DrillChoices& own) { own = std::move(choices); });
}

void Drill::change(const std::function<void(DrillChoices&)>& edit) {
  const DrillChoices before = _choices;
  edit(_choices);
  showChips();
  if (_choices != before) emit choicesChanged();
  emit changed();
}

void Drill::openSearch() {
  _searchOpen = true;
  emit changed();
}

void Drill::type(const QString& text) {
  _queryText = text;
  _searchDebounce.once(typingPause, [this] { takeTypedText(); });
}

void Drill::takeTypedText() {
  _searchDebounce.stop();
  const QString query = _queryText.trimmed().toLower();
  change([&](DrillChoices& choices) {
    if (std::exchange(choices.query, query) != query) choices.aiResults.reset();
  });
}

void Drill::closeSearch() {
  dropSearch();
  change([](DrillChoices& choices) {
    choices.query.clear();
    choices.aiResults.reset();
  });
}

void Drill::dropSearch() {
  _searchDebounce.stop();
  _searchOpen = false;
  _queryText.clear();
}

void Drill::removeChip(int row) {
  change([of = _chips.at(row).of](DrillChoices& choices) {
    if (of == FilterChip::Sort) choices.sort = DrillChoices::usualSort;
    if (of == FilterChip::Year) choices.minYear = 0;
    if (of == FilterChip::Rating) choices.minRating = 0;
  });
}

void Drill::showChips() {
  std::vector<FilterChip> chips;
  if (_choices.sort != DrillChoices::usualSort)
    chips.push_back({FilterChip::Sort, I18n::l("Tri", "Sort") + ": " + sortLabel(_choices.sort)});
  if (_choices.minYear > 0)
    chips.push_back(
        {FilterChip::Year, I18n::l("Depuis", "Since") + u' ' + QString::number(_choices.minYear)});
  if (_choices.minRating > 0)
    chips.push_back({FilterChip::Rating, ratingLabel(_choices.minRating)});
  _chips.show(std::move(chips));
}
