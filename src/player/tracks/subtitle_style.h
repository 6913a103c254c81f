#pragma once

#include <QColor>
#include <QObject>
#include <QVariant>
#include <QtQml/qqmlregistration.h>

/// How subtitle text is drawn.
struct SubtitleLook {
  Q_GADGET
  QML_ANONYMOUS
  Q_PROPERTY(double scale MEMBER scale)
  Q_PROPERTY(QColor color MEMBER color)
  Q_PROPERTY(bool boxed MEMBER boxed)
  Q_PROPERTY(int weight READ drawnWeight)

public:
  double scale = 1;
  QColor color = Qt::white;
  bool boxed = false; ///< on a dark box, instead of outlined
  int weight = 600;

  int drawnWeight() const { return qBound(1, weight / 100, 9) * 100; }
  bool resembles(const SubtitleLook& other) const;
  bool operator==(const SubtitleLook&) const = default;
};

struct SubtitlePreset {
  Q_GADGET
  QML_ANONYMOUS
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(SubtitleLook look MEMBER look)

public:
  QString name;
  SubtitleLook look;
};

/// The household's one look of subtitles. It lives in the settings, so all of these objects
/// agree.
class SubtitleStyle : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(SubtitleLook look READ look NOTIFY changed)
  /// The distance from the bottom of the picture.
  Q_PROPERTY(double bottom READ bottom NOTIFY changed)
  /// The preset that the look equals, or -1.
  Q_PROPERTY(int presetIndex READ presetIndex NOTIFY changed)
  Q_PROPERTY(QVariantList presets READ presetList CONSTANT)
  Q_PROPERTY(QVariantList swatches READ swatches CONSTANT)

public:
  explicit SubtitleStyle(QObject* parent = nullptr);

  static SubtitleLook look();
  static double bottom();
  static int presetIndex();
  static QVariantList presetList();
  static QVariantList swatches();

  Q_INVOKABLE static void applyPreset(int index);
  Q_INVOKABLE static void stepScale(int steps);
  Q_INVOKABLE static void stepBottom(int steps);
  Q_INVOKABLE static void setColor(const QColor& color);
  Q_INVOKABLE static void setBoxed(bool boxed);

signals:
  void changed();
};
