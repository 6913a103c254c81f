/*
 * Works out what the navigation shows and keeps it current. A change of the store, the language or
 * the window's responsiveness, as well as another active section, leads to update(), which settles
 * the layout, then fills the entries, then lets tick() announce the rest.
 */
#include "shell/nav_bar.h"

#include "store/store.h"
#include "ui/pages/pages.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"
#include "ui/theme/responsive.h"

NavBar::NavBar(QObject* parent) : QObject(parent) {
  connect(&Store::get(), &Store::changed, this, &NavBar::update);
  connect(&I18n::get(), &I18n::changed, this, &NavBar::update);
  connect(&Responsive::get(), &Responsive::changed, this, &NavBar::update);
}

void NavBar::setActive(SectionId section) {
  _active = section;
  update();
}

void NavBar::update() {
  // The new layout must be stored before the loop, since sections() and opensMenu() read it. The
  // old one is kept so that layoutChanged is emitted only for a real change.
  const Layout before = std::exchange(_layout, wantedLayout());
  std::vector<NavEntry> entries;
  for (const SectionId section : sections())
    entries.push_back({nameOf(section), labelOf(section), iconOf(section), opensMenu(section)});
  _entries.show(std::move(entries));
  if (_layout != before) emit layoutChanged();
  tick();
}

void NavBar::tick() {
  if (clock().isEmpty())
    _minute.stop();
  else
    _minute.once(1min - Millis(Clock::nowMs()) % 1min, [this] { tick(); });
  emit changed();
}

NavBar::Layout NavBar::wantedLayout() const {
  if (Responsive::isPhone()) return Phone;
  if (!Store::get().display().navClassic()) return Capsule;
  // The active section decides here, so setActive() can change the layout too.
  return _active == SectionId::home ? SideBar : Rail;
}

std::vector<SectionId> NavBar::sections() const {
  const Settings& settings = Store::get().settings();
  if (_layout == Phone) return Sections::ofPhoneBar(settings, _active);
  return isClassic() ? Sections::ofSideBar(settings) : Sections::ofCapsule(settings);
}

bool NavBar::opensMenu(SectionId section) const {
  return _layout == Capsule && (section == SectionId::films || section == SectionId::series);
}

NavProfile NavBar::profile() const {
  const Profile* profile = Store::get().profiles().current();
  return profile ? NavProfile{profile->name, profile->avatar, profile->icon, profile->color}
                 : NavProfile{};
}

QString NavBar::clock() const {
  return Store::get().settings().get(setting::uiClock) ? Format::clock(Clock::now()) : QString();
}

void NavBar::openSettings() { Pages::get().push("settings"); }

void NavBar::switchProfile() { Store::get().profiles().resetSelection(); }
