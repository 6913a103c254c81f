#include "taste/taste_profile.h"

#include "store/store.h"
#include "taste/genres.h"

#include <algorithm>

namespace {

using TasteProfile::GenreScore;

constexpr qsizetype mostTitles = 15;

QString tasteKey(const QString& profileId) {
  return profileId.isEmpty() ? u"tavlo_taste_v1"_qs : u"tavlo_taste_%1_v1"_qs.arg(profileId);
}

struct Taste {
  QList<GenreScore> genres;
  QStringList loved; ///< oldest first, as `passed`
  QStringList passed;

  /// A profile without a taste of its own starts from the one of the time before profiles.
  static Taste load() {
    const Preferences& preferences = Store::get().preferences();
    const QString own = tasteKey(Store::get().profiles().currentId());
    const Json stored = preferences.json(preferences.contains(own) ? own : tasteKey({}));
    Taste taste{.loved = json::texts(json::at(stored, "loved")),
                .passed = json::texts(json::at(stored, "passed"))};
    for (const auto& each : json::object(json::at(stored, "genres")).items())
      taste.add(QString::fromStdString(each.key()), json::integer(each.value()).value_or(0));
    return taste;
  }

  void add(const QString& genre, qint64 score) {
    const QString name = storedGenre(genre);
    const auto known = std::ranges::find(genres, name, &GenreScore::genre);
    if (known != genres.end())
      known->score += score;
    else if (!name.isEmpty())
      genres.append({name, score});
  }

  void save() const {
    Json scores = Json::object();
    for (const auto& [genre, score] : genres) scores[genre.toStdString()] = score;
    Store& store = Store::get();
    store.preferences().setJson(tasteKey(store.profiles().currentId()),
                                {{"genres", scores}, {"loved", loved}, {"passed", passed}});
    store.notifyListeners();
  }
};

/// The genres whose score has that sign, the strongest first.
QStringList strongestGenres(int sign, qsizetype most) {
  auto scores = TasteProfile::genreScores();
  scores.removeIf([sign](const GenreScore& each) { return each.score * sign <= 0; });
  std::ranges::stable_sort(scores, std::greater(),
                           [sign](const GenreScore& each) { return each.score * sign; });
  QStringList names;
  for (const GenreScore& each : scores.mid(0, most)) names << each.genre;
  return names;
}

QStringList latestOf(const QStringList& titles, qsizetype most) {
  return QStringList(titles.rbegin(), titles.rend()).mid(0, most);
}

/// The movie database has some that are broader: "Action & Adventure".
bool areKindredGenres(const QString& one, const QString& other) {
  return one.startsWith(other.left(5), Qt::CaseInsensitive) ||
         other.startsWith(one.left(5), Qt::CaseInsensitive);
}

} // namespace

void TasteProfile::recordTitle(const QString& title, bool loved) {
  const QString name = title.trimmed();
  if (name.isEmpty()) return;
  Taste taste = Taste::load();
  taste.loved.removeAll(name);
  taste.passed.removeAll(name);
  QStringList& titles = loved ? taste.loved : taste.passed;
  titles << name;
  titles = titles.last(std::min(titles.size(), mostTitles));
  taste.save();
}

void TasteProfile::recordGenres(const QStringList& genres, int weight) {
  Taste taste = Taste::load();
  for (const QString& genre : genres) taste.add(genre, weight);
  taste.save();
}

// Written, not removed: without a key of its own the profile would inherit the old taste again.
void TasteProfile::reset() { Taste().save(); }

QList<GenreScore> TasteProfile::genreScores() { return Taste::load().genres; }

QStringList TasteProfile::topGenres() { return strongestGenres(+1, 4); }

QStringList TasteProfile::avoidGenres() { return strongestGenres(-1, 3); }

QString TasteProfile::lastLoved() { return latestOf(Taste::load().loved, 1).value(0); }

QStringList TasteProfile::passedTitles() { return Taste::load().passed; }

QString TasteProfile::summary() {
  const Taste taste = Taste::load();
  QStringList sentences;
  const auto tell = [&sentences](const QString& lead, const QStringList& names) {
    if (!names.isEmpty()) sentences << lead + " : " + names.join(", ") + u'.';
  };
  tell("Genres préférés", topGenres());
  tell("A aimé récemment", latestOf(taste.loved, 6));
  tell("Aime moins", avoidGenres());
  tell("N'a pas accroché", latestOf(taste.passed, 4));
  return sentences.join(u' ');
}

int TasteProfile::matchPercent(const QStringList& genres) {
  qint64 top = 1;
  qint64 best = 0;
  for (const auto& [liked, score] : genreScores()) {
    top = std::max(top, score);
    for (const QString& genre : genres)
      if (areKindredGenres(storedGenre(genre), liked)) best = std::max(best, score);
  }
  return best > 0 ? qRound(55 + 42.0 * double(best) / double(top)) : 0;
}
