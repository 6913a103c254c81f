#pragma once

#include "catalog/catalog_values.h"
#include "store/source.h"

#include <QCoroTask>

/// Keeps the stored catalogs current without asking their providers too often.
namespace CatalogRefresh {

/// Joins the import that runs; else imports a kind that has no cards, and refreshes one whose
/// provider wasn't asked for ten minutes (a portal: six hours). When nobody had to be asked, the
/// outcome is `Unchanged`.
QCoro::Task<ImportOutcome> ifDue(Source source, MediaKind kind);

/// Fetches the lists of the current source and of all panels that haven't come today: overnight
/// their titles may have got new ids. Calls `onNewDay` once a day, after the current source's.
QCoro::Task<> renewAll(std::function<void()> onNewDay);

/// The next `renewAll` fetches this source's lists once more today, unless they have only just
/// come.
QCoro::Task<> renewAgain(QString sourceId);

/// False while there are no cards, and after a portal's sync that was cut short.
QCoro::Task<bool> isComplete(Source source, MediaKind kind);

/// The next `ifDue` no longer counts the times that this source was asked.
void forgetNetMemo(const QString& sourceId);

/// Empties all snapshots and the catalog of this source, and begins to fetch it anew.
QCoro::Task<> clearCaches(QString sourceId);

} // namespace CatalogRefresh
