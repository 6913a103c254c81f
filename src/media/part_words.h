#pragma once

#include <QString>

/// "Part 2" and the like in all languages of the program, for patterns that ignore the case.
namespace PartWords {

inline constexpr QStringView ofFilms =
    u"part|partie|teil|parte|deel|chapter|chapitre|kapitel|cap[ií]tulo|capitolo|hoofdstuk|"
    u"vol|volume|volumen|tome|tomo";
inline constexpr QStringView ofSeries =
    u"season|saison|staffel|temporada|stagione|seizoen|[eé]pisode|epis[oó]dio|"
    u"folge|aflevering";
inline constexpr QStringView numbers =
    u"\\d{1,2}|i{1,3}|iv|v|vi{0,3}|one|two|three|une|deux|trois|eins|zwei|drei|uno|dos|tres|due|tre|"
    u"um|dois|três|een|twee|drie";

} // namespace PartWords
