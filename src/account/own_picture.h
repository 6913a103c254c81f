#pragma once

#include "base/result.h"
#include "base/waiting.h"

/// Stores the middle of a picture file, as a small square, with the signed-in account, and gives
/// its address. Fails with `Unreadable` when the file is no picture.
QCoro::Task<Result<QString>> uploadOwnPicture(QString path);
