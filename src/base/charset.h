#pragma once

#include <QByteArrayView>

/// The rule for text that names no charset: UTF-8 where it can be, else Latin-1. A few bad bytes
/// among many good sequences are damage, not another charset.
bool looksLikeUtf8(QByteArrayView bytes);
