/*
 * Turns each channel's names into one text of plain words and ranks the texts against a query that
 * is put into the same form. `find` tries the query as one run of letters without blanks, then
 * word by word, then as a piece of the text. It gathers the places by `Fit`, so joining the groups
 * in turn gives the best first. `_names` and `_texts` run parallel, and a result is an index into
 * the list given to the constructor.
 */
#include "store/channel_names.h"

#include "media/channel_country.h"
#include "media/plain_words.h"

#include <algorithm>
#include <optional>

namespace {

// From best to worst: `std::min` and the comparisons rely on this order, and `None` is also the
// number of groups in `find`.
enum Fit { Whole, Words, Beginning, Scattered, Inside, None };

/// Plain words, with each number apart: "TF1+" gives "tf 1 plus".
QString searchedWords(const QString& text) {
  const QString plain = plainWords(QString(text).replace(u'+', u" plus "_qs));
  QString words;
  words.reserve(plain.size() + 2);
  for (const QChar letter : plain) {
    const bool isWithin = !words.isEmpty() && letter != u' ' && words.back() != u' ';
    if (isWithin && letter.isDigit() != words.back().isDigit()) words += u' ';
    words += letter;
  }
  return words;
}

bool endsWord(QStringView text, qsizetype place) {
  return place >= text.size() || text[place] == u' ' || text[place] == u'\n';
}

/// Where in the text the letters end that begin at `place`, whatever blanks stand between them.
std::optional<qsizetype> endOfRun(QStringView text, qsizetype place, QStringView letters) {
  for (const QChar letter : letters) {
    while (place < text.size() && text[place] == u' ') ++place;
    if (place >= text.size() || text[place] != letter) return std::nullopt;
    ++place;
  }
  return place;
}

/// How the letters begin a word of the text. Blanks don't count, but lines do.
Fit runFit(QStringView text, QStringView letters) {
  // `letters` must not be empty, as its first letter is read.
  Fit best = None;
  for (qsizetype start = 0; start < text.size() && best > Whole; ++start) {
    const bool beginsLine = start == 0 || text[start - 1] == u'\n';
    if (text[start] != letters.front() || !(beginsLine || text[start - 1] == u' ')) continue;
    const auto end = endOfRun(text, start, letters);
    if (!end) continue;
    const bool endsLine = *end == text.size() || text[*end] == u'\n';
    best = std::min(best, beginsLine && endsLine ? Whole
                          : endsWord(text, *end) ? Words
                                                 : Beginning);
  }
  return best;
}

/// A number, or a letter by itself, is meant as it stands.
bool hasWord(QStringView text, QStringView word) {
  // So "sport" finds "sports", but "1" doesn't find "10".
  const Fit fit = runFit(text, word);
  return fit <= Words || (fit == Beginning && word.size() > 1 && !word.back().isDigit());
}

} // namespace

ChannelNames::ChannelNames(const QList<MediaItem>& channels, const ChannelPrefs::Names& ownNames) {
  for (const MediaItem& channel : channels) {
    // A country before the name gets a line of its own, so that the name after it can still be
    // `Whole`.
    QString text = searchedWords(channel.name);
    // "arte" is no Arabic "AR| TELE 1".
    if (const qsizetype end = text.indexOf(u' ');
        end > 0 && !ChannelCountry::of(channel.name).isEmpty())
      text[end] = u'\n';
    if (const QString ownName = ownNames.value(channel.id); !ownName.isEmpty())
      text += u'\n' + searchedWords(ownName);
    _names << channel.name;
    _texts << text;
  }
}

QList<qsizetype> ChannelNames::find(const QString& query) const {
  const QString words = searchedWords(query);
  if (words.isEmpty()) return {};
  const QString letters = QString(words).remove(u' ');
  QStringList typed;
  // Split at the typed blanks, so "tf1 hd" gives "tf1" and "hd", and the 1 must follow the tf.
  for (const QString& word : query.simplified().split(u' '))
    if (const QString plain = searchedWords(word).remove(u' '); !plain.isEmpty()) typed << plain;

  const auto fitOf = [&](qsizetype place) {
    const QString& text = _texts[place];
    const Fit run = runFit(text, letters);
    // Words after the run don't count against it if `bareName` leaves just these letters.
    if (run == Words &&
        searchedWords(ChannelCountry::bareName(_names[place])).remove(u' ') == letters)
      return Whole;
    if (run != None) return run;
    // "bein 1" isn't one run in "bein sports 1", but both words are there.
    if (std::ranges::all_of(typed, [&](const QString& word) { return hasWord(text, word); }))
      return Scattered;
    return text.contains(words) ? Inside : None;
  };
  std::array<QList<qsizetype>, None> found;
  for (qsizetype place = 0; place < _texts.size(); ++place)
    if (const Fit fit = fitOf(place); fit != None) found[fit] << place;
  QList<qsizetype> best;
  for (const QList<qsizetype>& places : found) best += places;
  return best;
}
