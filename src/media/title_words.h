#pragma once

#include "media/title_marks.h"

#include <QVarLengthArray>

/// A word of a provider's title, with what parts it from its neighbours. It looks into the text.
struct TitleWord {
  /// The later ones part more. A dash with a blank beside it parts more than that of "X-Men".
  enum Gap : quint8 { Blank, Slash, Hyphen, Colon, Dash, Bar };

  QStringView text;
  const TitleMark* mark = nullptr;
  Gap before = Blank;
  Gap after = Blank;
  const QChar* bracket = nullptr; ///< Opens the brackets that it stands in.
  bool isCapital = false;         ///< It has no small letter.
  bool isLeft = true;             ///< Belongs to the title.

  bool is(TitleMark::Sort sort) const { return mark && mark->sort == sort; }
  /// Neither a mark nor in brackets.
  bool isOwn() const { return !mark && !bracket; }
  bool isNumber() const;
  /// 0 for any other word.
  int year() const;
};

using TitleWords = QVarLengthArray<TitleWord, 24>;

/// The text has plain signs. In a file's name dots and underscores part the words, too.
TitleWords wordsOf(QStringView text, bool isFileName = false);
