/*
 * Declares the rows that QML lists for the sources, and the object that fills them and takes the
 * user's actions. The actions return nothing to QML: their effects come back as new rows, dialogs,
 * pages or toasts.
 */
#pragma once

#include "base/waiting.h"
#include "store/source.h"
#include "ui/lists/rows_model.h"

struct SourceRow {
  Q_GADGET
  Q_PROPERTY(QString sourceId MEMBER sourceId)
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(QString kind MEMBER kind)
  Q_PROPERTY(bool isCurrent MEMBER isCurrent)
  Q_PROPERTY(bool offersImport MEMBER offersImport)

public:
  QString sourceId;
  QString name;
  QString kind;
  bool isCurrent = false;
  bool offersImport = false;

  // Compares all five fields, so a source that was renamed or became current gives an unequal row
  // under the same id.
  bool operator==(const SourceRow&) const = default;
};

/// The list of the household's sources, and what can be done with each.
class SourceManager : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(RowsModelBase* rows READ rows CONSTANT)

public:
  explicit SourceManager(QObject* parent = nullptr);

  RowsModelBase* rows() { return &_rows; }

  Q_INVOKABLE void select(const QString& sourceId);
  Q_INVOKABLE void showHealth(const QString& sourceId);
  Q_INVOKABLE void diagnose(const QString& sourceId);
  Q_INVOKABLE void importFrom(const QString& sourceId);
  Q_INVOKABLE void confirmRemove(const QString& sourceId);

private:
  void refresh();
  QCoro::Task<> runDiagnosis(Source source);
  QCoro::Task<> runImport(Source source, Source target);

  // Rows are identified by their source id, which therefore has to be unique in the list.
  RowsModel<SourceRow, &SourceRow::sourceId> _rows{this};
  // Coroutines take a token from this before they wait, and ask it afterwards whether they may go
  // on.
  Turn _life;
};
