#pragma once

#include "metadata/available_titles.h"

#include <QDate>

/// The movie database's editorial lists, as far as a source offers them: "gems", "minis" (series),
/// "oscars", "palmes", "twist" and "cult90".
namespace Collections {

/// Five to fifteen titles, or none.
QCoro::Task<QList<AvailableTitle>> of(QString sourceId, QString name, Audience audience);

struct OfTheDay {
  QString name;
  QList<AvailableTitle> titles;

  /// The heading of its row.
  QString title() const;
};
/// That day's collection, or the next one that the source can fill.
QCoro::Task<std::optional<OfTheDay>> ofTheDay(QString sourceId, Audience audience, QDate day);

/// The line under a card of that collection.
QString reason(const QString& name, const TmdbRef& ref);
/// 0 when the item tells none.
int catalogYear(const MediaItem& item);

} // namespace Collections
