/*
 * Guesses from title, channel name, description and length whether a programme is a film, and
 * builds the item under which its picture is looked up.
 */
#include "live/preview/live_picture.h"

#include "base/pattern.h"

bool LivePicture::worthLooking(const QString& channelName, const EpgProgram& program) {
  // Most words must stand alone, so "live" doesn't reject "Oliver"; "info" needs only a word end
  // and also matches "Flashinfo". The patterns are static, built once at the first call.
  static const Pattern notAFilm(
      uR"((\b(journal|jt|news|m[eé]t[eé]o|direct|live|matin|midi|soir[eé]e? sp[eé]ciale|)"
      uR"(magazine|[eé]mission|talk|d[eé]bat|sport|football|foot|match|ligue|liga|)"
      uR"(champions league|europa league|premier league|coupe du monde|coupe de france|)"
      uR"(world cup|grand prix de|formule 1|rugby|tennis|basket|nba|nfl|ufc|boxe|golf|)"
      uR"(cyclisme|f1|moto|jeu|loto|t[eé]l[eé]achat|clips?|musique|programme|)"
      uR"(fin des programmes|pause|rediffusion|chroniqueurs?)\b|infos?\b))",
      Pattern::IgnoreCase);
  static const Pattern cinemaChannel(
      uR"(\b(cin[eé]|cinema|film|films|movie|movies|s[eé]ries?|ocs|paramount|warner|tcm|)"
      uR"(action|frisson|emotion|[eé]motion|polar|novelas?|box office))",
      Pattern::IgnoreCase);
  static const Pattern talkChannel(
      uR"((info|news|\bactu|sport|\bbein\b|eurosport|dazn|[eé]quipe|\brmc\b|bfm|cnews|)"
      uR"(\blci\b|euronews|\bcnn\b|al jazeera|radio|music|\bmtv\b|\bmcm\b|\btrace\b|)"
      uR"(t[eé]l[eé]achat|shopping|\bkto\b|parlement|public s[eé]nat|\blcp\b|m[eé]t[eé]o|)"
      uR"(weather))",
      Pattern::IgnoreCase);
  // No letter may precede the phrase, so "bien direct" isn't taken for "en direct".
  static const Pattern showSummary(
      uR"((?<!\p{L})(pr[eé]sent[eé]e? par|presented by|hosted by|en direct|en plateau|)"
      uR"(talk[- ]show|journal t[eé]l[eé]vis[eé]|chroniqueurs|[eé]mission (de|d.|en|o[uù])|)"
      uR"(magazine consacr))",
      Pattern::IgnoreCase | Pattern::Unicode);
  constexpr int shortestFilm = 75 * 60;

  // The title is judged first: "Journal" is rejected even on a cinema channel.
  if (program.title.trimmed().size() <= 2 || notAFilm.test(program.title)) return false;
  // A cinema channel needs no minimum length and skips the summary test.
  if (cinemaChannel.test(channelName)) return true;
  if (talkChannel.test(channelName) || showSummary.test(program.description)) return false;
  // From 20:50 to 22:20 is 5400 seconds and passes the 4500; one hour, 3600, doesn't. An invalid
  // time gives 0 and fails.
  return program.start.secsTo(program.end) >= shortestFilm;
}

MediaItem LivePicture::subjectFor(const MediaItem& channel, const EpgProgram& program) {
  const QString title = program.title.trimmed();
  // The id has the title in lower case, while the name keeps its capitals.
  return {.kind = MediaKind::vod,
          .id = u"epg:%1:%2"_qs.arg(channel.id, title.toLower()),
          .name = title};
}
