#pragma once

#include "base/waiting.h"

#include <QColor>
#include <QImage>
#include <QtQml/qqmlregistration.h>

/// An accent for the screen that presents a title, from its poster.
namespace DominantColor {

/// None for a picture that can't be had, and with reduced effects.
QCoro::Task<std::optional<QColor>> of(QString address);
std::optional<QColor> ofPicture(const QImage& picture);

} // namespace DominantColor

/// The vivid tint of a poster, for the glow of its card. A tint that was worked out once is there
/// at once; any other when it is `wanted`, from the picture that the card shows anyway.
///
///     PosterTint { id: tint; address: card.cover; pictureWidth: 160; wanted: card.activeFocus }
class PosterTint : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString address MEMBER _address NOTIFY asked FINAL)
  /// That of the card's `NetImage`.
  Q_PROPERTY(qreal pictureWidth MEMBER _pictureWidth NOTIFY asked FINAL)
  Q_PROPERTY(bool wanted MEMBER _wanted NOTIFY asked FINAL)
  /// False for a grey poster too.
  Q_PROPERTY(bool known READ isKnown NOTIFY changed FINAL)
  Q_PROPERTY(QColor color READ color NOTIFY changed FINAL)

public:
  explicit PosterTint(QObject* parent = nullptr);

  static QCoro::Task<std::optional<QColor>> of(QString address, qreal pictureWidth);
  /// The average of the colourful mid-tones, at a fixed lightness; none for a grey picture.
  static std::optional<QColor> vivid(const QImage& picture);

  bool isKnown() const { return _tint.has_value(); }
  QColor color() const { return _tint.value_or(Qt::transparent); }

signals:
  void asked();
  void changed();

private:
  QCoro::Task<> update();
  void show(std::optional<QColor> tint);

  QString _address;
  qreal _pictureWidth = 160;
  bool _wanted = false;
  std::optional<QColor> _tint;
  Turn _turn;
};
