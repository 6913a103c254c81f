#include "media/episode_number.h"

#include "base/pattern.h"

namespace {

constexpr bool isOneOf(std::u16string_view letters, char16_t letter) {
  return letters.find(letter) != letters.npos;
}

/// Most titles have no such place, which the patterns take longer to see.
struct Hints {
  explicit Hints(QStringView title) {
    char16_t before = 0;
    for (const QChar each : title) {
      const char16_t letter = each.unicode();
      if (letter >= u'0' && letter <= u'9') {
        countsEpisodes = countsEpisodes || isOneOf(u"eExXpPoOgGtT", before);
        mayBeEastern = mayBeEastern || isOneOf(u"cCkKlLiI", before);
      } else if (letter >= u'z' || letter == u'Z') {
        mayBeEastern = mayBeEastern || isOneOf(u"zZíÍöÖ", letter) ||
                       (letter >= u'\u0370' && letter < u'\u0700');
      }
      if (letter != u' ' && letter != u'.') before = letter;
    }
  }

  /// A digit behind the last letter of a word for "episode", or behind an "x".
  bool countsEpisodes = false;
  /// The same, or a letter of "Sezon", "Bölüm", "rész", "díl" and of all Greek to Arabic words.
  bool mayBeEastern = false;
};

EpisodeMark markOf(const Match& found) {
  return {{found.view(1).toInt(), found.view(2).toInt()}, found.start(), found.end()};
}

/// In the languages between Prague and Tehran, where the numbers may stand before their words.
std::optional<EpisodeMark> easternMark(const QString& title) {
  const QString season = uR"((?:Sez[oó]n(?:ul|a|i|e)?|Séri[ea]|évad|Се[зс]он|Σεζ[όο]ν|)"
                         uR"(Κ[ύυ]κλος|עונה|(?:ال)?موسم|فصل))"_qs;
  const QString episode = uR"((?>Bölüm|Odc(?:inek)?|Epi[zs][oó]d(?:ul|a|e|i)?|rész|díl|Серия|)"
                          uR"(Серія|[ЭЕ]пизод|Епізод|Επεισ[όο]διο|פרק|(?:ال)?حلق[ةه]|قسمت))"_qs;
  // "Кухня 2 Сезон 1 Серия 1" is the first season of "Кухня 2".
  static const Pattern numberFirst(
      uR"((?<!\d)(\d{1,4})[\s.]*%1[\s.,:|/-]*(\d{1,4})[\s.]*%2(?![\s.]*\d{1,3}\b))"_qs.arg(season,
                                                                                           episode),
      Pattern::IgnoreCase);
  static const Pattern wordFirst(
      uR"((?:\bS|%1[\s.]*)(\d{1,4})[\s.,:|/-]*(?:%2|Ep?|Επ)[\s.]*(\d{1,4})\b)"_qs.arg(season,
                                                                                      episode),
      Pattern::IgnoreCase);
  Match found = numberFirst.match(title);
  if (!found) found = wordFirst.match(title);
  return found ? std::optional(markOf(found)) : std::nullopt;
}

} // namespace

std::optional<EpisodeMark> EpisodeMark::in(const QString& title) {
  const Hints hints(title);
  if (hints.countsEpisodes) {
    // A single letter stands at its number: "Ocean's 12 e 13" are two films.
    static const Pattern mark(
        uR"(\b(?:[ST]|(?:Season|Saison|Staffel|Stagione|Temporada|Seizoen|S[äæe]song?|Kausi)[\s.]*))"
        uR"((\d{1,4})[\s.,:|/-]*)"
        uR"((?:E|(?:Ep|[EÉ]pisode|Epis[oó]dio|Folge|Cap[ií]tulo|Cap|Aflevering|Avsnitt|Afsnit|)"
        uR"(Jakso)[\s.]*)(\d{1,4}))"
        uR"((?:[\s.&+-]*E\d{1,4})*\b)",
        Pattern::IgnoreCase);
    static const Pattern crossed(uR"(\b(\d{1,2})x(\d{2,3})\b)", Pattern::IgnoreCase);
    Match found = mark.match(title);
    if (!found) found = crossed.match(title);
    if (found) return markOf(found);
  }
  return hints.mayBeEastern ? easternMark(title) : std::nullopt;
}

std::optional<EpisodeNumber> EpisodeNumber::in(const QString& title) {
  // "Fallout S02E03 — S1E2" is the second of what a provider calls so.
  const qsizetype cut = title.indexOf(u" — ");
  auto mark = cut > 0 ? EpisodeMark::in(title.sliced(cut)) : std::nullopt;
  if (!mark) mark = EpisodeMark::in(title);
  return mark ? std::optional(mark->number) : std::nullopt;
}
