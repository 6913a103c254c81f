/*
 * Cuts a title into words in one pass from left to right, noting for each the strongest gap on
 * either side, the bracket around it and the mark that its text matches. The pass reads gaps and
 * brackets until a word begins, then hands the word to `add`, which may join it to the word before
 * when both together spell a mark. The words are views and pointers into the caller's text, so
 * that text has to outlive them.
 */
#include "media/title_words.h"

#include "media/title_text.h"

#include <algorithm>
#include <optional>

namespace {

using Gap = TitleWord::Gap;

bool isOpening(QChar c) { return c == u'[' || c == u'('; }
bool isClosing(QChar c) { return c == u']' || c == u')'; }

/// The dots of "S.W.A.T" and "2.0".
bool isOfInitials(QStringView text, qsizetype dot) {
  const auto isLetterAt = [&](qsizetype at) {
    return at >= 0 && at < text.size() && text[at].isLetterOrNumber();
  };
  // One character stands alone on each side, both digits or both not: the dots of "S.W.A.T" and
  // "2.0" pass, that of "H.2" doesn't.
  return isLetterAt(dot - 1) && !isLetterAt(dot - 2) && isLetterAt(dot + 1) &&
         !isLetterAt(dot + 2) && text[dot - 1].isDigit() == text[dot + 1].isDigit();
}

class Splitter {
public:
  Splitter(QStringView text, bool isFileName) : _text(text), _isFileName(isFileName) {}

  TitleWords split() {
    Gap gap = Gap::Blank;
    const QChar* closing = nullptr;
    const QChar* bracket = nullptr;
    for (qsizetype at = 0; at < _text.size();) {
      const QChar* const sign = _text.begin() + at;
      if (const auto here = gapAt(at)) {
        // Of several signs in a row the strongest counts: " - " reads as Blank, Dash, Blank and
        // gives Dash.
        gap = std::max(gap, *here);
        ++at;
      } else if (isOpening(*sign) && !closing && !isOfTitle(at)) {
        closing = closingOf(at);
        bracket = closing ? sign : nullptr;
        // A bracket that stays open encloses nothing and parts like a bar: in "Up (HD" the word
        // "HD" has no bracket.
        if (!closing) gap = Gap::Bar;
        ++at;
      } else if (isClosing(*sign)) {
        closing = bracket = nullptr;
        gap = Gap::Bar;
        ++at;
      } else {
        const qsizetype end = endOfWord(at);
        // The gap gathered so far lies before this word; `add` also enters it as the `after` of
        // the previous one.
        add({.text = _text.sliced(at, end - at), .before = gap, .bracket = bracket});
        gap = Gap::Blank;
        at = end;
      }
    }
    // No further word will set the `after` of the last one, so the signs at the end of the text
    // are entered here.
    if (!_words.empty()) _words.back().after = gap;
    // The words are moved out, so a Splitter serves for one call.
    return std::move(_words);
  }

private:
  std::optional<Gap> gapAt(qsizetype at) const {
    const QChar c = _text[at];
    if (c.isLetterOrNumber()) return std::nullopt;
    if (TitleText::isBlank(c)) return Gap::Blank;
    if (c == u'|') return Gap::Bar;
    if (c == u':') return Gap::Colon;
    // "The.Film_2.0" gives "The", "Film" and "2.0" as a file's name; in other titles dots and
    // underscores stay inside the word.
    if (_isFileName && (c == u'_' || (c == u'.' && !isOfInitials(_text, at)))) return Gap::Blank;
    const bool isDash = c == u'-' || c == u'–' || c == u'—';
    if (!isDash && c != u'/' && c != u'·' && c != u'•') return std::nullopt;
    // The tests for the two ends come first, since the later ones look at the neighbouring
    // characters.
    const bool isFree = at == 0 || at + 1 == _text.size() || TitleText::isBlank(_text[at - 1]) ||
                        TitleText::isBlank(_text[at + 1]);
    return isFree ? Gap::Dash : isDash ? Gap::Hyphen : Gap::Slash;
  }

  /// Null for a bracket that stays open.
  const QChar* closingOf(qsizetype opening) const {
    const auto found = std::find_if(_text.begin() + opening, _text.end(), isClosing);
    return found == _text.end() ? nullptr : &*found;
  }

  /// "[REC] 2", "(500) Days of Summer" and "(T)Raumschiff": brackets of the title itself.
  bool isOfTitle(qsizetype opening) const {
    const QChar* const closing = closingOf(opening);
    // Once a word of the title itself has been read, a later bracket is taken for an addition, as
    // in "Up (USA)".
    if (!closing || std::ranges::any_of(_words, &TitleWord::isOwn)) return false;
    const QStringView inside(_text.begin() + opening + 1, closing);
    const auto isPlain = [](QChar c) { return c.isLetterOrNumber() && !c.isLower(); };
    if (inside.isEmpty() || inside.size() > 3 || TitleMark::of(inside)) return false;
    if (!std::ranges::all_of(inside, isPlain)) return false;
    const bool isGlued = closing + 1 < _text.end() && closing[1].isLetter();
    // Letters need three signs, as in "[REC]", or a letter right behind the bracket, as in
    // "(T)Raumschiff". Digits need exactly three without a leading zero: "(500)" passes, "(12)"
    // doesn't.
    return inside[0].isLetter() ? isGlued || inside.size() == 3
                                : inside.size() == 3 && inside[0] != u'0';
  }

  qsizetype endOfWord(qsizetype at) const {
    if (isOpening(_text[at])) at = closingOf(at) + 1 - _text.begin();
    while (at < _text.size() && !isOpening(_text[at]) && !isClosing(_text[at]) && !gapAt(at)) ++at;
    return at;
  }

  void add(TitleWord word) {
    const qsizetype dot = word.text.indexOf(u'.');
    // A word with a dot gets its mark through the two parts around the first dot: "H.265" is
    // looked up as "H265".
    word.mark = dot < 0 ? TitleMark::of(word.text)
                        : markOfBoth(word.text.first(dot), word.text.sliced(dot + 1));
    word.isCapital = std::ranges::none_of(word.text, [](QChar c) { return c.isLower(); });
    if (_words.empty()) return _words.append(word);
    TitleWord& last = _words.back();
    last.after = word.before;
    // Words join across a blank, slash or hyphen, but not across a colon, a free dash, a bar or
    // the edge of a bracket.
    const TitleMark* both = word.before <= Gap::Hyphen && word.bracket == last.bracket
                                ? markOfBoth(last.text, word.text)
                                : nullptr;
    if (!both) return _words.append(word);
    // The view is stretched over the gap, so the joined word reads as written, "WEB-DL". Its
    // `after` is set again by the next word or at the end of `split`.
    last.text = QStringView(last.text.begin(), word.text.end());
    last.mark = both;
  }

  /// "H 265", "H.265", "WEB-DL", "Blu-ray"
  static const TitleMark* markOfBoth(QStringView first, QStringView second) {
    // Three and three characters at most fill the six places of `both`; fewer than four together
    // don't count as a joined mark.
    if (first.size() > 3 || second.size() > 3 || first.size() + second.size() < 4) return nullptr;
    QVarLengthArray<QChar, 6> both(first.begin(), first.end());
    both.append(second.begin(), second.size());
    const TitleMark* mark = TitleMark::of(both);
    // Relies on the order of `TitleMark::Sort`: the sorts after `Copy` don't come about by
    // joining.
    return mark && mark->sort <= TitleMark::Copy ? mark : nullptr;
  }

  QStringView _text;
  bool _isFileName;
  TitleWords _words;
};

} // namespace

bool TitleWord::isNumber() const {
  // ASCII digits alone count here, while the splitting takes any Unicode digit as part of a word.
  return std::ranges::all_of(text, [](QChar c) { return c >= u'0' && c <= u'9'; });
}

int TitleWord::year() const {
  const int number = TitleText::yearIn(text);
  return number >= 1900 && number < 2100 && TitleText::isPlausibleYear(number) ? number : 0;
}

TitleWords wordsOf(QStringView text, bool isFileName) { return Splitter(text, isFileName).split(); }
