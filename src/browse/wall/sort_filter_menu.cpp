/*
 * The sheet is a list of radio groups, one for each field of the choices that it can set. A row is
 * marked by comparing that field with the row's value, and picking it writes the value back
 * through `Drill::change`. The rows keep references to `drill` and `categories`, so both must
 * outlive the menu.
 */
#include "browse/wall/sort_filter_menu.h"

#include "arranger/category_arranger.h"
#include "ui/texts/i18n.h"

Menu sortFilterMenu(Drill& drill, CategoryEntries& categories) {
  MenuRows rows;
  const auto heading = [&](const QString& text) {
    rows.push_back({{.text = text, .heading = true}});
  };
  // The pointer to a member lets one helper serve the order, the numbers and the flag alike.
  const auto choice = [&]<class T>(T DrillChoices::* field, const T& value, const QString& text) {
    rows.push_back(radioRow({.text = text, .stays = true}, drill.choices().*field == value,
                            [&drill, field, value] {
                              drill.change([&](DrillChoices& choices) { choices.*field = value; });
                            }));
    // The sheet starts at its top, on the sort that holds.
    if (!std::is_same_v<T, decltype(DrillChoices::sort)>) rows.back().takesFocus = false;
  };
  const QString any = I18n::l("Toutes", "Any");

  heading(I18n::l("Trier par", "Sort by"));
  // The first row carries no order, so picking it clears the sort.
  for (const auto& [order, label] : wallSorts()) choice(&DrillChoices::sort, order, label);
  heading(I18n::l("Année minimale", "Minimum year"));
  // 0 stands for no minimum. It reads as "Any" here and gives no chip in the drill.
  for (const int year : {0, 2024, 2020, 2015, 2010, 2000})
    choice(&DrillChoices::minYear, year, year > 0 ? QString::number(year) : any);
  heading(I18n::l("Note minimale", "Minimum rating"));
  for (const int rating : {0, 6, 7, 8, 9})
    choice(&DrillChoices::minRating, rating, rating > 0 ? ratingLabel(rating) : any);
  heading(I18n::l("Historique", "History"));
  choice(&DrillChoices::unseenOnly, false, I18n::l("Tout afficher", "Show everything"));
  choice(&DrillChoices::unseenOnly, true, I18n::l("Jamais vus seulement", "Unseen only"));

  if (categories.hasAny())
    rows.push_back({{.icon = "tune", .text = organizeCategoriesLabel(categories.hiddenCount())},
                    [&categories] { categories.organize(); }});
  return {.title = I18n::l("Trier et filtrer", "Sort and filter"), .rows = std::move(rows)};
}
