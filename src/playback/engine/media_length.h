#pragma once

#include <QString>
#include <optional>

/// How many seconds a file of ours plays; none when the engine can't open it. It blocks: ask in the
/// background, once the interface thread has called `ensureMediaEngine`.
std::optional<double> mediaSeconds(const QString& path);
