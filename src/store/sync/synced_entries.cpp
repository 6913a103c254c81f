/*
 * Finds what changed inside a setting and carries just those changes over to another version of
 * it. `changed` yields paths of escaped names joined by "/", and `merged` walks them to copy the
 * local state into the cloud's value. Map members go by name and list elements by their text or
 * "id". Both unpack lists stored as text first, so paths mean the same on both sides. `withAll`
 * needs no paths: it joins two whole values.
 */
#include "store/sync/synced_entries.h"

#include "store/setting_keys.h"

#include <QSet>

namespace {

// "~" goes first, or the "~" of a new "~1" would be escaped again: "a/b~" becomes "a~1b~0".
QString escaped(QString name) { return name.replace(u'~', u"~0"_qs).replace(u'/', u"~1"_qs); }

// The reverse order of `escaped`: "~01" has to become "~1", and would end as "/" if "~0" were
// replaced first.
QString unescaped(QString step) {
  return step.replace(u"~1"_qs, u"/"_qs).replace(u"~0"_qs, u"~"_qs);
}

QString elementName(const Json& element) {
  return json::text(element.is_object() ? json::at(element, "id") : element);
}

QStringList namesIn(const Json& value) {
  QStringList names;
  for (const auto& [name, member] : json::object(value).items())
    names << QString::fromStdString(name);
  for (const Json& element : json::array(value)) names << elementName(element);
  return names;
}

QStringList without(QStringList names, const QStringList& others) {
  names.removeIf([set = QSet(others.begin(), others.end())](const QString& name) {
    return set.contains(name);
  });
  return names;
}

/// What is absent is as good as an empty map or list.
bool areOf(Json::value_t type, const Json& before, const Json& after) {
  return (before.is_null() || before.type() == type) && (after.is_null() || after.type() == type);
}

// Collects the paths of the smallest parts that differ. An empty path stands for the whole value.
class Comparison {
public:
  void compare(const Json& before, const Json& after, const QString& place = {}) {
    if (before == after) return;
    if (areOf(Json::value_t::object, before, after))
      compareMaps(before, after, place);
    else if (areOf(Json::value_t::array, before, after))
      compareLists(namesIn(before), namesIn(after), place);
    else
      paths << place;
  }

  QStringList paths;

private:
  static QString within(const QString& place, const QString& name) {
    return place.isEmpty() ? escaped(name) : place + u'/' + escaped(name);
  }

  void compareMaps(const Json& before, const Json& after, const QString& place) {
    const QStringList names = namesIn(after);
    for (const QString& name : names + without(namesIn(before), names))
      compare(json::at(before, name), json::at(after, name), within(place, name));
  }

  // From [a, b, c] to [a, c, d], the paths name d and b. The result [d, a, c] isn't the kept
  // elements followed by the added ones, so it marks the whole list.
  void compareLists(const QStringList& before, const QStringList& after, const QString& place) {
    const QStringList added = without(after, before);
    const QStringList removed = without(before, after);
    const bool isReordered = without(before, removed) + added != after;
    // Nothing added or removed, yet the lists differ: an element with the same id was edited, and
    // that too marks the whole list.
    if (isReordered || (added + removed).isEmpty())
      paths << place;
    else
      for (const QString& name : added + removed) paths << within(place, name);
  }
};

// Only presence is carried over: an element that both have keeps the cloud's version and position,
// and a new one goes to the end.
void takeElement(Json& cloud, const Json& local, const QString& name) {
  const auto isMeant = [&](const Json& element) { return elementName(element) == name; };
  const auto theirs = std::ranges::find_if(cloud, isMeant);
  const auto ours = std::ranges::find_if(local, isMeant);
  if (ours == local.end() && theirs != cloud.end()) cloud.erase(theirs);
  if (ours != local.end() && theirs == cloud.end()) cloud.push_back(*ours);
}

// Follows the path one step per call and makes that place in `cloud` equal to `local`; at a list,
// the step names an element and the walk ends.
void takeLocal(Json& cloud, const Json& local, QStringList path) {
  if (path.isEmpty()) {
    cloud = local;
    return;
  }
  const QString name = unescaped(path.takeFirst());
  // The local value decides the kind of container; where it is absent, the cloud's own kind is
  // kept, so that an element can still be taken out of a list.
  const auto container =
      (local.is_null() ? cloud : local).is_array() ? Json::value_t::array : Json::value_t::object;
  if (cloud.type() != container) cloud = Json(container);
  if (cloud.is_array()) return takeElement(cloud, json::array(local), name);
  Json& member = cloud[name.toStdString()];
  takeLocal(member, json::at(local, name), path);
  // What is absent locally arrives as null and is erased. This works outwards: taking the last
  // member "x" from "a" erases "a" too.
  if (member.empty()) cloud.erase(name.toStdString());
}

// Values from `above` win, but a map or list in `below` isn't given up for a value of another
// type. Maps are joined member by member; for lists, [a, b] below [b, c] gives [b, c, a].
Json laidOver(const Json& below, const Json& above) {
  if (!below.is_structured()) return above;
  if (below.type() != above.type()) return below;
  if (above.is_object()) {
    Json all = below;
    for (const auto& [name, value] : above.items())
      all[name] = laidOver(json::at(below, name), value);
    return all;
  }
  Json all = above;
  const QStringList names = namesIn(above);
  for (const Json& element : below)
    if (!names.contains(elementName(element))) all.push_back(element);
  return all;
}

/// Some lists lie in a text.
Json unpacked(const QString& key, const Json& value) {
  if (!setting::has(key, setting::ListInText)) return value;
  return json::array(json::parse(json::text(value)).value_or(Json()));
}

Json packed(const QString& key, Json value) {
  return setting::has(key, setting::ListInText) ? Json(json::dump(value)) : value;
}

/// "No limit" of a child's time stands there before anybody has thought of one.
bool isNoLimit(const QString& key, const Json& value) {
  // The zero from `other` is then no decision, and must not lift a limit that is set locally.
  return value == 0 && (setting::kidsCurfew == key || setting::kidsDailyMinutes == key ||
                        setting::kidsEpisodeLimit == key);
}

} // namespace

QStringList SyncedEntries::changed(const QString& key, const Json& before, const Json& after) {
  Comparison comparison;
  comparison.compare(unpacked(key, before), unpacked(key, after));
  return comparison.paths;
}

Json SyncedEntries::merged(const QString& key, const Json& cloud, const Json& local,
                           const QStringList& paths) {
  Json merged = unpacked(key, cloud);
  const Json own = unpacked(key, local);
  // The empty path is handled apart, since splitting it would give one step with an empty name
  // instead of no steps. Places that no path names keep the cloud's value.
  for (const QString& path : paths)
    takeLocal(merged, own, path.isEmpty() ? QStringList() : path.split(u'/'));
  return packed(key, std::move(merged));
}

Json SyncedEntries::withAll(const QString& key, const Json& local, const Json& other) {
  if (isNoLimit(key, other) && !local.is_null()) return local;
  return packed(key, laidOver(unpacked(key, local), unpacked(key, other)));
}
