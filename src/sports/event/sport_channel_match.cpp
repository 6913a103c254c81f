/*
 * Channel names and broadcaster names are reduced to comparable forms, a single key for a channel
 * and a list of words for a broadcaster, and matched by looking for the words inside the key.
 * `hits` runs its tests from the most to the least specific over one collector, which keeps the
 * first place a channel earns. `programOf` uses the same keys to find a match among a guide's
 * titles.
 */
#include "sports/event/sport_channel_match.h"

#include "base/pattern.h"
#include "media/catalog_keys.h"
#include "media/channel_country.h"
#include "media/plain_words.h"

namespace {

constexpr qsizetype mostHits = 300;

bool holdsAny(const QString& key, const QStringList& words) {
  return std::ranges::any_of(words, [&](const QString& word) { return key.contains(word); });
}

/// In all languages of the interface; and the names of channels that don't say it.
bool namesSport(const QString& name) {
  // The lookbehind keeps "transport" and "passport" out. The second group needs only a word start,
  // so "dazn1" fits; the last needs whole words, so "gol" doesn't fit "golf".
  static const Pattern words(
      uR"((?<!tran|pas)sport|deport[ei]|\b(bein|dazn|espn)|\b(foot|football|fussball|futbol|futebol|)"
      uR"(calcio|voetbal|(la)?liga|ligue|gol|equipe|golazo|setanta|viaplay)\b)");
  return words.test(plainWords(name));
}

/// Collects channels by tests, each once.
class Hits {
public:
  explicit Hits(QList<MediaItem> channels) : _channels(std::move(channels)) {
    // Headings go before the keys are built, since `_keys` and `_channels` share their indexes.
    _channels.removeIf([](const auto& row) { return ChannelCountry::isHeading(row.name); });
    for (const MediaItem& channel : _channels) _keys << SportChannelMatch::norm(channel.name);
  }

  // All words must be in the key, in any order. "beIN Sports France" leaves "bein" and "sports",
  // both of which are in "beinsports1hd".
  void addNamedBy(const QString& broadcaster) {
    static const QStringList countries{"france",  "french",        "england",  "english", "spain",
                                       "germany", "italy",         "portugal", "belgium", "usa",
                                       "america", "international", "arabia"};
    QStringList words = SportChannelMatch::tokens(broadcaster);
    words.removeIf([](const QString& word) { return countries.contains(word); });
    // With no words left, as for a plain "France", the test below would be true of every channel.
    if (words.isEmpty()) return;
    add([&](const QString& key, const MediaItem&) {
      return std::ranges::all_of(words, [&](const QString& word) { return key.contains(word); });
    });
  }

  // One shared word is enough here. Words under four letters are left out, as they turn up inside
  // unrelated names: "Sky Sports" searches for "sports" alone.
  void addLooselyNamedBy(const QString& broadcaster) {
    QStringList words = SportChannelMatch::tokens(broadcaster);
    words.removeIf([](const QString& word) { return word.size() < 4; });
    add([&](const QString& key, const MediaItem&) { return holdsAny(key, words); });
  }

  void addSportsChannels(const QList<Category>& categories) {
    add([](const QString&, const MediaItem& channel) { return namesSport(channel.name); });
    QSet<QString> ofSport;
    for (const Category& category : categories)
      if (namesSport(category.name)) ofSport << category.id;
    // A second pass, so that channels known only by their category come after those whose own
    // names fit.
    add([&](const QString&, const MediaItem& channel) {
      return ofSport.contains(channel.categoryId);
    });
  }

  QList<MediaItem> found;

private:
  // The limit counts over all passes together, so early ones can use it up. Passing over taken ids
  // also drops a channel that the provider lists twice under one id.
  void add(const auto& fits) {
    for (qsizetype at = 0; at < _channels.size() && found.size() < mostHits; ++at) {
      const MediaItem& channel = _channels[at];
      if (_taken.contains(channel.id) || !fits(_keys[at], channel)) continue;
      _taken << channel.id;
      found << channel;
    }
  }

  QList<MediaItem> _channels;
  QStringList _keys;
  QSet<QString> _taken;
};

} // namespace

QString SportChannelMatch::norm(const QString& name) {
  // Two or three letters count as a country only with a separator behind them: "fr| bein" loses
  // "fr|", while "bein: 1" stays whole.
  static const Pattern country(uR"(^[a-z]{2,3}\s*[|:\-])");
  const QString lower = name.toLower();
  const Match prefix = country.match(lower);
  return normTitle(prefix ? lower.sliced(prefix.end()) : lower);
}

QStringList SportChannelMatch::tokens(const QString& name) {
  static const Pattern junk(
      uR"(\b(fhd|uhd|hd|sd|4k|8k|h265|hevc|vip|backup|low|raw|fr|en|uk|us|de|es|it|pt|nl|ar|be|ch|ca)\b)");
  QString spaced = name.toLower();
  // Separators become spaces first, so that tags glued to a name stand alone: "Canal+ Sport_HD"
  // gives "canal" and "sport".
  for (const QChar separator : QStringView(u"|:-_/+.")) spaced.replace(separator, u' ');
  QStringList words;
  for (const QString& piece : spaced.simplified().split(u' '))
    if (!junk.test(piece)) words << normTitle(piece);
  // An empty word is contained in every key and would match any channel.
  words.removeAll(QString());
  return words;
}

QList<MediaItem> SportChannelMatch::hits(const QList<MediaItem>& channels,
                                         const QList<Category>& categories,
                                         const QList<Broadcaster>& broadcasters,
                                         const QString& filter) {
  Hits hits(channels);
  if (filter.isEmpty()) {
    for (const Broadcaster& broadcaster : broadcasters) hits.addNamedBy(broadcaster.name);
    hits.addSportsChannels(categories);
  } else {
    hits.addNamedBy(filter);
    // The loose search runs only when the strict one finds nothing, so it can't water down good
    // hits.
    if (hits.found.isEmpty()) hits.addLooselyNamedBy(filter);
  }
  return hits.found;
}

std::optional<EpgProgram> SportChannelMatch::programOf(const SportEvent& event,
                                                       const QList<EpgProgram>& programs) {
  const QStringList teams = event.teamTokens();
  for (const EpgProgram& program : programs) {
    // The programme must end no earlier than 15 minutes before the kick-off and start no later
    // than two hours after it. For a 21:00 match, 20:30 to 20:50 passes and 19:00 to 20:40
    // doesn't. The first fit in the list's order wins.
    const bool isAround = program.start.isValid() && program.end.isValid() &&
                          program.end >= event.kickoff.addSecs(-900) &&
                          program.start <= event.kickoff.addSecs(7200);
    if (isAround && holdsAny(norm(program.title), teams)) return program;
  }
  return std::nullopt;
}
