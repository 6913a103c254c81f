/*
 * Decides from words in many languages whether a category or channel name points to adult content
 * or to animation. The public functions, except `nameLooksAdult`, first pass the name through
 * `plainWords` and then combine the three private checks, whose word lists and patterns are built
 * once, on first use. They differ in how much they count: explicit words only, or also words that
 * merely say "for adults".
 */
#include "media/adult_names.h"

#include "media/plain_words.h"

namespace {

// An 18 counts only when no other digit touches it: "films 18" fits, "2018" does not. A final "x"
// counts only after certain words, so "films x" fits and "malcolm x" does not.
bool isExplicit(const QString& plain) {
  static const Pattern eighteen(uR"((?:^|[^0-9])18(?:$|[^0-9]))");
  static const Pattern ratedX(uR"((?:^| )(?:rated|films?|filme|cine|classe|chaines?) x$)");
  static const WordList words(
      u"*xxx*, x x x, ххх, *adult*, *porn*, porr, *порно*, *πορνο*, *פורנו*, *hardcore*, softcore, "
      u"*erotic*, *erotik*, eroti*, erotyk*, erotycz*, erots*, eroot*, эроти*, ероти*, еротс*, "
      u"ερωτικά, אירוטי*, ארוטי*, إباحي*, اباحیه, "
      u"sex, seks, szex*, секс, σεξ, סקס, سكس, سکسی, सेक्स, sexo, *sexe*, sexi, seksi, sesso, *sexy*, "
      u"sexfilm*, seksfilm*, sexual*, sexuel*, "
      u"x rated, films de charme, chaînes de charme, nsfw, *hentai*, хентай, jav, milf, milfs, "
      u"nude, nudes, *nudity*, nudist*, *fetish*, *bdsm*, escort, escorts, "
      u"*camgirl*, *striptease*, *onlyfans*, *brazzers*, bangbros, dorcel*, playboy*, hustler*, "
      u"redlight, xhamster, xvideos"_qs);
  // The plain text checks spare most names the slower patterns. They lose nothing, since neither
  // pattern can match without "18" or a final " x"; a change to a pattern must keep that true.
  return (plain.contains(u"18") && eighteen.test(plain)) ||
         (plain.endsWith(u" x") && ratedX.test(plain)) || words.isIn(plain);
}

bool saysForGrownUps(const QString& plain) {
  static const WordList words(
      u"erwachsene, erwachsenen, erwachsenenfilme, volwassen, volwassene, volwassenen, vuxen, vuxna, "
      u"voksen, voksne, fullorðna, fullorðnir, aikuiset, aikuisille, aikuisviihde*, "
      u"vietato ai minori, vietati ai minori, luci rosse, interdit aux mineurs, "
      u"interdits aux mineurs, mayores de edad, "
      u"dorosłych, dorośli, dorosłe, dospělé, dospělí, dospělých, dospelí, dospelých, felnőtt, "
      u"felnőttek, felnőtteknek, felnőttfilm*, odrasle, odrasli, odraslih, одрасле, одраслих, "
      u"взрослые, взрослых, взрослым, взрослое, дорослі, дорослих, дорослим, възрастни, возрасни, "
      u"të rritur, të rriturit, ενήλικες, ενηλίκων, ενήλικους, yetişkin, yetişkinler, yetişkinlere, "
      u"suaugusiems, suaugusiųjų, pieaugušajiem, pieaugušo, täiskasvanutele, "
      u"للكبار, للبالغين, بالغين, الكبار فقط, بزرگسال, بزرگسالان, מבוגרים, למבוגרים, वयस्क*, एडल्ट*, "
      u"dewasa, người lớn, *ผู้ใหญ่*, *成人*, *アダルト*, *성인*"_qs);
  return words.isIn(plain);
}

bool saysAnimation(const QString& plain) {
  static const WordList words(
      u"*animation*, *dessin*, *cartoon*, *anime*, *manga*, "
      u"zeichentrick*, trickfilm*, tekenfilm*, dibujos, animados, animadas, animación, caricaturas, "
      u"cartoni, animazione, desenhos, animação, bajki, bajek, animowane, animacj*, çizgi film*, "
      u"animasyon*, desene, crtani, crtići, animirani, risanke, rajzfilm*, mesék, mesefilm*, "
      u"pohádky, rozprávky, animované, tecknat, tecknad*, tegnefilm*, piirretyt, piirros*, "
      u"animaatio*, multfilm*, мульт*, анимация, анимацион*, анімація, анімацій*, "
      u"κινούμενα σχέδια, كرتون, كارتون, رسوم متحركة, انیمیشن, אנימציה, कार्टून"_qs);
  return words.isIn(plain);
}

} // namespace

// Animation for adults is let through: a name with both "erwachsene" and "zeichentrick" is not
// adult. Explicit words count even beside animation.
bool isAdultCategory(const QString& name) {
  const QString plain = plainWords(name);
  return isExplicit(plain) || (saysForGrownUps(plain) && !saysAnimation(plain));
}

// Stricter than `isAdultCategory`, since animation is no excuse here: whatever that one accepts is
// accepted here too.
bool isForGrownUps(const QString& category) {
  const QString plain = plainWords(category);
  return isExplicit(plain) || saysForGrownUps(plain);
}

bool isAnimation(const QString& category) { return saysAnimation(plainWords(category)); }

bool nameLooksAdult(const QString& name) {
  // Works on the name as it is, because the plus sign matters: "18+" fits, while "18" alone and
  // "118+" do not. The Latin words must stand alone, so "adults" is no match, whereas the Cyrillic
  // ones and the emoji count anywhere.
  static const Pattern words(uR"(\b(xxx|adult|adulte|porn|porno|erotic|érotique|erotik|sexe)\b|)"
                             uR"((?:^|[^0-9])(?:18\+|\+18)(?:$|[^0-9])|порно|эротика|🔞)",
                             Pattern::IgnoreCase);
  return words.test(name);
}

// Words that only say "for adults" are not enough here; it takes an explicit one.
bool hasAdultWords(const QString& text) { return isExplicit(plainWords(text)); }
