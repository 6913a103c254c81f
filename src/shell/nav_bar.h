#pragma once

#include <QtQml/qqmlregistration.h>

#include "base/clock.h"
#include "shell/sections.h"
#include "ui/lists/rows_model.h"

/// A section as a bar shows it.
struct NavEntry {
  Q_GADGET
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(QString title MEMBER title)
  Q_PROPERTY(QString pictogram MEMBER pictogram)
  Q_PROPERTY(bool opensMenu MEMBER opensMenu)

public:
  QString name;
  QString title;
  QString pictogram;
  bool opensMenu = false;

  bool operator==(const NavEntry&) const = default;
};

/// The current profile, as far as a bar shows it; all empty without one.
struct NavProfile {
  Q_GADGET
  QML_ANONYMOUS
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(QString avatar MEMBER avatar)
  Q_PROPERTY(QString icon MEMBER icon)
  Q_PROPERTY(QString color MEMBER color)

public:
  QString name;
  QString avatar;
  QString icon;
  QString color;

  bool operator==(const NavProfile&) const = default;
};

/// What the shell shows around its section: which layout, and what is in its bar.
class NavBar : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Shell has it")
  Q_PROPERTY(Layout layout READ layout NOTIFY layoutChanged)
  Q_PROPERTY(RowsModelBase* entries READ entries CONSTANT)
  Q_PROPERTY(QString title READ title NOTIFY changed)
  Q_PROPERTY(NavProfile profile READ profile NOTIFY changed)
  /// "20:41"; empty unless the user wants a clock.
  Q_PROPERTY(QString clock READ clock NOTIFY changed)

public:
  enum Layout { Capsule, SideBar, Rail, Phone };
  Q_ENUM(Layout)

  explicit NavBar(QObject* parent);

  void setActive(SectionId section);

  Layout layout() const { return _layout; }
  bool isClassic() const { return _layout == SideBar || _layout == Rail; }
  bool opensMenu(SectionId section) const;
  RowsModelBase* entries() { return &_entries; }
  QString title() const { return labelOf(_active).toUpper(); }
  NavProfile profile() const;
  QString clock() const;

  Q_INVOKABLE void openSettings();
  Q_INVOKABLE void switchProfile();

signals:
  void layoutChanged();
  void changed();

private:
  void update();
  void tick();
  Layout wantedLayout() const;
  std::vector<SectionId> sections() const;

  SectionId _active = SectionId::home;
  Layout _layout = Capsule;
  RowsModel<NavEntry, &NavEntry::name> _entries{this};
  Timer _minute;
};
