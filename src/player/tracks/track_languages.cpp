#include "player/tracks/track_languages.h"

#include "base/pattern.h"
#include "ui/texts/i18n.h"

#include <algorithm>

namespace {

struct Language {
  QString code;
  QStringList longCodes;
  QStringList titleWords;
  QString (*name)() = nullptr;
};

const Language* languageOf(const QString& code) {
  static const Language languages[] = {
      {"fr",
       {"fra", "fre"},
       {"vff", "vfq", "vf", "truefrench", "french", "français", "francais"},
       [] { return I18n::l("Français", "French"); }},
      {"en", {"eng"}, {"english", "anglais"}, [] { return I18n::l("Anglais", "English"); }},
      {"es",
       {"spa"},
       {"español", "espanol", "spanish", "castellano"},
       [] { return I18n::l("Espagnol", "Spanish"); }},
      {"de", {"deu", "ger"}, {"deutsch", "german"}, [] { return I18n::l("Allemand", "German"); }},
      {"it", {"ita"}, {"italiano", "italian"}, [] { return I18n::l("Italien", "Italian"); }},
      {"pt",
       {"por"},
       {"português", "portugues", "portuguese"},
       [] { return I18n::l("Portugais", "Portuguese"); }},
      {"nl",
       {"nld", "dut"},
       {"nederlands", "dutch"},
       [] { return I18n::l("Néerlandais", "Dutch"); }},
      {"ja", {"jpn"}, {}, [] { return I18n::l("Japonais", "Japanese"); }},
      {"ko", {"kor"}, {}, [] { return I18n::l("Coréen", "Korean"); }},
      {"ar", {"ara"}},
      {"tr", {"tur"}},
  };
  const auto* found = std::ranges::find_if(languages, [&](const Language& language) {
    return language.code == code || language.longCodes.contains(code);
  });
  return found == std::end(languages) ? nullptr : found;
}

QString folded(const QString& text) { return text.trimmed().toLower(); }

QString withoutRegion(const QString& language) {
  return folded(language).section(u'-', 0, 0).section(u'_', 0, 0);
}

template <class Test>
std::optional<QString> firstId(const QList<EngineTrack>& tracks, const Test& test) {
  const auto found = std::ranges::find_if(tracks, test);
  return found == tracks.end() ? std::nullopt : std::optional(found->id);
}

QString languageName(const QString& tag) {
  const QString code = langCode(tag);
  if (code.isEmpty()) return {};
  const Language* language = languageOf(code);
  return language && language->name ? language->name() : tag;
}

QString channelsName(int channels) {
  switch (channels) {
  case 1: return I18n::l("Mono", "Mono");
  case 2: return I18n::l("Stéréo", "Stereo");
  case 6: return u"5.1"_qs;
  case 8: return u"7.1"_qs;
  default: return {};
  }
}

} // namespace

QString langCode(const QString& language) {
  const QString tag = withoutRegion(language);
  if (tag == u"und") return {};
  const Language* known = languageOf(tag);
  return known ? known->code : tag;
}

std::optional<QString> pickLanguage(const QList<EngineTrack>& tracks, const QString& wanted) {
  if (wanted.isEmpty()) return std::nullopt;
  const auto tagged = [&](const EngineTrack& track) { return langCode(track.language) == wanted; };
  if (auto id = firstId(tracks, tagged)) return id;

  const Language* language = languageOf(wanted);
  if (!language) return std::nullopt;
  static const Pattern betweenWords(u"[^a-zà-ÿ]+");
  return firstId(tracks, [&](const EngineTrack& track) {
    return std::ranges::any_of(betweenWords.split(track.title.toLower()), [&](const QString& word) {
      return language->titleWords.contains(word);
    });
  });
}

std::optional<QString> pickTrack(const QList<EngineTrack>& tracks, const QString& language,
                                 const QString& title) {
  const QString wantedLanguage = folded(language);
  const QString wantedTitle = folded(title);
  if (wantedLanguage.isEmpty() && wantedTitle.isEmpty()) return std::nullopt;
  const auto likeness = [&](const EngineTrack& track) {
    const bool sameLanguage = folded(track.language) == wantedLanguage;
    const bool sameTitle = folded(track.title) == wantedTitle;
    if (sameLanguage && sameTitle) return 3;
    if (sameLanguage && !wantedLanguage.isEmpty()) return 2;
    return sameTitle && !wantedTitle.isEmpty() ? 1 : 0;
  };
  const auto best = std::ranges::max_element(tracks, {}, likeness);
  if (best == tracks.end() || likeness(*best) == 0) return std::nullopt;
  return best->id;
}

QString playbackTrackLabel(const EngineTrack& track) {
  if (track.id == u"auto") return I18n::l("Automatique", "Automatic");
  if (track.id == u"no") return I18n::l("Désactivé", "Off");

  const QString language = languageName(track.language);
  const QString title = folded(track.title);
  const QString channels = channelsName(track.channels);
  QStringList parts{language};
  if (title != language.toLower() && title != withoutRegion(track.language))
    parts << track.title.trimmed();
  if (!title.contains(channels.toLower())) parts << channels;
  parts.removeAll(QString());
  return parts.isEmpty() ? I18n::l("Piste %1", "Track %1").arg(track.id) : parts.join(u" · ");
}
