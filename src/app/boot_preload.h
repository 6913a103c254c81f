#pragma once

#include "base/waiting.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

class QQuickWindow;
struct PictureWish;

/// What happens behind the splash: the first frame, signing in to the current source, and decoding
/// the covers of the titles to continue. Every wait has its limit, so the progress always
/// reaches 1.
class BootPreload : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The program has one.")
  Q_PROPERTY(double progress READ progress NOTIFY progressChanged)

public:
  QCoro::Task<> run(QQuickWindow& window);
  double progress() const { return _progress; }

signals:
  void progressChanged();

private:
  QCoro::Task<> warmCovers(qreal pixelRatio, int windowWidth);
  QCoro::Task<> warmCover(PictureWish wish, qsizetype count);
  /// Never goes back.
  void to(double value);

  double _progress = 0;
  double _target = 0; ///< what the progress creeps towards during a wait
  int _warmCovers = 0;
  Timer _easing;
  Turn _life;
};
