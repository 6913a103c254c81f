#pragma once

#include "base/turn.h"
#include "metadata/available_titles.h"

#include <QtQml/qqmlregistration.h>

/// A second film to follow the one of the page.
class DoubleFeature : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of a film's page")
  /// "Salt Meridian + Ice Chart"; empty while there is no second film.
  Q_PROPERTY(QString titles READ titles NOTIFY changed)
  /// "3 h 55 in all"; empty unless both lengths are known.
  Q_PROPERTY(QString length READ length NOTIFY changed)

public:
  using QObject::QObject;

  /// The first of `similar` that is a film, another one, and not finished.
  static std::optional<AvailableTitle> companionOf(const QList<AvailableTitle>& similar,
                                                   const QSet<QString>& finishedIds,
                                                   const QString& filmId);

  /// None is offered to a child or under an age limit: the second film would pass no gate.
  QCoro::Task<> find(MediaItem film, int minutes, QList<AvailableTitle> similar);

  const std::optional<VariantGroup>& companion() const { return _companion; }
  QString titles() const { return _titles; }
  QString length() const;

signals:
  void changed();

private:
  std::optional<VariantGroup> _companion;
  QString _titles;
  int _minutes = 0;
  Turn _life;
};
