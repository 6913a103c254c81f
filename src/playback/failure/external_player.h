#pragma once

#include <QStringList>

/// VLC, where it is installed: the way out for a stream that the engine can't play.
namespace ExternalPlayer {

/// The program's path; empty when there is none.
QString find();
QStringList arguments(const QString& url, double start, const QString& title);
/// Starts it as a process of its own, on an http address.
[[nodiscard]] bool open(const QString& url, double start, const QString& title);

} // namespace ExternalPlayer
