#include "ui/texts/lang_dates.h"

#include "ui/texts/i18n.h"

namespace {

/// `lists` holds the names of each language, in the order of `AppLang`.
QStringList inCurrentLanguage(const std::array<QStringView, appLangs.size()>& lists) {
  return lists.at(static_cast<size_t>(I18n::lang())).toString().split(u' ');
}

} // namespace

QStringList LangDates::monthsShort() {
  return inCurrentLanguage({
      u"janv. févr. mars avr. mai juin juil. août sept. oct. nov. déc.",
      u"Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec",
      u"ene feb mar abr may jun jul ago sept oct nov dic",
      u"Jan. Feb. März Apr. Mai Juni Juli Aug. Sept. Okt. Nov. Dez.",
      u"gen feb mar apr mag giu lug ago set ott nov dic",
      u"jan fev mar abr mai jun jul ago set out nov dez",
      u"jan feb mrt apr mei jun jul aug sep okt nov dec",
  });
}

QStringList LangDates::monthsLong() {
  return inCurrentLanguage({
      u"janvier février mars avril mai juin juillet août septembre octobre novembre décembre",
      u"January February March April May June July August September October November December",
      u"enero febrero marzo abril mayo junio julio agosto septiembre octubre noviembre diciembre",
      u"Januar Februar März April Mai Juni Juli August September Oktober November Dezember",
      u"gennaio febbraio marzo aprile maggio giugno luglio agosto settembre ottobre novembre dicembre",
      u"janeiro fevereiro março abril maio junho julho agosto setembro outubro novembro dezembro",
      u"januari februari maart april mei juni juli augustus september oktober november december",
  });
}

QStringList LangDates::daysShort() {
  return inCurrentLanguage({
      u"lun. mar. mer. jeu. ven. sam. dim.",
      u"Mon Tue Wed Thu Fri Sat Sun",
      u"lun. mar. mié. jue. vie. sáb. dom.",
      u"Mo. Di. Mi. Do. Fr. Sa. So.",
      u"lun mar mer gio ven sab dom",
      u"seg ter qua qui sex sáb dom",
      u"ma di wo do vr za zo",
  });
}

QStringList LangDates::daysLong() {
  return inCurrentLanguage({
      u"lundi mardi mercredi jeudi vendredi samedi dimanche",
      u"Monday Tuesday Wednesday Thursday Friday Saturday Sunday",
      u"lunes martes miércoles jueves viernes sábado domingo",
      u"Montag Dienstag Mittwoch Donnerstag Freitag Samstag Sonntag",
      u"lunedì martedì mercoledì giovedì venerdì sabato domenica",
      u"segunda-feira terça-feira quarta-feira quinta-feira sexta-feira sábado domingo",
      u"maandag dinsdag woensdag donderdag vrijdag zaterdag zondag",
  });
}
