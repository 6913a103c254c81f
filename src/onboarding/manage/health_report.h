#pragma once

#include "sources/source_health.h"

#include <QObject>
#include <QVariantList>
#include <QtQml/qqmlregistration.h>

/// A source's last 30 days in words and bars.
class HealthReport : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString sourceId MEMBER _sourceId WRITE setSourceId NOTIFY changed)
  /// Enough was played to judge by.
  Q_PROPERTY(bool telling READ isTelling NOTIFY changed)
  Q_PROPERTY(QString figures READ figures NOTIFY changed)
  /// Empty unless it is marked.
  Q_PROPERTY(QString trend READ trend NOTIFY changed)
  Q_PROPERTY(bool improving READ isImproving NOTIFY changed)
  /// One for each day, oldest first: `height`, `color` and `tooltip`.
  Q_PROPERTY(QVariantList bars READ bars NOTIFY changed)

public:
  using QObject::QObject;

  void setSourceId(const QString& sourceId);
  bool isTelling() const { return _summary.opens >= 3; }
  QString figures() const;
  QString trend() const;
  bool isImproving() const { return _summary.trendPct() > 0; }
  QVariantList bars() const;

signals:
  void changed();

private:
  QString _sourceId;
  HealthSummary _summary;
};
