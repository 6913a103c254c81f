#pragma once

#include "base/turn.h"
#include "base/waiting.h"
#include "ui/pages/section_gate.h"

#include <QtQml/qqmlregistration.h>

/// The controller of the discover section: which of its tiles can work, and what decorates them.
class Discovery : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// Of "tonight", "tonight_tv", "surprise" and "trailer_feed"; never empty.
  Q_PROPERTY(QStringList offers READ offers CONSTANT)
  /// Addresses of the household's own posters.
  Q_PROPERTY(QStringList covers MEMBER _covers NOTIFY changed)
  /// `MediaItem`s.
  Q_PROPERTY(QVariantList channels MEMBER _channels NOTIFY changed)

public:
  explicit Discovery(QObject* parent = nullptr);

  static QStringList offers();
  Q_INVOKABLE static void open(const QString& offer);

signals:
  void changed();

private:
  void decorate();

  QStringList _covers;
  QVariantList _channels;
  SectionGate _gate{*this};
  Turn _turn;
};
