#pragma once

#include "base/clock.h"
#include "media/kept_title.h"

#include <QQmlParserStatus>
#include <QQuickItem>

/// The title that a backdrop, and the home's panel, stand for.
struct ImmersiveSubject {
  MediaItem item;
  std::function<void()> onPlay{}; ///< only for what can be resumed
  std::function<void()> onOpen{};
  QString label{};    ///< the small line above the title
  QString subtitle{}; ///< the first of its facts
  QString sourceId{}; ///< only for a title of another source than the current one

  bool isSameTitle(const ImmersiveSubject& other) const {
    return KeptTitle::areOne(item, other.item) && sourceId == other.sourceId;
  }
};

/// Follows the title that has the focus in the item in which it is declared. Cards find it by
/// themselves; declared in a `Section`, the shell draws its picture behind the bar too.
///
///     Section { ImmersiveFocus { id: immersive } … }
class ImmersiveFocus : public QObject, public QQmlParserStatus {
  Q_OBJECT
  Q_INTERFACES(QQmlParserStatus)
  QML_ELEMENT
  /// False keeps the shell from drawing it.
  Q_PROPERTY(bool hosted MEMBER _hosted NOTIFY hostedChanged FINAL)
  /// The shell draws the picture, so the section must not.
  Q_PROPERTY(bool drawnByShell READ isDrawnByShell NOTIFY drawnByShellChanged FINAL)
  Q_PROPERTY(bool hasSubject READ hasSubject NOTIFY changed FINAL)
  Q_PROPERTY(MediaItem item READ item NOTIFY changed FINAL)
  Q_PROPERTY(QString label READ label NOTIFY changed FINAL)
  Q_PROPERTY(QString subtitle READ subtitle NOTIFY changed FINAL)
  Q_PROPERTY(bool canPlay READ canPlay NOTIFY changed FINAL)
  Q_PROPERTY(bool canOpen READ canOpen NOTIFY changed FINAL)

public:
  using QObject::QObject;
  ~ImmersiveFocus() override;

  /// The nearest one around an item, or around an object that is declared in one; may be null.
  static ImmersiveFocus* of(QObject* inner);

  /// The focus has come to this title. It is shown once the focus has rested there.
  void report(ImmersiveSubject subject);
  Q_INVOKABLE void report(const MediaItem& item) { report(ImmersiveSubject{item}); }
  /// At once, for whoever has waited already.
  void show(ImmersiveSubject subject);
  /// Like `show`, but a title that was reported and still waits will follow.
  void update(ImmersiveSubject subject);
  Q_INVOKABLE void clear();

  Q_INVOKABLE void play() const;
  Q_INVOKABLE void open() const;

  bool isHosted() const { return _hosted; }
  bool isDrawnByShell() const { return _drawnByShell; }
  void setDrawnByShell(bool drawn);
  bool hasSubject() const { return _shown.has_value(); }
  bool shows(const ImmersiveSubject& subject) const {
    return _shown && _shown->isSameTitle(subject);
  }
  MediaItem item() const { return _shown ? _shown->item : MediaItem(); }
  QString label() const { return _shown ? _shown->label : QString(); }
  QString subtitle() const { return _shown ? _shown->subtitle : QString(); }
  bool canPlay() const { return _shown && _shown->onPlay; }
  bool canOpen() const { return _shown && _shown->onOpen; }

  void classBegin() override {}
  void componentComplete() override;

signals:
  void changed();
  void hostedChanged();
  void drawnByShellChanged();

private:
  std::optional<ImmersiveSubject> _shown;
  bool _hosted = true;
  bool _drawnByShell = false;
  Timer _switch;
  Timer _prefetch;
};

/// The shell's side: finds the scope of the active section, and tells it that it is drawn.
class ImmersiveHost : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QQuickItem* section READ section WRITE setSection NOTIFY changed FINAL)
  /// Null for a section that has none, or doesn't want it hosted.
  Q_PROPERTY(ImmersiveFocus* scope READ scope NOTIFY changed FINAL)

public:
  using QObject::QObject;

  QQuickItem* section() const { return _section; }
  void setSection(QQuickItem* section);
  ImmersiveFocus* scope() const;

signals:
  void changed();

private:
  void update();

  QPointer<QQuickItem> _section;
  QPointer<ImmersiveFocus> _found;
};
