#pragma once

#include <QJSValue>
#include <QQmlComponent>

#include "ui/focus/focus_region.h"

/// The root of a section of the shell (live TV, films …): all that the two know of each other.
/// A section is built when it is first shown and then kept, invisible and disabled while another
/// is shown. Up from its top row leads to the bar by itself.
class Section : public FocusRegion {
  Q_OBJECT
  QML_ELEMENT
  /// This is the section that the shell shows. A page may still lie above the shell.
  Q_PROPERTY(bool active READ isActive WRITE setActive NOTIFY activeChanged)
  /// The shell has its side bar and title bar, and leaves narrower margins.
  Q_PROPERTY(bool classic MEMBER _classic NOTIFY classicChanged)
  /// `backHandler: () => live.goBack()`; true when the section has used BACK. It is asked also
  /// while the focus is on the bar.
  Q_PROPERTY(QJSValue backHandler READ backHandler WRITE setBackHandler)
  /// `keyHandler: key => live.type(key)`; true when the section has used a key that no tile wanted,
  /// also while the focus is on the bar.
  Q_PROPERTY(QJSValue keyHandler READ keyHandler WRITE setKeyHandler)
  /// `focusTarget: () => categories`: who gets the focus when the user chooses the section; null
  /// while that still loads. Without it, the first tile.
  Q_PROPERTY(QJSValue focusTarget READ focusTarget WRITE setFocusTarget)
  /// What the user is doing here. When another source becomes current, all sections are built anew,
  /// and the one that was shown gets this with `resumed`.
  Q_PROPERTY(QVariant memory MEMBER _memory NOTIFY memoryChanged)
  /// What the capsule layout draws over the whole window, behind bar and section.
  Q_PROPERTY(QQmlComponent* backdrop MEMBER _backdrop NOTIFY backdropChanged)

public:
  using FocusRegion::FocusRegion;

  bool isActive() const { return _active; }
  void setActive(bool active);
  /// It is active, and what it shows is still up to date.
  bool isAwake() const { return _active && !_resting; }
  /// Keeps what it shows as it is, though everything that it follows tells of something else.
  void setResting(bool resting);
  const QVariant& memory() const { return _memory; }
  QJSValue backHandler() const { return _backHandler; }
  void setBackHandler(const QJSValue& handler) { _backHandler = handler; }
  QJSValue keyHandler() const { return _keyHandler; }
  void setKeyHandler(const QJSValue& handler) { _keyHandler = handler; }
  QJSValue focusTarget() const { return _focusTarget; }
  void setFocusTarget(const QJSValue& finder) { _focusTarget = finder; }

  /// The shell calls these.
  bool handleBack();
  Q_INVOKABLE bool handleKey(int key);
  QQuickItem* findFocusTarget();

signals:
  /// The shell has opened on this section, and has put the focus on its bar.
  void launched();
  void resumed(const QVariant& memory);
  /// Emit it to put the focus on the section's item in the bar.
  void barRequested();
  /// Emit it to show another section, by its name.
  void sectionRequested(const QString& name);

  void activeChanged();
  void awakeChanged();
  void classicChanged();
  void memoryChanged();
  void backdropChanged();

private:
  QJSValue _backHandler;
  QJSValue _keyHandler;
  QJSValue _focusTarget;
  QVariant _memory;
  QQmlComponent* _backdrop = nullptr;
  bool _active = false;
  bool _resting = false;
  bool _classic = false;
};
