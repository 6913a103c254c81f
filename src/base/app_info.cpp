#include "base/app_info.h"

QString AppInfo::version() { return QStringLiteral(TAVLO_VERSION); }

int AppInfo::buildNumber() { return TAVLO_BUILD_NUMBER; }
