/*
 * Keeps the sources in memory and stores them as one JSON text in the secure store, while the id
 * of the chosen one lies in the preferences. load() has to finish first, as it fills the list and
 * settles the choice that the other methods work on. A change updates the list, then its stored
 * text, and only then the current source, so that listeners woken by makeCurrent() find both in
 * order. The current id differs from the chosen one while a source is only visited.
 */
#include "store/source_list.h"

#include "base/secrets.h"
#include "store/info_cache.h"
#include "store/source_secrets.h"
#include "store/storage/cipher.h"
#include "store/storage/stored_json.h"
#include "store/storage/unreadable.h"

#include <QUrlQuery>

namespace {

const QString sourcesKey = u"tavlo_sources_v1"_qs;
const QString currentSourceKey = u"tavlo_current_source_v1"_qs;
const QString singleSourceKey = u"tavlo_xtream_source_v1"_qs;

Json decoded(const QString& text) { return json::parse(text).value_or(Json()); }

/// The stored sources, and those that were added in a run that couldn't read them.
QString withAddedSources(const QString& entry, const QString& twin) {
  auto sources = Stored::listOf<Source>(decoded(entry));
  for (const Source& added : Stored::listOf<Source>(decoded(twin))) {
    // Either match is enough, and the entry's own source wins. With a and b in the entry and b and
    // c in the twin, the result is a, b, c.
    const bool isKnown = std::ranges::any_of(sources, [&](const Source& source) {
      return source.id == added.id || source.signature() == added.signature();
    });
    if (!isKnown) sources << added;
  }
  return json::dump(Stored::arrayOf(sources));
}

/// What a person knows the account by: the user name, or the end of the device address.
QString accountName(const Source& source) {
  if (source.type == SourceType::stalker) return source.mac.right(5);
  return source.user.isEmpty() ? QUrlQuery(QUrl(source.url)).queryItemValue(u"username"_qs)
                               : source.user;
}

QString serverName(const Source& source) { return hostOf(source.url); }

/// True when the source needed one.
bool giveAddressKey(Source& source) {
  if (source.buildsAddresses() || source.addressKey.size() == Cipher::keySize) return false;
  source.addressKey = Cipher::randomBytes(Cipher::keySize);
  return true;
}

} // namespace

SourceList::SourceList(Preferences& prefs, SecureStore& secure, Tombstones& tombstones,
                       StoreEvents& events)
    : _prefs(prefs), _secure(secure), _tombstones(tombstones), _events(events) {}

QCoro::Task<> SourceList::load() {
  const auto text = co_await _secure.read(sourcesKey, withAddedSources);
  const Json list = decoded(text.value_or(QString()));
  // Text that is no list is set aside once, before a later save replaces it. A copy that is
  // already there stays, so the first damaged text isn't lost to a second.
  if (text && !list.is_array() && !co_await _secure.read(unreadableKey(sourcesKey))) {
    _secure.write(unreadableKey(sourcesKey), *text);
    reportUnreadable(sourcesKey);
  }
  _sources = Stored::listOf<Source>(list);
  // While the list can't be opened, it is unknown whether it already holds the old single source,
  // so that one stays in the preferences.
  if (!isLockedAway()) takeOverSingleSource(list.is_array());
  for (const Source& source : std::as_const(_sources)) Secrets::remember(secretsOf(source));
  bool hasNewKeys = false;
  // With |= the call runs for each source; a short-circuiting || would stop handing out keys after
  // the first new one.
  for (Source& source : _sources) hasNewKeys |= giveAddressKey(source);
  if (hasNewKeys) save();

  _chosenId = _prefs.text(currentSourceKey).value_or(QString());
  if (!byId(_chosenId)) _chosenId = firstId();
  _currentId = _chosenId;
  ++_revision;
}

// Early versions knew one panel only, and kept it among the preferences.
void SourceList::takeOverSingleSource(bool hasList) {
  if (!hasList) {
    const Json single = _prefs.json(singleSourceKey);
    if (!single.is_object()) return;
    _sources << Source{.id = u"legacy"_qs,
                       .name = json::text(json::at(single, "url"), u"Source"_qs),
                       .url = Source::cleanUrl(json::text(json::at(single, "url"))),
                       .user = json::text(json::at(single, "user")),
                       .pass = json::text(json::at(single, "pass"))};
    save();
  }
  // The list goes to the secure store before the old entry is dropped. A later load that finds a
  // list drops the entry without reading it.
  _prefs.remove(singleSourceKey);
}

const Source* SourceList::byId(const QString& id) const {
  const auto found = std::ranges::find(_sources, id, &Source::id);
  return found == _sources.end() ? nullptr : &*found;
}

QStringList SourceList::idsBesides(const QString& id) const {
  QStringList ids;
  for (const Source& source : _sources)
    if (source.id != id) ids << source.id;
  return ids;
}

QString SourceList::labelOf(const Source& source) const {
  // The source itself is among its namesakes, so fewer than two means a unique name. Two sources
  // called "Home" with the users anna and ben become "Home · anna" and "Home · ben". With the same
  // user the server decides, and if that is equal too, their place in the list: "Home · 1" and
  // "Home · 2".
  QList<Source> namesakes = _sources;
  namesakes.removeIf([&](const Source& other) {
    return other.name.compare(source.name, Qt::CaseInsensitive) != 0;
  });
  if (namesakes.size() < 2) return source.name;
  for (QString (*const trait)(const Source&) : {&accountName, &serverName})
    if (const QString own = trait(source);
        !own.isEmpty() && std::ranges::count(namesakes, own, trait) == 1)
      return source.name + u" · "_qs + own;
  const auto place = std::ranges::find(namesakes, source.id, &Source::id) - namesakes.begin();
  return source.name + u" · "_qs + QString::number(place + 1);
}

bool SourceList::isLockedAway() const { return _secure.readFailed(sourcesKey); }

bool SourceList::hasEverHadOne() const {
  // The choice stays stored, as an empty one, when the last source goes.
  return !_sources.isEmpty() || isLockedAway() || _prefs.contains(currentSourceKey);
}

void SourceList::add(Source source) {
  source.url = Source::cleanUrl(source.url);
  Secrets::remember(secretsOf(source));
  // The address key outlives the edit, and the new time is at least one above the old: with 1000
  // stored, 900 becomes 1001 and 1500 stays.
  if (const Source* replaced = byId(source.id)) {
    source.addressKey = replaced->addressKey;
    source.createdAt = std::max(source.createdAt, replaced->createdAt + 1);
  }
  giveAddressKey(source);
  const auto known = std::ranges::find(_sources, source.id, &Source::id);
  if (known == _sources.end())
    _sources << source;
  else
    *known = source;
  _tombstones.revive(Tomb::source(source));
  _tombstones.save();
  save();
  setCurrent(source.id);
  _events.push();
}

void SourceList::remove(QString id) {
  if (!byId(id)) return;
  // A copy, because removeIf destroys the element, and the tombstone and the signal still need it.
  const Source source = *byId(id);
  _sources.removeIf([&](const Source& other) { return other.id == id; });
  // The tombstone is the account's: while another entry has it too, it would take that one along.
  if (std::ranges::count(_sources, source.signature(), &Source::signature) == 0)
    _tombstones.bury(Tomb::source(source));
  _tombstones.save();
  save();
  keepCurrent();
  emit _events.sourceRemoved(source);
  _events.push(Push::Now);
}

void SourceList::replaceAll(QList<Source> sources) {
  if (sources == _sources) return;
  const QList<Source> before = std::exchange(_sources, std::move(sources));
  for (const Source& source : std::as_const(_sources)) Secrets::remember(secretsOf(source));
  save();
  keepCurrent();
  for (const Source& source : before)
    if (!byId(source.id)) emit _events.sourceRemoved(source);
}

void SourceList::clear() {
  _sources.clear();
  _secure.remove(sourcesKey);
  setCurrent({});
}

Source SourceList::withAddressKey(Source source) {
  giveAddressKey(source);
  return source;
}

bool SourceList::select(QString id) {
  if (!visit(id)) return false;
  // A visited source is already current, so visit() returns early for it and this line alone turns
  // the visit into a choice.
  if (!id.isEmpty()) choose(id);
  return true;
}

bool SourceList::visit(QString id) {
  if (id.isEmpty() || id == _currentId) return true;
  if (!byId(id)) return false;
  makeCurrent(id);
  return true;
}

QCoro::Task<> SourceList::forceResync(QString id) {
  InfoCache cache(_prefs);
  for (const char* kind : {"vod", "series", "live", "movie"})
    co_await cache.remove(InfoCache::keyOf(InfoCache::PortalTotals, id, kind));
  // The count rises after the last removal, so whoever reacts to it finds the four totals already
  // dropped.
  ++_resyncCount;
  _events.notifyListeners(Topic::Sources);
}

QString SourceList::firstId() const { return _sources.isEmpty() ? QString() : _sources.first().id; }

void SourceList::choose(const QString& id) {
  _chosenId = id;
  _prefs.setText(currentSourceKey, id);
}

void SourceList::setCurrent(const QString& id) {
  choose(id);
  makeCurrent(id);
}

/// After a change of the list. A source that is only visited isn't the chosen one for that.
void SourceList::keepCurrent() {
  // With a chosen and b visited, removing b leads back to a, while removing a leaves b current and
  // makes it the chosen one. The current id is settled first because the choice falls back on it.
  if (!current()) _currentId = byId(_chosenId) ? _chosenId : firstId();
  if (!byId(_chosenId)) choose(_currentId);
  makeCurrent(_currentId);
}

void SourceList::makeCurrent(const QString& id) {
  _currentId = id;
  // Raised even when the id stays the same, since keepCurrent() also comes here after a change of
  // the list alone.
  ++_revision;
  _events.notifyListeners(Topic::All);
}

void SourceList::save() { _secure.write(sourcesKey, json::dump(Stored::arrayOf(_sources))); }
