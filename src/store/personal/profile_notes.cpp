#include "store/personal/profile_notes.h"

#include "media/quality.h"
#include "store/personal/keys.h"
#include "store/storage/stored_json.h"

#include <QCryptographicHash>

namespace {

const QString ratingsKey = u"tavlo_profile_ratings_v1"_qs;
constexpr qsizetype mostSearches = 8;

/// A title may have been rated when its tags were still taken for a part of its name.
Json withTodaysTitles(Json ratings) {
  for (Json& ofProfile : ratings) {
    const Json given = ofProfile;
    for (const auto& [title, stars] : json::object(given).items())
      if (const QString today = Quality::cleanTitle(QString::fromStdString(title));
          !given.contains(today.toStdString()))
        ofProfile[today.toStdString()] = stars;
  }
  return ratings;
}

} // namespace

int ProfileNotes::myRating(const QString& titleKey) const {
  return starsOf(_household.profiles.currentId(), titleKey);
}

void ProfileNotes::setMyRating(const QString& titleKey, int stars) {
  const QString profileId = _household.profiles.currentId();
  const Json mine = Stored::with(json::at(ratings(), profileId), titleKey, stars);
  _household.prefs.setJson(ratingsKey, Stored::with(ratings(), profileId, mine));
  _household.events.notifyListeners();
}

QList<ProfileNotes::Rating> ProfileNotes::householdRatings(const QString& titleKey) const {
  QList<Rating> given;
  for (const Profile& profile : _household.profiles.all())
    if (const int stars = starsOf(profile.id, titleKey); stars > 0)
      given << Rating{profile.name, stars};
  return given;
}

QSet<QString> ProfileNotes::ratedTitles() const {
  QSet<QString> titles;
  for (const Json& ofProfile : ratings())
    for (const auto& rating : json::object(ofProfile).items())
      titles << QString::fromStdString(rating.key());
  return titles;
}

void ProfileNotes::rateAlike(const QString& titleKey, const QString& other) {
  const Json before = json::object(_household.prefs.json(ratingsKey));
  Json all = before;
  for (Json& ofProfile : all)
    if (const Json stars = json::at(ofProfile, titleKey);
        !stars.is_null() && json::at(ofProfile, other).is_null())
      ofProfile[other.toStdString()] = stars;
  if (all == before) return;
  _household.prefs.setJson(ratingsKey, all);
  _household.events.notifyListeners();
}

QString ProfileNotes::ratingProfile(const QString& accountToken) const {
  QString rater = accountToken.isEmpty() ? _household.sources.currentId() : accountToken;
  if (rater.isEmpty()) rater = u"guest"_qs;
  return QCryptographicHash::hash(rater.toUtf8(), QCryptographicHash::Sha256).toHex().first(16);
}

QMap<QString, qint64> ProfileNotes::earnedBadges() const {
  const Json badges = _household.prefs.json(_household.profileKey(Keys::badges));
  QMap<QString, qint64> earned;
  for (const auto& [id, value] : json::object(badges).items())
    if (const auto time = Stored::whole(value)) earned.insert(QString::fromStdString(id), *time);
  return earned;
}

QStringList ProfileNotes::rememberBadges(const QStringList& ids) {
  const QString key = _household.profileKey(Keys::badges);
  Json badges = _household.prefs.json(key);
  QStringList fresh;
  for (const QString& id : ids) {
    if (json::at(badges, id).is_number()) continue;
    badges = Stored::with(badges, id, Clock::nowMs());
    fresh << id;
  }
  if (!fresh.isEmpty()) _household.prefs.setJson(key, badges);
  return fresh;
}

QStringList ProfileNotes::recentSearches() const {
  return json::texts(_household.prefs.json(searchesKey()));
}

void ProfileNotes::addRecentSearch(const QString& query) {
  const QString trimmed = query.trimmed();
  if (trimmed.size() < 2) return;
  QStringList searches = recentSearches();
  searches.removeOne(trimmed);
  searches.prepend(trimmed);
  _household.prefs.setJson(searchesKey(), searches.mid(0, mostSearches));
}

void ProfileNotes::clearRecentSearches() { _household.prefs.remove(searchesKey()); }

ProfileNotes::Rows ProfileNotes::catalogRows() const {
  const Json rows = _household.prefs.json(_household.profileKey(Keys::catalogRows));
  return {json::texts(json::at(rows, "order")), json::texts(json::at(rows, "hidden"))};
}

void ProfileNotes::setCatalogRows(const Rows& rows) {
  _household.prefs.setJson(_household.profileKey(Keys::catalogRows),
                           {{"order", rows.order}, {"hidden", rows.hidden}});
  _household.events.notifyAndPush(Topic::Arrangements);
}

const Json& ProfileNotes::ratings() const {
  return _ratings.get(_household.stamp(ratingsKey),
                      [&] { return withTodaysTitles(_household.prefs.json(ratingsKey)); });
}

int ProfileNotes::starsOf(const QString& profileId, const QString& titleKey) const {
  return int(Stored::whole(json::at(json::at(ratings(), profileId), titleKey)).value_or(0));
}

QString ProfileNotes::searchesKey() const {
  return "tavlo_search_recent_" + _household.profiles.currentId();
}
