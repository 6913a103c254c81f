#include "ui/texts/languages.h"

#include <algorithm>

namespace {

constexpr Language languages[]{
    {
        .id = AppLang::fr,
        .code = u"fr",
        .ownName = u"Français",
        .englishName = u"French",
        .monthsShort = u"janv. févr. mars avr. mai juin juil. août sept. oct. nov. déc.",
        .monthsLong = u"janvier février mars avril mai juin juillet août septembre octobre "
                      u"novembre décembre",
        .daysShort = u"lun. mar. mer. jeu. ven. sam. dim.",
        .daysLong = u"lundi mardi mercredi jeudi vendredi samedi dimanche",
    },
    {
        .id = AppLang::en,
        .code = u"en",
        .ownName = u"English",
        .englishName = u"English",
        .monthsShort = u"Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec",
        .monthsLong = u"January February March April May June July August September October "
                      u"November December",
        .daysShort = u"Mon Tue Wed Thu Fri Sat Sun",
        .daysLong = u"Monday Tuesday Wednesday Thursday Friday Saturday Sunday",
    },
    {
        .id = AppLang::es,
        .code = u"es",
        .ownName = u"Español",
        .englishName = u"Spanish",
        .monthsShort = u"ene feb mar abr may jun jul ago sept oct nov dic",
        .monthsLong = u"enero febrero marzo abril mayo junio julio agosto septiembre octubre "
                      u"noviembre diciembre",
        .daysShort = u"lun. mar. mié. jue. vie. sáb. dom.",
        .daysLong = u"lunes martes miércoles jueves viernes sábado domingo",
    },
    {
        .id = AppLang::de,
        .code = u"de",
        .ownName = u"Deutsch",
        .englishName = u"German",
        .monthsShort = u"Jan. Feb. März Apr. Mai Juni Juli Aug. Sept. Okt. Nov. Dez.",
        .monthsLong = u"Januar Februar März April Mai Juni Juli August September Oktober "
                      u"November Dezember",
        .daysShort = u"Mo. Di. Mi. Do. Fr. Sa. So.",
        .daysLong = u"Montag Dienstag Mittwoch Donnerstag Freitag Samstag Sonntag",
    },
    {
        .id = AppLang::it,
        .code = u"it",
        .ownName = u"Italiano",
        .englishName = u"Italian",
        .monthsShort = u"gen feb mar apr mag giu lug ago set ott nov dic",
        .monthsLong = u"gennaio febbraio marzo aprile maggio giugno luglio agosto settembre "
                      u"ottobre novembre dicembre",
        .daysShort = u"lun mar mer gio ven sab dom",
        .daysLong = u"lunedì martedì mercoledì giovedì venerdì sabato domenica",
    },
    {
        .id = AppLang::pt,
        .code = u"pt",
        .ownName = u"Português",
        .englishName = u"Portuguese",
        .monthsShort = u"jan fev mar abr mai jun jul ago set out nov dez",
        .monthsLong = u"janeiro fevereiro março abril maio junho julho agosto setembro outubro "
                      u"novembro dezembro",
        .daysShort = u"seg ter qua qui sex sáb dom",
        .daysLong = u"segunda-feira terça-feira quarta-feira quinta-feira sexta-feira sábado "
                    u"domingo",
    },
    {
        .id = AppLang::nl,
        .code = u"nl",
        .ownName = u"Nederlands",
        .englishName = u"Dutch",
        .monthsShort = u"jan feb mrt apr mei jun jul aug sep okt nov dec",
        .monthsLong = u"januari februari maart april mei juni juli augustus september oktober "
                      u"november december",
        .daysShort = u"ma di wo do vr za zo",
        .daysLong = u"maandag dinsdag woensdag donderdag vrijdag zaterdag zondag",
    },
};

} // namespace

std::span<const Language> Language::all() { return languages; }

const Language& Language::of(AppLang id) {
  const auto found = std::ranges::find(languages, id, &Language::id);
  return found == std::end(languages) ? languages[0] : *found;
}
