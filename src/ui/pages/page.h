#pragma once

#include <QVariantAnimation>
#include <span>

#include "base/waiting.h"
#include "ui/focus/focus_keeper.h"

/// One entry of the stack: a screen, a dialog, a sheet or a toast. `Page.qml` adds the look.
class Page : public FocusKeeper {
  Q_OBJECT
  QML_NAMED_ELEMENT(PageBase)
  Q_PROPERTY(Kind kind MEMBER _kind NOTIFY changed)
  Q_PROPERTY(Transition transition MEMBER _transition NOTIFY changed)
  /// False: BACK emits `back` and the page stays. The root page never closes on BACK.
  Q_PROPERTY(bool closesOnBack MEMBER _closesOnBack NOTIFY changed)
  /// Any page lies above this one; toasts don't count.
  Q_PROPERTY(bool covered READ isCovered NOTIFY coveredChanged)
  /// A screen lies above this one, not only dialogs and sheets.
  /// Another sheet lies above this one, and takes its place.
  Q_PROPERTY(bool coveredBySheet READ isCoveredBySheet NOTIFY coveredChanged)
  /// Runs from 0 to 1 while the page comes, and back while it goes.
  Q_PROPERTY(qreal presence READ presence NOTIFY presenceChanged)
  Q_PROPERTY(bool isOpen READ isOpen NOTIFY closed)

public:
  enum Kind { Screen, Dialog, Sheet, Toast };
  Q_ENUM(Kind)
  enum Transition { FadeThrough, ZoomPoster, Cut };
  Q_ENUM(Transition)

  explicit Page(QQuickItem* parent = nullptr);
  ~Page() override;

  /// The page that an item, or an object declared in it, belongs to.
  static Page* of(QObject* object);

  const QString& name() const { return _name; }
  Kind kind() const { return _kind; }
  bool isCovered() const { return _covered; }
  bool isCoveredByScreen() const { return _coveredByScreen; }
  bool isCoveredBySheet() const { return _coveredBySheet; }
  /// It lies so deep that its pictures are let go. They are back before it is seen again.
  bool isResting() const { return _resting; }
  bool isOpen() const { return !_answer.isResolved(); }
  qreal presence() const { return _presence; }

  /// Comes when the page has closed and the focus is back; invalid after BACK.
  Pending<QVariant> answer() const { return _answer; }

  /// Closes the page, also from below others. The first answer counts.
  Q_INVOKABLE void close(const QVariant& answer = {});

  /// Does what BACK does.
  Q_INVOKABLE void goBack();

signals:
  void back();
  /// The page has left the stack. It is still drawn while it fades: stop sounds and streams here.
  void closed();
  void changed();
  void coveredChanged();
  void presenceChanged();

protected:
  // An item's own handlers ignore the mouse, which would then reach the page below.
  void mousePressEvent(QMouseEvent* event) override;
  void wheelEvent(QWheelEvent* event) override;
  void hoverEnterEvent(QHoverEvent* event) override;
  void hoverMoveEvent(QHoverEvent* event) override;

private:
  friend class Pages;

  void arrive(const QString& name);
  /// `above`: the pages that lie on this one.
  void setCoveredBy(std::span<Page* const> above);
  void setResting(bool resting);
  void setPresence(qreal presence);
  void fade(qreal to, Millis span, QEasingCurve::Type curve);
  Millis fadeTime(bool coming) const;

  QString _name;
  Kind _kind = Screen;
  Transition _transition = FadeThrough;
  bool _closesOnBack = true;
  bool _covered = false;
  bool _coveredByScreen = false;
  bool _coveredBySheet = false;
  bool _resting = false;
  qreal _presence = 0;
  std::optional<Millis> _staysFor; ///< instead of fading, for a page that is replaced
  QVariantAnimation _fade;
  Pending<QVariant> _answer;
};
