#pragma once

#include <QString>

namespace AppInfo {

/// "1.0.0"
QString version();
int buildNumber();
/// What the backend calls this kind of client, on whichever system it runs.
inline const QString platform = QStringLiteral("windows");

} // namespace AppInfo
