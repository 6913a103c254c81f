#pragma once

#include "base/waiting.h"

#include <QKeyEvent>
#include <QtQml/qqmlregistration.h>

/// Shows the best-rated films, one after the other, once nobody has touched the program for as long
/// as the household has set. Never over another page than its own, nor over a video. Any input ends
/// it, and the key that does so does nothing else.
class Screensaver : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(bool covered MEMBER _covered NOTIFY coveredChanged FINAL)
  Q_PROPERTY(bool showing READ isShowing NOTIFY changed FINAL)
  Q_PROPERTY(QString poster READ poster NOTIFY changed FINAL)
  Q_PROPERTY(QString title READ title NOTIFY changed FINAL)
  Q_PROPERTY(int pictureWidth READ pictureWidth CONSTANT FINAL)

public:
  explicit Screensaver(QObject* parent = nullptr);

  static int pictureWidth() { return 640; }
  bool isShowing() const { return !_slides.isEmpty(); }
  QString poster() const { return _slides.value(_index).poster; }
  QString title() const { return _slides.value(_index).title; }

signals:
  void coveredChanged();
  void changed();

private:
  struct Slide {
    QString poster;
    QString title;
  };

  bool eventFilter(QObject* receiver, QEvent* event) override;
  bool takesKey(const QKeyEvent& event);
  /// Ends the show, and begins to wait for the next.
  void wake();
  bool mayShow() const;
  QCoro::Task<> start();
  void show(qsizetype index);

  bool _covered = false;
  QList<Slide> _slides;
  qsizetype _index = 0;
  std::optional<int> _wakingKey; ///< its repeats and its release are still to come
  Timer _timer;
  Turn _quiet;
};
