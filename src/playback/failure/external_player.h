#pragma once

#include <QStringList>

/// VLC, where it is installed: the way out for a stream that the engine can't play.
namespace ExternalPlayer {

/// The program's path; empty when there is none.
QString find();
/// Starts it as a process of its own, on an http address. A command line is open to every user of
/// the machine, so the address goes through a file of the owner's alone, which is soon removed.
[[nodiscard]] bool open(const QString& url, double start, const QString& title);

} // namespace ExternalPlayer
