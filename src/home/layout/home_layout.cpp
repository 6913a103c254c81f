#include "home/layout/home_layout.h"

#include "store/store.h"
#include "ui/texts/i18n.h"

namespace {

/// Id and label. Its order only places the rows that a stored order doesn't know.
QList<std::pair<QString, QString>> catalogue() {
  return {
      {"hero", I18n::l("À l’affiche", "Featured")},
      {"continue", I18n::l("Reprendre", "Continue watching")},
      {"surprise", I18n::l("Lance un truc", "Just play something")},
      {"nudge", I18n::l("Rappel de ta liste", "Your list reminder")},
      {"mylist", I18n::l("Ma liste", "My list")},
      {"heroes", I18n::l("Tes héros (profil enfant)", "Your heroes (kids profile)")},
      {"top10", I18n::l("Top 10 de la semaine", "Top 10 this week")},
      {"because", I18n::l("Selon tes goûts", "Based on your taste")},
      {"recentchannels", I18n::l("Chaînes récentes", "Recent channels")},
      {"favchannels", I18n::l("Chaînes favorites", "Favourite channels")},
      {"recentadded", I18n::l("Ajoutés récemment", "Recently added")},
      {"gems", I18n::l("Pépites méconnues", "Hidden gems")},
      {"weekend", I18n::l("Séries à finir en un week-end", "Series to finish in a weekend")},
      {"recos", I18n::l("De la part de tes proches", "From friends")},
      {"sports", I18n::l("Match ce soir", "Match tonight")},
      {"tonight", I18n::l("Soirée cinéma", "Movie night")},
      {"saga", I18n::l("Sagas", "Collections")},
      {"collection", I18n::l("Collection du jour", "Collection of the day")},
      {"nostalgia", I18n::l("Souvenirs", "Memories")},
      {"genres", I18n::l("Genres", "Genres")},
      {"explore", I18n::l("Explorer", "Explore")},
  };
}

} // namespace

HomeLayout HomeLayout::standard() {
  return {.order = {"hero",        "continue", "heroes", "top10",   "because",     "recentchannels",
                    "favchannels", "surprise", "nudge",  "mylist",  "recentadded", "gems",
                    "weekend",     "recos",    "sports", "tonight", "saga",        "collection",
                    "nostalgia",   "genres",   "explore"}};
}

HomeLayout HomeLayout::stored() {
  const Settings& settings = Store::get().settings();
  const QString profile = Store::get().profiles().currentId();
  HomeLayout layout{completed(json::texts(settings.get(setting::homeOrder.of(profile)))),
                    json::texts(settings.get(setting::homeHidden.of(profile)))};
  layout.hidden.removeIf([&](const QString& id) { return !layout.order.contains(id); });
  return layout;
}

void HomeLayout::store() const {
  Settings& settings = Store::get().settings();
  const QString profile = Store::get().profiles().currentId();
  settings.set(setting::homeOrder.of(profile), Json(order));
  settings.set(setting::homeHidden.of(profile), Json(hidden));
}

QStringList HomeLayout::completed(const QStringList& wished) {
  const QStringList known = standard().order;
  QStringList order = wished;
  order.removeDuplicates();
  order.removeIf([&](const QString& id) { return !known.contains(id); });
  if (order.isEmpty()) return known;

  QString before;
  for (const auto& [id, label] : catalogue()) {
    if (!order.contains(id))
      order.insert(before.isEmpty() ? order.size() : order.indexOf(before) + 1, id);
    before = id;
  }
  return order;
}

QString HomeLayout::labelOf(const QString& id) {
  for (const auto& [known, label] : catalogue())
    if (known == id) return label;
  return {};
}
