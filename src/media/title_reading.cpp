/*
 * Reads a title by splitting it into words and deciding which of them are marks. One `Reader`
 * serves one title: it drops marks from the front, handles file names, drops marks from the back,
 * then looks for year and language and joins what is left. The steps share the words, the index of
 * the title's first word and the result, and each relies on those before it. The words are views
 * into the reader's own plain text, so that text must stay unchanged while they are used.
 */
#include "media/title_reading.h"

#include "media/title_text.h"
#include "media/title_words.h"

#include <algorithm>

namespace {

using Gap = TitleWord::Gap;

/// "EXYU" or "18+", which only a bar makes a mark.
bool isShortRun(const TitleWord& word) {
  return word.isCapital && word.text.size() <= 5 && !word.isNumber();
}

bool isUnknownCode(const TitleWord& word) {
  // Up to three letters outside brackets. Such a word may name a language that the table of marks
  // lacks.
  return !word.bracket && word.text.size() <= 3 &&
         std::ranges::all_of(word.text, [](QChar c) { return c.isLetter(); });
}

/// "S02"; of series "S2", too.
int seasonIn(QStringView word, bool isSeries) {
  const qsizetype digits = word.size() - 1;
  // The length is tested first, so an empty word, with -1 digits, returns before `word[0]` is
  // read. "S2" has one digit: enough for a series, too few for a film.
  if (digits < (isSeries ? 1 : 2) || digits > 2 || word[0].toUpper() != u'S') return -1;
  bool isNumber = false;
  const int season = word.sliced(1).toInt(&isNumber);
  return isNumber ? season : -1;
}

bool isSeasonWord(QStringView word) {
  constexpr QStringView words[] = {u"season",   u"saison",  u"staffel", u"temporada",
                                   u"stagione", u"seizoen", u"sezon"};
  return std::ranges::any_of(
      words, [word](QStringView each) { return word.compare(each, Qt::CaseInsensitive) == 0; });
}

class Reader {
public:
  Reader(const QString& written, bool isSeries)
      : _plain(TitleText::withPlainSigns(written)), _isSeries(isSeries) {}

  TitleReading read(const QString& written) {
    _words = wordsOf(_plain);
    dropLeadingMarks();
    // The place is noted before the file name is read, because `readFileName` cuts the plain text
    // there. A text without words keeps 0.
    if (_first < _words.size())
      _found.start = _words[_first].text.begin() - QStringView(_plain).begin();
    readFileName();
    dropMarks();
    findYear();
    // Must follow the dropping of marks, since it weighs just the words no longer left in the
    // title.
    _found.language = language();
    _found.title = title();
    if (_found.title.isEmpty()) _found.title = written;
    // Moves the result out, so `read` can't be called a second time on the same reader.
    return std::move(_found);
  }

private:
  /// Without a small letter in the title, the capitals of a mark say nothing. "JFK" and "S.W.A.T."
  /// are only abbreviations.
  bool isShouted() const {
    bool hasOwn = false;
    bool isAbbreviation = true;
    for (const TitleWord& word : _words) {
      if (!word.isOwn()) continue;
      for (const QChar c : word.text)
        if (c.isLetter() && !c.isUpper()) return false;
      // A second word of the title after a blank, or a run of four capitals, rules out an
      // abbreviation. "DUNE" is shouted by its run of four, "JFK" with three is not.
      isAbbreviation &= !(hasOwn && word.before == Gap::Blank) && longestRun(word.text) <= 3;
      hasOwn = true;
    }
    return !isAbbreviation;
  }

  static int longestRun(QStringView text) {
    int longest = 0;
    int run = 0;
    // Whatever is not a capital resets the run, so "S.W.A.T." comes to 1.
    for (const QChar c : text) longest = std::max(longest, run = c.isUpper() ? run + 1 : 0);
    return longest;
  }

  // Before the title

  void dropLeadingMarks() {
    // Needed before the loop, as `mayLead` and `isPartedFromNext` both ask for it.
    _isShouted = isShouted();
    bool isPending = false; // a word that is a mark only if what follows parts it from the title
    // The last word is not tried, so at least one remains, and `_words[i + 1]` can be read.
    for (qsizetype i = 0; i + 1 < _words.size(); ++i) {
      const TitleWord& word = _words[i];
      if (word.bracket ? isPending : !mayLead(i)) return;
      // A bracket is parted from the title at its last word, where the next word has another
      // bracket or none.
      const bool isParted = word.bracket ? _words[i + 1].bracket != word.bracket
                                         : isPartedFromNext(i) && !(isPending && isLooseTag(i));
      // In "FR| 12 | Le Parrain" the bar parts "FR" and moves the start to 1. "12" then stands at
      // the start between two bars, so it is a rank and moves it to 2. "Le" is no mark and ends
      // the walk.
      if (isParted && holdsTitle(i + 1, word)) {
        if (word.isNumber() && !word.bracket) _found.isRanked = true;
        _first = i + 1;
        isPending = false;
      } else {
        isPending |= !word.bracket;
      }
    }
  }

  bool isLooseTag(qsizetype i) const {
    // Keeps a tag from settling a word still pending before it. In "US 4K Marshals" the "US" stays
    // in the title, whereas in "US 4K - Up" the dash behind the tag drops both.
    return _words[i].is(TitleMark::Tag) && _words[i].after < Gap::Dash;
  }

  bool mayLead(qsizetype i) const {
    const TitleWord& word = _words[i];
    const Gap after = _words[i].after;
    // A number is a rank only between two bars and right behind marks already dropped. Elsewhere
    // it may belong to the title.
    if (word.isNumber())
      return i > 0 && i == _first && word.text.size() <= 3 && word.before == Gap::Bar &&
             after == Gap::Bar;
    // A word that is not in the table may lead only as the very first, before a bar. In a shouted
    // title it needs a bar on both sides, for there its capitals prove nothing.
    if (!word.mark)
      return i == 0 && after == Gap::Bar && isShortRun(word) &&
             (word.before == Gap::Bar || !_isShouted);
    if (word.is(TitleMark::Tag) || after == Gap::Bar) return true;
    if (word.isCapital) return !word.is(TitleMark::Short) || after >= Gap::Colon;
    if (after != Gap::Dash) return false;
    // In small letters a code passes only before a dash and a title with a capital: "fr - Up".
    return word.is(TitleMark::Word) || (word.text[0].isLower() && _words[i + 1].text[0].isUpper());
  }

  bool isPartedFromNext(qsizetype i) const {
    const Gap after = _words[i].after;
    const TitleMark* mark = _words[i].mark;
    if (after == Gap::Bar || !mark || mark->sort == TitleMark::Tag) return true;
    // Compares what the mark asks for with what the text offers, so the order of
    // `TitleMark::Parting` counts. A colon or more satisfies up to `Dash`. A smaller gap satisfies
    // `MixedCase`, or just `Blank` when the title is shouted. `Bar` is met solely by the test
    // above.
    return mark->parting <= (after >= Gap::Colon ? TitleMark::Dash
                             : _isShouted        ? TitleMark::Blank
                                                 : TitleMark::MixedCase);
  }

  /// Some word from there on is no mark, or a likelier title than `lead`.
  bool holdsTitle(qsizetype from, const TitleWord& lead) const {
    return std::any_of(_words.begin() + from, _words.end(), [&](const TitleWord& word) {
      if (word.bracket || word.is(TitleMark::Tag)) return false;
      const bool isTitles = !word.mark || (!word.isCapital && word.mark->sort > TitleMark::Copy);
      // Among marks alone, the one that is harder to part is the likelier title. "FR| US" keeps
      // "US" as its title, as `Dash` is above `Blank`; in "US| FR" the "US" is not dropped.
      return isTitles || word.mark->parting >= (lead.mark ? lead.mark->parting : TitleMark::Dash);
    });
  }

  // "X.2019.MULTI.1080p.WEB-GROUP"

  void readFileName() {
    const auto first =
        std::ranges::find_if(_words.begin() + _first, _words.end(), &TitleWord::isOwn);
    if (first == _words.end()) return;
    const auto last = std::ranges::find_if(_words.rbegin(), _words.rend(), &TitleWord::isOwn);
    const QStringView name(first->text.begin(), last->text.end());
    const auto isDot = [](QChar c) { return c == u'.' || c == u'_'; };
    // It is a file name only if dots or underscores, and no blank, stand between the first and
    // last words of the title.
    if (std::ranges::none_of(name, isDot) || std::ranges::any_of(name, TitleText::isBlank)) return;
    // Keeps the leading marks and replaces the rest, split anew from the start of the title. The
    // indexes up to `_first` stay valid.
    _words.resize(_first);
    for (const TitleWord& word : wordsOf(QStringView(_plain).sliced(_found.start), true))
      _words.append(word);
    _isShouted = isShouted();
    qsizetype cut = _words.size();
    // The last year with a mark of a file behind it wins, so an earlier one can belong to the
    // title. The first word is not tried, which leaves something to call the film.
    for (qsizetype i = _first + 1; i + 1 < _words.size(); ++i)
      if (_words[i].year() && tellsOfFile(i + 1)) cut = i;
    if (cut < _words.size()) {
      _found.year = _words[cut].year();
      _found.yearIsApart = true;
    } else {
      // Without such a year, the title ends at the first word that tells of a file, or is not cut
      // at all.
      for (cut = _first + 1; cut < _words.size() && !tellsOfFile(cut);) ++cut;
    }
    for (qsizetype i = cut; i < _words.size(); ++i) _words[i].isLeft = false;
  }

  bool tellsOfFile(qsizetype i) const {
    const TitleWord& word = _words[i];
    if (!word.mark) return false;
    if (word.mark->sort <= TitleMark::Copy) return true;
    // Callers pass an index behind `_first`, so there is a word before this one.
    return word.isCapital && (_words[i - 1].year() || isParted(i));
  }

  // Behind the title

  void dropMarks() {
    for (qsizetype i = 0; i < _words.size(); ++i)
      if (i < _first || _words[i].bracket || _words[i].is(TitleMark::Tag)) _words[i].isLeft = false;
    // Counts the words still in the title. The loops below stop at one, so that they can't empty
    // it.
    qsizetype left = std::ranges::count(_words, true, &TitleWord::isLeft);
    const auto drop = [&](qsizetype i) {
      _words[i].isLeft = false;
      --left;
    };
    // Words such as "MULTI" may stand in the middle, with other text behind them, and so are taken
    // out before the walk from the end.
    for (qsizetype i = _first + 1; i < _words.size() && left > 1; ++i)
      if (_words[i].isLeft && _words[i].is(TitleMark::Word) && _words[i].isCapital && isParted(i))
        drop(i);
    for (qsizetype i = _words.size() - 1; i >= _first && left > 1; --i) {
      if (!_words[i].isLeft) continue;
      // Drops two words, the number here and "Saison" below, hence the need for more than two. The
      // count is tested first because `isSeasonNumber` also notes the season. "Lupin Saison 2"
      // leaves "Lupin" and "S02".
      if (left > 2 && isSeasonNumber(i))
        drop(i--);
      else if (!isLastMark(i))
        break;
      drop(i);
    }
    // Words in brackets are already out of the title; this only reads a season from them, as in
    // "(S02)", if none was found behind the title.
    for (qsizetype i = 0; _isSeries && _found.season.isEmpty() && i < _words.size(); ++i)
      if (_words[i].bracket && !isSeasonNumber(i)) noteSeason(_words[i].text);
  }

  bool noteSeason(QStringView word) {
    const int season = seasonIn(word, _isSeries);
    // Pads to two digits, so "S2" and "S02" give the same text. Season 0 counts as well.
    if (season >= 0) _found.season = u"S%1"_qs.arg(season, 2, 10, QChar(u'0'));
    return season >= 0;
  }

  /// The number of "Saison 2".
  bool isSeasonNumber(qsizetype i) {
    // `noteSeason` comes last, for it writes the season and must run only when all else fits.
    return _isSeries && i > _first && _words[i].isNumber() && _words[i].text.size() <= 2 &&
           isSeasonWord(_words[i - 1].text) && noteSeason(u'S' + _words[i].text.toString());
  }

  bool isLastMark(qsizetype i) {
    const TitleWord& word = _words[i];
    if (noteSeason(word.text)) return true;
    if (!word.mark)
      return word.before == Gap::Bar && _words[i].after == Gap::Bar && isShortRun(word);
    if (word.is(TitleMark::Copy)) return true;
    if (word.is(TitleMark::Word) && word.before >= Gap::Dash) return true;
    return word.isCapital && isParted(i);
  }

  /// Whether a mark in capitals stands apart from the title before it. A country's code may be the
  /// last word of a title: "Love Island UK".
  bool isParted(qsizetype i) const {
    const TitleWord& word = _words[i];
    if (word.before >= Gap::Dash || (i > _first && isBesideMark(i))) return true;
    const bool isWeak = _isShouted || word.is(TitleMark::Code);
    // The word must have a mark, which callers check. "UK" asks for `MixedCase`, but a code is
    // offered just `Blank`, so "Love Island UK" stays whole, while "FR" asks for no more than
    // `Blank` and is dropped.
    return word.mark->parting <= (isWeak ? TitleMark::Blank : TitleMark::MixedCase);
  }

  bool isBesideMark(qsizetype i) const {
    // Needs a word before `i`; `isParted` makes sure of it.
    const TitleWord& before = _words[i - 1];
    const bool isBeforeTag = i + 1 < _words.size() && _words[i + 1].is(TitleMark::Tag);
    const bool isOfSubtitles = before.isCapital && before.mark && before.mark->tellsSubtitles;
    // What stands next to something that is surely no title is a mark as well. "FRENCH" may also
    // lean on a tag behind it, as in "FRENCH 1080P".
    return isOfSubtitles || before.is(TitleMark::Tag) || before.is(TitleMark::Copy) ||
           before.bracket || before.year() || seasonIn(before.text, _isSeries) >= 0 ||
           (isBeforeTag && _words[i].is(TitleMark::Word) && _words[i].mark->language == u"VF");
  }

  // What was found

  void findYear() {
    if (_found.year) return;
    const auto bracketOf = [this](qsizetype i) {
      return i >= 0 && i < _words.size() ? _words[i].bracket : nullptr;
    };
    // Takes a bracket that holds a single word, as "(1972)" does. A year among other words in one
    // bracket is not taken.
    for (qsizetype i = 0; i < _words.size() && !_found.year; ++i)
      if (const auto own = bracketOf(i); own && bracketOf(i - 1) != own && bracketOf(i + 1) != own)
        _found.year = _words[i].year();
    _found.yearIsApart = _found.year > 0;
    // Next best is a year behind a hyphen, a dash or a bar. It may still stand in the title, so
    // `yearIsApart` stays false. The first word is left out, as a title may be a year.
    for (qsizetype i = _first + 1; i < _words.size() && !_found.year; ++i)
      if (const Gap gap = _words[i].before; gap == Gap::Hyphen || gap >= Gap::Dash)
        _found.year = _words[i].year();
  }

  QString language() {
    QString best;
    int bestWeight = 0;
    // Both flags are set for each mark, even one too light to win. Of equal weights the first
    // stays.
    const auto note = [&](const QString& language, int weight) {
      _found.isInFrench |= language == u"VF" || language == u"MULTI";
      _found.isInEnglish |= language == u"VO" || language == u"VOSTFR";
      if (language.isEmpty() || weight <= bestWeight) return;
      best = language;
      bestWeight = weight;
    };
    for (qsizetype i = 0; i < _words.size(); ++i) {
      const TitleWord& word = _words[i];
      if (word.isLeft) continue;
      const TitleMark* mark = word.mark;
      if (!mark && i == 0 && _first > 0 && isUnknownCode(word)) note(word.text.toString(), 1);
      // A bracket behind the start may hold plain words: "French" in small letters there tells no
      // language.
      const bool isPlainWord = i >= _first && word.bracket && !word.isCapital;
      if (!mark || (isPlainWord && mark->sort > TitleMark::Copy)) continue;
      // Subtitles named with a language weigh 8, more than any other mark. In "SUB ITA" that keeps
      // "IT" from being taken for the spoken language; beside a French mark the result is
      // "VOSTFR".
      if (mark->tellsSubtitles)
        note(subtitledIn(i, u"VF") ? u"VOSTFR"_qs : mark->language, subtitledIn(i, {}) ? 8 : 2);
      else
        note(mark->language, weightOf(*mark));
    }
    return best;
  }

  /// "AR-SUBS", "SUB ITA"; any language when none is given.
  bool subtitledIn(qsizetype i, QStringView language) const {
    return std::ranges::any_of(std::array{i - 1, i + 1}, [&](qsizetype beside) {
      const TitleMark* mark = beside >= 0 && beside < _words.size() ? _words[beside].mark : nullptr;
      // The gap between two neighbours is stored with the later one, hence the larger index.
      return mark && _words[std::max(i, beside)].before <= Gap::Hyphen &&
             !mark->language.isEmpty() && (language.isEmpty() || mark->language == language);
    });
  }

  /// "EN| FRENCH Kiss" is in English, "DE| Up FRENCH" in French.
  static int weightOf(const TitleMark& mark) {
    // The weights are compared with those for subtitles, 8 and 2, given in `language`. A change
    // here must keep that order.
    if (mark.language == u"MULTI") return 7;
    if (mark.language == u"VOSTFR") return 6;
    if (mark.sort == TitleMark::Tag) return mark.language == u"VF" ? 5 : 2;
    if (mark.sort == TitleMark::Word) return 3;
    return mark.language == u"VO" ? 4 : 1;
  }

  QString title() const {
    QString title;
    // Words are joined by single blanks, so the signs that stood between them are lost.
    for (const TitleWord& word : _words) {
      if (!word.isLeft) continue;
      if (!title.isEmpty()) title += u' ';
      title += word.text;
    }
    // A view into `title`, trimmed of blanks and dots at both ends; it is copied only if something
    // was cut.
    QStringView rest = title;
    const auto isJunk = [](QChar c) { return c == u' ' || c == u'.'; };
    while (!rest.isEmpty() && isJunk(rest.front())) rest = rest.sliced(1);
    while (!rest.isEmpty() && isJunk(rest.back())) rest.chop(1);
    return rest.size() == title.size() ? title : rest.toString();
  }

  // Must outlive `_words`, whose texts point into it.
  QString _plain;
  bool _isSeries;
  bool _isShouted = false;
  TitleWords _words;
  qsizetype _first = 0; ///< word of the title
  TitleReading _found;
};

} // namespace

TitleReading TitleReading::of(const QString& written, bool isSeries) {
  return Reader(written, isSeries).read(written);
}
