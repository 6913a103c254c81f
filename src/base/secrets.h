#pragma once

#include <QStringList>

/// The values that must never be written down, wherever in a text they stand. `AppLog::scrub` masks
/// them. Any thread may call.
namespace Secrets {

/// For the rest of the run, also in their percent-encoded form.
void remember(const QStringList& values);
/// A short value counts only as a word of its own, and one of under three characters not at all.
QString masked(QString text);

} // namespace Secrets
