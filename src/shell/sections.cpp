/*
 * Holds the fixed facts about each section, the views registered for them, and the rules for which
 * sections a layout shows. Lookups by section index the table directly, while lookups by name
 * search it. Views have to be added before viewOf() asks for them.
 */
#include "shell/sections.h"

#include "store/settings.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

#include <algorithm>
#include <array>
#include <map>

namespace {

using enum SectionId;

struct Entry {
  SectionId section;
  const char* name;
  const char* icon;
  // A function instead of a text, so the label is resolved at each call and follows the language.
  QString (*label)();
};

// The rows must keep the order of SectionId, whose value is the index: films is 3 and reads the
// fourth row.
constexpr std::array<Entry, 9> table{{
    {home, "home", "home-fill", [] { return I18n::l("Accueil", "Home"); }},
    {search, "search", "search", [] { return I18n::l("Recherche", "Search"); }},
    {live, "live", "live_tv-fill", [] { return I18n::l("Live", "Live"); }},
    {films, "films", "movie-fill", [] { return I18n::l("Films", "Films"); }},
    {series, "series", "video_library-fill", [] { return I18n::l("Séries", "Series"); }},
    {suggestions, "suggestions", "wand_stars-fill",
     [] { return I18n::l("Découvrir", "Discover"); }},
    {favoris, "favoris", "bookmarks-fill", [] { return I18n::l("Bibliothèque", "Library"); }},
    {multiscreen, "multiscreen", "grid_view-fill",
     [] { return I18n::l("Multi-écran", "Multiscreen"); }},
    {sports, "sports", "sports_soccer", [] { return I18n::l("Sports", "Sports"); }},
}};

std::map<SectionId, QUrl> views;

} // namespace

QString nameOf(SectionId section) { return table[size_t(section)].name; }

QString labelOf(SectionId section) { return table[size_t(section)].label(); }

QString iconOf(SectionId section) { return table[size_t(section)].icon; }

SectionId sectionFromName(const QString& name) {
  if (name == u"concierge") return suggestions; // its former name, in old settings
  const auto entry =
      std::ranges::find_if(table, [&](const Entry& one) { return name == one.name; });
  // The comparison is exact, so "Live" finds nothing and gives home.
  return entry == table.end() ? home : entry->section;
}

std::optional<SectionId> sectionForColorKey(int key) {
  switch (key) {
  case Qt::Key_Red: return favoris;
  case Qt::Key_Green: return search;
  case Qt::Key_Yellow: return suggestions;
  case Qt::Key_Blue: return live;
  default: return std::nullopt;
  }
}

SectionId navLastSlot(const Settings& settings) {
  const SectionId chosen = sectionFromName(settings.get(setting::navLastSlot));
  // Relies on the enum's order: suggestions and what follows may take the place. Home, also the
  // result for an unknown name, comes earlier and so gives favoris.
  return chosen >= suggestions ? chosen : favoris;
}

void Sections::add(SectionId section, const QString& module, const QString& component) {
  add(section, Pages::fileOf(module, component));
}

// Adding a section again replaces its view.
void Sections::add(SectionId section, const QUrl& view) { views[section] = view; }

// Throws std::out_of_range for a section without a view.
QUrl Sections::viewOf(SectionId section) { return views.at(section); }

std::vector<SectionId> Sections::ofSideBar(const Settings& settings) {
  QStringList hidden = settings.get(setting::navHidden).split(',');
  for (QString& name : hidden) name = name.trimmed();
  std::vector<SectionId> shown;
  // Home stays even if it is named. " live ,,home,sports" hides only live and sports, as the empty
  // name matches no row.
  for (const Entry& entry : table)
    if (entry.section == home || !hidden.contains(entry.name)) shown.push_back(entry.section);
  return shown;
}

std::vector<SectionId> Sections::ofCapsule(const Settings& settings) {
  return {search, home, films, series, live, navLastSlot(settings)};
}

std::vector<SectionId> Sections::ofPhoneBar(const Settings& settings, SectionId active) {
  // Sections after series have no fixed place here, so an active one takes the last: sports
  // displaces the user's choice while it is shown.
  return {home, search, live, films, series, active > series ? active : navLastSlot(settings)};
}
