#pragma once

// Providers write one name in many ways: "Drama", "DRAMA ✨", "𝗗𝗿𝗮𝗺𝗮". These compare what it says.
// They may be called from any thread.

#include "base/pattern.h"

/// The words of a name in small letters, without accents, signs and ornaments: "┃FR┃ Érotique ✨
/// 4ᴷ" gives "fr erotique 4k", and so does a flag in place of the code. Every script keeps its
/// letters.
QString plainWords(const QString& name);
/// The same run together, with the "+" that parts "Canal+" from "Canal"; the name itself when it
/// has neither letters nor digits.
QString nameKey(const QString& name);

/// Words and phrases to look for in `plainWords`. They are written as people write them, with
/// commas between them; "*" stands for any letters before or after: "*porn*, für erwachsene".
class WordList {
public:
  explicit WordList(const QString& words);

  bool isIn(const QString& plain) const;

private:
  struct Parts {
    QStringList words; ///< sorted
    // Of a text that has a blank before and after it.
    QStringList beginnings; ///< of words
    QStringList pieces;     ///< anywhere
  };
  static Parts partsOf(const QString& words);
  explicit WordList(Parts parts);

  QStringList _words;
  Pattern _beginnings;
  Pattern _pieces;
};
