#pragma once

#include "base/json.h"
#include "base/waiting.h"
#include "store/source.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

/// Whether a source's subscription is active, until when, and how old its catalog is.
class SourceStanding : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString sourceId MEMBER _sourceId WRITE setSourceId NOTIFY changed)
  /// Two or three short lines.
  Q_PROPERTY(QString text READ text NOTIFY changed)

public:
  explicit SourceStanding(QObject* parent = nullptr);

  void setSourceId(const QString& sourceId);
  QString text() const;

signals:
  void changed();

private:
  void followSource();
  QString status() const;
  QCoro::Task<> loadAccount();
  QCoro::Task<> loadCatalogDate();

  QString _sourceId;
  std::optional<Source> _checked;
  bool _isChecking = true;
  std::optional<Json> _account;
  std::optional<QDateTime> _catalogDate;
  Turn _source;
};
