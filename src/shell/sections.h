#pragma once

#include <QObject>
#include <QUrl>
#include <optional>
#include <vector>

class Settings;

/// The sections of the shell, in their order. Their names are stored in the settings and reported
/// as the current screen.
enum class SectionId {
  home,
  search,
  live,
  films,
  series,
  suggestions,
  favoris,
  multiscreen,
  sports,
};

QString nameOf(SectionId section);
QString labelOf(SectionId section);
QString iconOf(SectionId section);

/// Home for a name that no section has.
SectionId sectionFromName(const QString& name);
std::optional<SectionId> sectionForColorKey(int key);

/// The section of the bar's last place, which the user chooses among four.
SectionId navLastSlot(const Settings& settings);

/// The sections' views, and which of them each layout shows.
namespace Sections {

/// `add(SectionId::live, "Tavlo.Live", "LiveScreen")`; the component's root is a `Section`.
void add(SectionId section, const QString& module, const QString& component);
void add(SectionId section, const QUrl& view);

QUrl viewOf(SectionId section);

/// What the side bar and the rail show: all but those that the setting "nav_hidden" names.
std::vector<SectionId> ofSideBar(const Settings& settings);
std::vector<SectionId> ofCapsule(const Settings& settings);
/// The active section always has a place.
std::vector<SectionId> ofPhoneBar(const Settings& settings, SectionId active);

} // namespace Sections
