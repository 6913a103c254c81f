#pragma once

#include <QStringList>
#include <exception>
#include <functional>

/// The session journal: the last 600 lines in memory, all of them in "logs/session.log".
/// Credentials are masked before a line is kept anywhere. Any thread may call; nothing here fails.
namespace AppLog {

/// Makes the last run's file "session_prev.log" and begins this run's. Earlier lines have waited.
void init();
/// The tags "err", "report" and "freeze" reach the disk within 120 ms, all others within 2 s.
void add(const QString& tag, const QString& text);
/// Blocks until every line is in the file.
void flushNow();

/// The text with user names, passwords, tokens and device addresses masked. Mask first, cut
/// afterwards: a cut address is no longer recognised.
QString scrub(const QString& text);

QStringList tail(int count);
QString dump(int count);
/// Today's lines of this run and the one before. Reads files.
QString todayJournal();
/// The end of the previous run's file; empty when there is none. Reads a file.
QString previousSessionTail();

/// Notes an exception that nobody was there to catch, and tells `onUncaught`.
void uncaught(const std::exception& error);
inline std::function<void(const QString& message)> onUncaught;

} // namespace AppLog
