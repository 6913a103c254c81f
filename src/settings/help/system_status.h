#pragma once

#include "base/waiting.h"
#include "store/source.h"
#include "ui/lists/rows_model.h"

struct StatusRow {
  Q_GADGET
  Q_PROPERTY(QString icon MEMBER icon)
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(QString fact MEMBER fact)

public:
  QString icon;
  QString name;
  QString fact;

  bool operator==(const StatusRow&) const = default;
};

/// What a support person asks first. Found out once, when the page opens.
class SystemStatus : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(RowsModelBase* rows READ rows CONSTANT)
  Q_PROPERTY(QString journal MEMBER _journal CONSTANT)
  /// There is somebody to send it to.
  Q_PROPERTY(bool hasSupport READ hasSupport CONSTANT)

public:
  explicit SystemStatus(QObject* parent = nullptr);

  RowsModelBase* rows() { return &_rows; }
  static bool hasSupport();
  Q_INVOKABLE void copyJournal() const;

private:
  QCoro::Task<> measureBackend();
  QCoro::Task<> countCatalog(Source source);
  void show();

  QString _journal;
  QString _backend = QStringLiteral("…");
  QString _catalog;
  Millis _openedAt = Clock::steady();
  Timer _everySecond;
  RowsModel<StatusRow, &StatusRow::icon> _rows{this};
  Turn _life;
};
