#pragma once

#include <QString>
#include <optional>
#include <string_view>

/// The ways in which XMLTV documents write times and name channels.
namespace Xmltv {

/// "20240101120000 +0100" as milliseconds since 1970. Without a signed offset it is UTC.
std::optional<qint64> parseTime(std::string_view text);
/// "Channel1.fr" gives "channel1". Empty for an id without letters or digits.
QString normId(const QString& id);
/// "FR| Télé & Co HD" gives "teleandco". May be empty too.
QString normName(const QString& name);

} // namespace Xmltv
