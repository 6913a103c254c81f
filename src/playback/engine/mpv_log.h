#pragma once

#include <QStringList>

/// The last 160 lines of the full player's engine log, masked. They travel with reports.
/// Interface thread only.
namespace MpvLog {

/// Of every address only scheme and host stay: a login may stand anywhere in the rest.
QString masked(const QString& line);

void add(const QString& line);
QStringList tail(int count);

/// Whether a message is known to be harmless, whatever its level says.
bool isProbeNoise(const QString& prefix, const QString& text);

} // namespace MpvLog
