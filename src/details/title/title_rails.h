#pragma once

#include "base/turn.h"
#include "details/title/title_rows.h"

struct CastRow {
  Q_GADGET
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(QString role MEMBER role)
  Q_PROPERTY(QString photo MEMBER photo)
  Q_PROPERTY(QString initials MEMBER initials)

public:
  int place = 0; ///< one person may be billed twice
  int personId = 0;
  QString name;
  QString role;
  QString photo;
  QString initials;

  bool operator==(const CastRow&) const = default;
};

/// The two rails at the foot of a title's page: its cast, and the similar titles on offer.
class TitleRails : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of a title's page")
  Q_PROPERTY(RowsModelBase* cast READ cast CONSTANT)
  Q_PROPERTY(RowsModelBase* similar READ similar CONSTANT)

public:
  using QObject::QObject;

  /// `kind` is that of the page.
  QCoro::Task<> show(TmdbDetail detail, MediaKind kind);
  Q_INVOKABLE void openPerson(int row) const;
  Q_INVOKABLE void openSimilar(int row) const { _similar.open(row); }

  RowsModelBase* cast() { return &_cast; }
  RowsModelBase* similar() { return &_similar; }

signals:
  void similarFound(const QList<AvailableTitle>& titles);

private:
  RowsModel<CastRow, &CastRow::place> _cast{this};
  TitleRows _similar{this};
  Turn _life;
};
