#pragma once

#include <QString>

/// A text from outside: by its byte-order mark, else UTF-8 if it can be, whatever charset is named:
/// many servers say the same of all that they hold. Otherwise it is in the named one, or Latin-1
/// where that is none or unknown.
QString decodedText(QByteArrayView bytes, const QByteArray& charset = {});

/// Whoever says Latin-1 means Windows-1252, which has "œ", "€" and "’" where the former has
/// nothing.
QString fromLatin1(QByteArrayView bytes);

/// Tells a text, which may go on for long, from a video or a picture.
bool looksLikeText(QByteArrayView beginning);

/// Tells a page for people, such as a router's own, from what a program has asked for.
bool looksLikeWebPage(QByteArrayView beginning);

/// A few bad bytes among many good sequences are damage, not another charset.
bool looksLikeUtf8(QByteArrayView bytes);
