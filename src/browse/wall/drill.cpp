/*
 * Edits to the choices all go through `change`, which rebuilds the chips and then tells the
 * listeners. Typed text takes a longer way: `type` keeps it as it was typed, and `takeTypedText`
 * makes it the query, after a pause or at once. The search bar's own state lies beside the
 * choices, so opening it alone doesn't count as a new choice.
 */
#include "browse/wall/drill.h"

#include "ui/texts/format.h"
#include "ui/texts/i18n.h"

QList<WallSort> wallSorts() {
  return {
      {std::nullopt, I18n::l("Récents", "Recent")},
      {CatalogOrder::NewestAdded, I18n::l("Ajoutés récemment", "Recently added")},
      {CatalogOrder::OldestAdded, I18n::l("Ajoutés il y a longtemps", "Added long ago")},
      {CatalogOrder::Year, I18n::l("Année", "Year")},
      {CatalogOrder::Rating, I18n::l("Note", "Rating")},
      {CatalogOrder::Title, u"A-Z"_qs},
  };
}

QString ratingLabel(int minRating) { return u"★ %1+"_qs.arg(minRating); }

Drill::Drill(QObject* parent) : QObject(parent) {
  // The chips hold finished texts, so they have to be built again when `I18n` changes.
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
  // An edit that leaves the choices equal still emits `changed`, because `dropSearch` may have
  // altered the search bar without a signal.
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
    // AI results belong to the query they came from. Going from "dune" to "Dune " gives the same
    // query and keeps them.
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
    if (of == FilterChip::Sort) choices.sort.reset();
    if (of == FilterChip::Year) choices.minYear = 0;
    if (of == FilterChip::Rating) choices.minRating = 0;
  });
}

void Drill::showChips() {
  std::vector<FilterChip> chips;
  // The usual sort has no order, so it never gets a chip.
  for (const auto& [order, label] : wallSorts())
    if (order && order == _choices.sort)
      chips.push_back({FilterChip::Sort, Format::labelled(I18n::l("Tri", "Sort"), label)});
  if (_choices.minYear > 0)
    chips.push_back(
        {FilterChip::Year, I18n::l("Depuis", "Since") + u' ' + QString::number(_choices.minYear)});
  if (_choices.minRating > 0)
    chips.push_back({FilterChip::Rating, ratingLabel(_choices.minRating)});
  _chips.show(std::move(chips));
}
