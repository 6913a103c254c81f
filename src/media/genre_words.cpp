#include "media/genre_words.h"

#include "media/adult_names.h"
#include "media/plain_words.h"

namespace {

struct GenreWords {
  FilmGenre genre;
  WordList words;
};

} // namespace

FilmGenres genresNamedIn(const QString& category, FilmGenres among) {
  using enum FilmGenre;
  // "Azione" and "ação" only as whole words, for "animazione" and "animação" end so.
  static const GenreWords table[] = {
      {Comedy, WordList(u"*comed*, *commedi*, *komod*, *komoed*, *komed*, *humour*, *humor*, "
                        u"comique*, comici, sitcom*"_qs)},
      {Action, WordList(u"*action*, aktion*, actie*, acción, azione, ação"_qs)},
      {Adventure, WordList(u"*aventur*, *adventur*, avventur*, *abenteuer*, avontu*"_qs)},
      {Horror,
       WordList(u"*horror*, *horreur*, *épouvante*, angoisse*, frisson*, terror, miedo, "
                u"peur, terreur*, scary, terrore, brividi, "
                u"orrore, paura, grusel*, griezel*, horor*, groza, grozy, groază, korku, "
                u"skräck*, skrekk*, grøsser*, gyser*, kauhu*, rémfilm*, strava, grozljivk*, "
                u"õudus*, siaubo, šausmu, ужас*, жах*, хоррор*, хорор*, хорър*, τρόμου, "
                u"τρόμος, رعب, الرعب, ترسناک, אימה, हॉरर, kinh dị, *恐怖*, *ホラー*, *공포*, "
                u"*สยองขวัญ*"_qs)},
      {Thriller, WordList(u"*thriller*, suspens*, intriga, spannung, spanning, spannend*, triler*, "
                          u"trilleri*, dreszczow*, gerilim, rysare, jännity*, põnev*, триллер*, "
                          u"трилер*, трилър*, θρίλερ, إثارة, الإثارة, تشويق, التشويق, מתח, थ्रिलर, "
                          u"*惊悚*, *驚悚*, *スリラー*, *스릴러*"_qs)},
      {Crime, WordList(u"*crime*, *crimin*, *polic*, polizi*, polar, polars, *krimi*, giallo, "
                       u"gialli, misdaad*"_qs)},
      {ScienceFiction, WordList(u"*science*, *fiction*, sci fi, scifi, sf, ficción, ficção, "
                                u"fantascienza"_qs)},
      {Fantasy, WordList(u"*fantast*, *fantasy*, fantasi*"_qs)},
      {Drama, WordList(u"*drama*, *drame*, dramm*"_qs)},
      {TrueStory, WordList(u"*biopic*, biogra*, *histoire*, histori*, storia, storic*, "
                           u"geschichte"_qs)},
      {Romance, WordList(u"*romanc*, *romanti*, *amour*, amor, amore, liebe*, liefde*, "
                         u"sentimental*"_qs)},
      {Family,
       WordList(u"*famil*, famigli*, rodzinn*, rodinn*, családi*, aile, obiteljsk*, porodičn*, "
                u"perhe*, семейн*, сімейн*, οικογενειακ*, عائلي, משפחה, "
                // children's
                u"children*, kid, "
                u"*jeunesse*, *enfant*, *kids*, kinder*, jeugd*, niños, infantil*, peques, "
                u"bambini, bimbi, ragazzi, crianças, miúdos, dzieci, çocuk*, copii, djeca, djecu, "
                u"dječj*, deca, decu, dečj*, dečij*, otroci, otroke, otrošk*, fëmijë*, gyerek*, "
                u"děti, dětsk*, barn, barne*, barnfilm*, barnprogram*, børn*, lapset, lapsille, "
                u"lasten*, laste, lastele, vaikams, bērniem, дети, детям, детей, детск*, діти, "
                u"дітям, дитяч*, деца, παιδιά, παιδικ*, أطفال, الأطفال, للأطفال, کودک*, ילדים, "
                u"לילדים, बच्चे, बच्चों, *儿童*, *兒童*, *キッズ*, *키즈*"_qs)},
      {Documentary, WordList(u"*docu*, doku*"_qs)},
  };
  const QString plain = plainWords(category);
  FilmGenres named;
  for (const auto& [genre, words] : table)
    named.setFlag(genre, among.testFlag(genre) && words.isIn(plain));
  return named.setFlag(Animation, among.testFlag(Animation) && isAnimation(category));
}
