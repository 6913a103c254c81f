#pragma once

#include "metadata/available_titles.h"
#include "ui/lists/rows_model.h"

/// A title of the source that the movie database has named: a similar one, or a person's credit.
struct TitleRow {
  Q_GADGET
  Q_PROPERTY(MediaItem item MEMBER item)
  Q_PROPERTY(QString role MEMBER role)
  Q_PROPERTY(double rating MEMBER rating)

public:
  QString key;
  MediaItem item;
  QString role;
  double rating = 0;

  bool operator==(const TitleRow&) const = default;
};

class TitleRows : public RowsModel<TitleRow, &TitleRow::key> {
public:
  using RowsModel::RowsModel;

  void showTitles(const QList<AvailableTitle>& titles);
  /// Opens that title's page.
  void open(int row) const;
};

/// Those of `refs` that the current source has for whoever is watching; see `availableTitles`.
QCoro::Task<QList<AvailableTitle>> titlesOnOffer(QList<TmdbRef> refs,
                                                 std::optional<MediaKind> kind);

/// "Ana Lopez Vidal" gives "AL", a blank name "?": what stands in for a photo.
QString initialsOf(const QString& name);
