#include "media/genre_words.h"

#include "media/adult_names.h"
#include "media/plain_words.h"

namespace {

struct GenreWords {
  FilmGenre genre;
  WordList words;
};

} // namespace

FilmGenres genresNamedIn(const QString& category) {
  using enum FilmGenre;
  // "Azione" and "ação" only as whole words, for "animazione" and "animação" end so.
  static const GenreWords table[] = {
      {Comedy, WordList(u"*comed*, *commedi*, *komod*, *komoed*, *komed*, *humour*, *humor*, "
                        u"comique*, comici, sitcom*"_qs)},
      {Action, WordList(u"*action*, aktion*, actie*, acción, azione, ação"_qs)},
      {Adventure, WordList(u"*aventur*, *adventur*, avventur*, *abenteuer*, avontu*"_qs)},
      {Horror, WordList(u"*horror*, *horreur*, *épouvante*, terror, miedo, orrore, grusel*, "
                        u"griezel*"_qs)},
      {Thriller, WordList(u"*thriller*, suspens*, intriga, spannung, spanning, spannend*"_qs)},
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
      {Family, WordList(u"*famil*, *jeunesse*, *enfant*, *kids*, kinder*, infantil*, niños, "
                        u"bambini, ragazzi, crianças, jeugd*"_qs)},
      {Documentary, WordList(u"*docu*, doku*"_qs)},
  };
  const QString plain = plainWords(category);
  FilmGenres named;
  for (const auto& [genre, words] : table) named.setFlag(genre, words.isIn(plain));
  return named.setFlag(Animation, isAnimation(category));
}
