/*
 * Holds the words that count as marks around a title, and finds one by its letters whatever its
 * case. The rows of the table are spread into a hash at the first lookup, under a number packed
 * from the word's letters. That hash is not changed afterwards, so the pointers handed out stay
 * good while it lives.
 */
#include "media/title_marks.h"

#include <QHash>

namespace {

using enum TitleMark::Sort;
using enum TitleMark::Parting;

constexpr QStringView none = u"";
/// The language goes by the first of the codes between slashes.
constexpr QStringView first = u"/";

struct Marks {
  QStringView words;
  TitleMark::Sort sort;
  QStringView language = none;
  TitleMark::Parting parting = Dash;
};

// The order of the rows matters: a word that stands twice takes its values from the later row.
// "BE" first needs a title in mixed case, then the later row asks for a dash. Words may have at
// most ten characters, or they would never be found.
constexpr Marks table[] = {
    {u"4K UHD FHD HD SD HQ HEVC H265 H264 X265 X264 2160P 1080P 720P", Tag},
    {u"VF VFF VFQ TRUEFRENCH", Tag, u"VF"},
    {u"VOSTFR VOSTF VOST", Tag, u"VOSTFR"},
    {u"VO VOSE", Tag, u"VO"},

    {u"HDCAM HQCAM CAMRIP HDTS HDTC TELESYNC TELECINE HDRIP BDRIP BRRIP DVDRIP WEBRIP WEBDL DVDSCR "
     u"BLURAY HDLIGHT HDTV HDR HDR10 HDR10+ 10BIT REMUX MKV MP4 AVI",
     Copy},
    {u"CAM TS WEB DL DV DUAL", Short, none, MixedCase},

    {u"MULTI", Word, u"MULTI", Blank},
    {u"FRENCH", Word, u"VF", MixedCase},
    {u"ENGLISH", Word, u"VO", MixedCase},
    {u"GERMAN", Word, u"DE", MixedCase},
    {u"ITALIAN", Word, u"IT", MixedCase},
    {u"SPANISH CASTELLANO", Word, u"ES", MixedCase},
    {u"LATINO", Word, u"LAT", MixedCase},

    {u"FR QC", Code, u"VF", Blank},
    {u"FRA BE", Code, u"VF", MixedCase},
    {u"EN ENG UK", Code, u"VO", MixedCase},
    {u"US USA GB", Code, u"VO"},
    // Languages and countries in which television is sold, by the codes that sellers use.
    {u"AE AF AR/ARA AU AZ BA BD BG/BGR/BUL BH BR BY CA CH CL CN/CHN/ZH CR CU CY CZ/CZE/CS "
     u"DE/DEU/GER DK/DAN DZ EC EE EG ES/ESP/SPA EXYU FA FI/FIN GE GH GR/GRE GT GU HK HN HR/CRO HT "
     u"HU/HUN IE IQ IR JP/JPN KA KE KG KH KN KR/KOR KS KU/KUR KW KZ LAT/LATAM LB LK LT LU LV LY MD "
     u"MK/MKD ML MM MN MT MX NG NI NL/NLD/DUT NP NZ PH PL/POL PR PY QA RO/ROM/ROU RS/SRB/SR RU/RUS "
     u"SG SK SL/SLO SN SQ/ALB SV/SWE SY TH/THA TN TR/TUR TW UA/UKR UR UY UZ VE VN/VIE XK YE ZA BN",
     Code, first, MixedCase},
    {u"ITA", Code, u"IT", MixedCase},
    // The same, where titles may begin so.
    {u"AD AL AM AT BO CO DA DO EL HE/HEB HI/HIN ID IL IN/IND IS IT JA JO KO LA MA ME MR MY NO/NOR "
     u"OM PA PE PK/PAK PS PT/POR SA SE SI TA TE VI AFR ASIA BALKAN KURD NORDIC SCAN",
     Code, first},
    // And where channels and clubs do, whatever stands above: "BR Fernsehen", "SL Benfica".
    {u"AZ BR CA CL CR EC FA HR MK SG SK SL SV TN", Code, first},
    {u"BE", Code, u"VF"},
    {u"CS", Code, u"CZ"},
    {u"SR", Code, u"RS"},
    {u"NF AMZ AMZN DSNP ATVP PMTP PCOK", Code, none, MixedCase},
    {u"PRIME HBO HMAX D+ A+ P+ CR+ HULU VIX VIKI", Code},
    {u"NETFLIX DISNEY+ APPLE+", Word, none, Dash},
    {u"TOP NEW VIP VOD 3D", Code},
    {u"XX XXX", Code, none, Bar},
};

/// Up to ten letters and digits, without their case; 0 for other words, which no mark is.
quint64 packed(QStringView word) {
  if (word.size() > 10) return 0;
  quint64 letters = 0;
  for (const QChar c : word) {
    // Folds the case of ASCII letters alone; accented letters fail the next test.
    const char16_t letter = c >= u'a' && c <= u'z' ? char16_t(c.unicode() - 0x20) : c.unicode();
    const bool counts =
        (letter >= u'A' && letter <= u'Z') || (letter >= u'0' && letter <= u'9') || letter == u'+';
    if (!counts) return 0;
    // Each character takes six bits, from 1 for "+" to 48 for "Z", so ten fill 60 of the 64. As
    // none is 0, words of different length can't meet. "4K" gives 10 and 33, that is 10 * 64 + 33
    // = 673.
    letters = letters << 6 | (letter - u'+' + 1);
  }
  return letters;
}

QHash<quint64, TitleMark> allMarks() {
  QHash<quint64, TitleMark> all;
  for (const Marks& marks : table)
    for (const QStringView codes : marks.words.tokenize(u' '))
      for (const QStringView word : codes.tokenize(u'/')) {
        // "BG/BGR/BUL" gives "BG" for each of the three. Without a slash `indexOf` is -1, and
        // `left` then returns the whole code.
        const QStringView language =
            marks.language == first ? codes.left(codes.indexOf(u'/')) : marks.language;
        // `insert` replaces an earlier entry, which is what lets later rows correct those above.
        all.insert(packed(word), {marks.sort, marks.parting, false, language.toString()});
      }
  for (const QStringView word : {u"SUB", u"SUBS", u"SUBBED"})
    all.insert(packed(word), {Short, MixedCase, true, u"VO"_qs});
  return all;
}

} // namespace

const TitleMark* TitleMark::of(QStringView word) {
  static const QHash<quint64, TitleMark> marks = allMarks();
  const quint64 letters = packed(word);
  // A packed 0 stands for an empty or unfit word and skips the lookup. The caller gets a pointer
  // into the static hash and must not delete it.
  const auto found = letters ? marks.constFind(letters) : marks.cend();
  return found == marks.cend() ? nullptr : &*found;
}
