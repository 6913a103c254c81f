#include "media/plain_words.h"

#include "media/plain_letters.h"

#include <algorithm>

namespace {

/// From a to z; they are ornaments.
constexpr QStringView smallCapitals = u"ᴀʙᴄᴅᴇꜰɢʜɪᴊᴋʟᴍɴᴏᴘꞯʀꜱᴛᴜᴠᴡxʏᴢ";
static_assert(smallCapitals.size() == 26);

/// Persian writes two letters of Arabic in its own way, and Egypt one.
char32_t asInArabic(char32_t c) { return c == U'ک' ? U'ك' : c == U'ی' || c == U'ى' ? U'ي' : c; }

/// What only adorns the letter before it.
bool isOrnament(char32_t c) {
  constexpr char32_t arabicStretch = 0x640;
  const bool isVariant = c >= 0xFE00 && c <= 0xFE0F;
  return isVariant || c == arabicStretch || (QChar::isMark(c) && !isWordLetter(c));
}

/// White letters on a dark ground are pictures to Unicode.
char32_t withoutOrnament(char32_t c) {
  for (const char32_t first : {0x1F150, 0x1F170})
    if (c >= first && c < first + 26) return U'a' + (c - first);
  const qsizetype small = c < 0x80 || c > 0xFFFF ? -1 : smallCapitals.indexOf(QChar(char16_t(c)));
  return small < 0 ? c : U'a' + char32_t(small);
}

/// A flag is written as the letters of its country, "🇫🇷" as "fr"; those of a region stand behind a
/// black one. 0 for any other sign.
char32_t letterOfFlag(char32_t c) {
  for (const char32_t first : {0x1F1E6, 0xE0061})
    if (c >= first && c < first + 26) return U'a' + (c - first);
  return 0;
}

QString readPlainly(const QString& name, bool keepsPlus) {
  constexpr char32_t nobodyUnderEighteen = 0x1F51E;
  QString words;
  words.reserve(name.size());
  bool endsWord = false;
  const auto add = [&](auto letters) {
    if (std::exchange(endsWord, false) && !words.isEmpty()) words += u' ';
    words += letters;
  };
  const auto addPlain = [&](char16_t c) {
    if (c >= u'A' && c <= u'Z') c += u'a' - u'A';
    if ((c >= u'a' && c <= u'z') || (c >= u'0' && c <= u'9') || (c == u'+' && keepsPlus))
      add(QChar(c));
    else
      endsWord = true;
  };
  if (std::ranges::all_of(name, [](QChar c) { return c.unicode() < 0x80; })) {
    for (const QChar c : name) addPlain(c.unicode());
    return words;
  }

  const QString text = name.normalized(QString::NormalizationForm_KC).toLower();
  bool isFlag = false;
  for (const char32_t letter : text.toUcs4()) {
    const char32_t ofFlag = letterOfFlag(letter);
    const bool wasFlag = std::exchange(isFlag, ofFlag != 0);
    if (wasFlag != isFlag) endsWord = true;
    const char32_t c = isFlag ? ofFlag : asInArabic(withoutOrnament(letter));
    if (c < 0x80) {
      addPlain(char16_t(c));
    } else if (c == nobodyUnderEighteen) {
      endsWord = true;
      add(QStringView(u"18"));
      endsWord = true;
    } else if (isOrnament(c)) {
      continue;
    } else if (const int digit = QChar::digitValue(c); digit >= 0) {
      add(QChar(u'0' + digit));
    } else if (const QStringView plain = plainLetters(c); !plain.isEmpty()) {
      add(plain);
    } else if (isWordLetter(c)) {
      add(QStringView(QChar::fromUcs4(c)));
    } else {
      endsWord = true;
    }
  }
  return words;
}

QString anyOf(const QStringList& texts) {
  return texts.isEmpty() ? u"(?!)"_qs : texts.join(u'|'); // without any, nothing matches
}

} // namespace

QString plainWords(const QString& name) { return readPlainly(name, false); }

QString nameKey(const QString& name) {
  const QString letters = readPlainly(name, true).remove(u' ');
  return letters.isEmpty() ? name : letters;
}

WordList::WordList(const QString& words) : WordList(partsOf(words)) {}

WordList::WordList(Parts parts)
    : _words(std::move(parts.words)), _beginnings(u" (?:"_qs + anyOf(parts.beginnings) + u')'),
      _pieces(anyOf(parts.pieces)) {}

WordList::Parts WordList::partsOf(const QString& words) {
  Parts parts;
  for (const QString& entry : words.split(u',')) {
    const QString written = entry.trimmed();
    const QString plain = plainWords(written);
    const QString end = written.endsWith(u'*') ? u""_qs : u" "_qs;
    if (written.startsWith(u'*'))
      parts.pieces << plain + end;
    else if (written.endsWith(u'*') || plain.contains(u' '))
      parts.beginnings << plain + end;
    else
      parts.words << plain;
  }
  parts.words.sort();
  return parts;
}

bool WordList::isIn(const QString& plain) const {
  for (const QStringView word : QStringTokenizer(plain, u' '))
    if (std::ranges::binary_search(_words, word, std::less<QStringView>())) return true;
  const QString text = u' ' + plain + u' ';
  return _beginnings.test(text) || _pieces.test(text);
}
