#pragma once

#include <QKeyEvent>
#include <QQmlParserStatus>
#include <map>

#include "base/turn.h"
#include "base/waiting.h"
#include "shell/nav_bar.h"
#include "ui/focus/focus_handoff.h"
#include "ui/pages/section.h"

/// Which section is shown, for one source and one profile, and the ways that lead from one to
/// another: the bar, BACK, the colour keys and the shortcuts.
class Shell : public QObject, public QQmlParserStatus {
  Q_OBJECT
  Q_INTERFACES(QQmlParserStatus)
  QML_ELEMENT
  /// The name of the section to open on; home for one that no section has.
  Q_PROPERTY(QString startSection MEMBER _startSection)
  Q_PROPERTY(QString active READ activeName NOTIFY activeChanged)
  Q_PROPERTY(Section* section READ section NOTIFY activeChanged)
  Q_PROPERTY(NavBar* bar READ bar CONSTANT)
  /// The item that holds the sections. Each is built when it is first shown, and then kept.
  Q_PROPERTY(QQuickItem* stage MEMBER _stage)

public:
  struct Switch {
    bool focusContent = true;      ///< else the focus goes to the bar
    bool remember = true;          ///< BACK returns to the section that is left
    bool catalogOwnsFocus = false; ///< the section places the focus itself
  };

  explicit Shell(QObject* parent = nullptr);

  void go(SectionId section, Switch how);

  /// The bar's item for this section was pressed.
  Q_INVOKABLE void choose(const QString& name);
  Q_INVOKABLE void handleBack();
  /// Where the user starts in the section; waits for what still loads.
  Q_INVOKABLE void focusContent();
  /// Goes on where this viewer was before another source became current.
  Q_INVOKABLE void goOn();
  /// False for a key that leads nowhere.
  Q_INVOKABLE bool handleColorKey(int key);

  QString activeName() const { return nameOf(_active); }
  Section* section() const;
  NavBar* bar() { return &_bar; }

  void classBegin() override {}
  void componentComplete() override;

signals:
  void activeChanged();
  /// 1 towards a later section, -1 towards an earlier one.
  void switched(int direction);
  /// The focus belongs on the active section's item in the bar.
  void anchorRequested();
  void exitRequested();

private:
  void show(SectionId section);
  void rest(bool resting);
  bool isOfCurrentSource() const;
  Section* build(SectionId section);
  void place(Section* view);
  QCoro::Task<> offerCategories(SectionId section);
  void leaveTrace();
  void returnToTile();
  void askToExit();
  bool handleShortcut(const QKeyEvent& event);
  bool isOnTop();

  QString _startSection;
  QQuickItem* _stage = nullptr;
  SectionId _active = SectionId::home;
  std::map<SectionId, QPointer<Section>> _built;
  std::vector<SectionId> _history;
  QString _viewer;
  QString _sourceId;
  QString _tileToReturnTo;
  std::optional<Millis> _lastBackAt;
  NavBar _bar{this};
  FocusHandoff _contentHandoff{this};
  Turn _life;
};
