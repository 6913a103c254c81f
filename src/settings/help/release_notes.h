/*
 * Offers the release notes to QML as a model and a loading flag. Making the object already starts
 * the first fetch, and load() repeats it.
 */
#pragma once

#include "base/waiting.h"
#include "ui/lists/rows_model.h"

struct ReleaseRow {
  Q_GADGET
  Q_PROPERTY(QString version MEMBER version)
  Q_PROPERTY(QString date MEMBER date)
  Q_PROPERTY(QStringList notes MEMBER notes)

public:
  // The key of the rows in _releases.
  QString version;
  QString date;
  QStringList notes;

  bool operator==(const ReleaseRow&) const = default;
};

/// What each version brought, in the interface's language.
class ReleaseNotes : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(RowsModelBase* releases READ releases CONSTANT)
  Q_PROPERTY(bool loading MEMBER _loading NOTIFY changed)

public:
  explicit ReleaseNotes(QObject* parent = nullptr);

  RowsModelBase* releases() { return &_releases; }
  Q_INVOKABLE void load();

signals:
  void changed();

private:
  QCoro::Task<> fetch();

  // True from the start, as the constructor loads at once.
  bool _loading = true;
  RowsModel<ReleaseRow, &ReleaseRow::version> _releases{this};
  Turn _turn;
};
