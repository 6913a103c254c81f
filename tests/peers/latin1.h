#pragma once

#include <QString>

/// A text as servers write it that call it Latin-1: they mean Windows-1252.
inline QByteArray latin1Of(const QString& text) {
  constexpr QStringView signs = u"€’“”–Œœ";
  constexpr char codes[] = "\x80\x92\x93\x94\x96\x8c\x9c";
  QByteArray bytes = text.toLatin1();
  for (qsizetype i = 0; i < text.size(); ++i)
    if (const auto sign = signs.indexOf(text[i]); sign >= 0) bytes[i] = codes[sign];
  return bytes;
}
