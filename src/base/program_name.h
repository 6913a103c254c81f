#pragma once

#include "base/address.h"

#include <functional>

/// Under which name ("User-Agent") each server is asked. Some providers refuse every program that
/// they don't know. Those are asked once more as a player that all of them know, and from then on
/// under that name alone. Any thread may call.
///
/// A server is known by its host and port, so this holds for all that lies there: lists, streams,
/// guides and pictures.
namespace ProgramName {

inline constexpr auto wellKnown = "VLC/3.0.20 LibVLC/3.0.20";

/// Whether these headers name a program: then that holds.
bool isIn(const Address::Headers& headers);
/// `own`, unless the server wants the well-known one.
QByteArray at(const QString& url, const QByteArray& own);
/// Whether that answer may be due to the name: it refuses, and the server has never accepted
/// `name`.
[[nodiscard]] bool mayBeRefused(const QString& url, const QByteArray& name, int status);
/// What was asked for under that name has come. If it was the well-known one, another had been
/// refused.
void noteAccepted(const QString& url, const QByteArray& name);

/// For whoever stores them: the servers that want the well-known name, and what is to happen, on
/// the interface thread, when there is one more.
void restore(const QStringList& servers);
void whenLearnt(std::function<void(const QStringList& servers)> keep);

} // namespace ProgramName
