/*
 * Picks the themed film row for a given day, with its heading and the words and categories to
 * search for, or nothing outside the seasons. The ranges don't overlap, so the order of the tests
 * doesn't matter.
 */
#include "curation/seasonal_collection.h"

#include "ui/texts/i18n.h"

std::optional<SeasonalCollection> SeasonalCollection::current(QDate day) {
  // Month and day become one number that sorts like the calendar: 14 February is 214, 2 November
  // is 1102. Both ends of a range belong to it.
  const int today = day.month() * 100 + day.day();
  if (today >= 1010 && today <= 1102)
    return {{"halloween",
             I18n::l("Spécial Halloween", "Halloween special"),
             {.words = {"halloween", "zombie", "vampire", "sorcière", "hantée", "haunted",
                        "fantôme", "exorcis"},
              .cats = {"horreur", "horror", "épouvante", "epouvante"}}}};
  // This season runs over New Year, hence "or": 31 December (1231) passes the first half, 6
  // January (106) the second.
  if (today >= 1201 || today <= 106)
    return {{"christmas",
             I18n::l("Films de Noël", "Christmas films"),
             {.words = {"noël", "noel", "christmas", "xmas", "santa", "grinch", "père fouettard",
                        "casse-noisette", "nutcracker"},
              .cats = {"noël", "noel", "christmas"}}}};
  if (today >= 207 && today <= 214)
    return {{"valentine",
             I18n::l("Pour la Saint-Valentin", "For Valentine's Day"),
             {.words = {"valentin", "valentine"}, .cats = {"romance", "romantique", "romantic"}}}};
  if (today >= 701 && today <= 831)
    return {{"summer",
             I18n::l("Pour les vacances", "For the holidays"),
             {.words = {"vacances", "summer", "l'été", "plage", "beach"},
              .cats = {"famille", "family", "aventure", "adventure"}}}};
  return std::nullopt;
}
