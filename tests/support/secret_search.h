#pragma once

#include "base/files.h"

#include <QStringList>

/// The files below `folder` that hold one of the secrets: plain, percent-encoded, as UTF-16, in
/// Base64 or in hex. Each finding names the file and the form.
QStringList findSecrets(const QStringList& secrets, const QString& folder = Paths::data());
