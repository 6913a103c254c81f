#pragma once

#include "base/result.h"
#include "base/waiting.h"

/// Makes a personal list of a CSV file that a film-tracking service has exported.
namespace ListImport {

struct Row {
  QString title;
  QString year{}; ///< may be empty
  bool series = false;

  bool operator==(const Row&) const = default;
};

struct Outcome {
  qsizetype added = 0;
  QStringList unmatched; ///< "Title (1999)", in the order of the file
};

/// The records that aren't blank. Never fails: bad quoting only makes other fields.
QList<QStringList> csv(QStringView text);
/// Each title and year once; empty when the text is no such export.
QList<Row> parse(QStringView text);

/// Told how many rows are done; false calls the import off.
using Progress = std::function<bool(qsizetype done)>;
/// Looks each title up in the source's catalog. Makes no list when none is found, when it is called
/// off, or when the list can't be saved.
QCoro::Task<Result<Outcome>> importInto(QString sourceId, QList<Row> rows, QString name,
                                        Progress progress = {});

} // namespace ListImport
