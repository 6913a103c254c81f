#pragma once

#include <QStringList>

/// The address itself, then what a panel may serve in its place: the other live format, or the
/// other common containers of a film or an episode. Never empty.
QStringList candidatesFor(const QString& address);

/// "ts" or "m3u8" for a panel's live address; else empty.
QString liveFormatOf(const QString& url);
