#include "sources/m3u_addresses.h"

#include "base/pattern.h"
#include "base/worker.h"
#include "media/episode_item.h"
#include "media/episode_number.h"
#include "media/kept_title.h"
#include "store/credential_marks.h"
#include "store/personal/keys.h"
#include "store/storage/stored_json.h"
#include "store/store.h"

namespace {

QList<WatchEntry> entriesIn(const Json& stored, const CredentialMarks& marks) {
  return Stored::listOf<WatchEntry>(marks.fillIn(stored));
}

/// Panels find a file by its number, and take any ending.
QString placeOf(const QString& address) {
  static const Pattern ending(uR"(\.\w{2,4}(?=$|[?|]))");
  return ending.replaced(address, u"");
}

/// Whether that film or series is what was watched.
bool isOf(const WatchEntry& entry, const MediaItem& title) {
  MediaItem watched{.kind = entry.kind, .id = entry.id, .name = entry.title};
  if (entry.kind == MediaKind::series) watched = EpisodeItem::seriesItem(watched);
  return entry.kind == title.kind && KeptTitle::isStill({title, {title}}, watched);
}

/// For those of the titles whose address another one has today. Empty for what has left. Blocks.
M3uAddresses::Moved movedIn(const M3uCatalog& playlist, const QList<WatchEntry>& watched) {
  const auto addressOf = [&](const WatchEntry& entry) {
    const QString& id = entry.versionId.isEmpty() ? entry.id : entry.versionId;
    return playlist.entries.value(u"m3u_"_qs + M3uIds::episodeIdOf(id)).url;
  };
  M3uAddresses::Moved moved;
  QMultiHash<QString, const WatchEntry*> elsewhere; // by place
  for (const WatchEntry& entry : watched) {
    const QString today = addressOf(entry);
    if (entry.url.isEmpty() && !today.isEmpty())
      moved.insert({entry.id, {}}, today); // it had left
    else if (entry.url != today)
      elsewhere.insert(placeOf(entry.url), &entry);
  }
  if (elsewhere.isEmpty()) return moved;

  // The address may be right all the same: it tells which version of a film was watched, and
  // another device may know a title by an id that is another's here.
  const auto look = [&](const QString& id, const auto& isIt) {
    const auto [first, end] = elsewhere.equal_range(placeOf(playlist.entries.value(id).url));
    for (auto entry = first; entry != end; ++entry)
      if (!isIt(**entry)) moved.insert({(*entry)->id, (*entry)->url}, addressOf(**entry));
  };
  for (const MediaItem& film : playlist.of(MediaKind::vod).items)
    look(film.id, [&](const WatchEntry& entry) { return isOf(entry, film); });
  for (const MediaItem& series : playlist.of(MediaKind::series).items)
    for (const Episode& episode : playlist.episodes.value(series.id))
      look(episode.cmd, [&](const WatchEntry& entry) {
        return EpisodeNumber::in(entry.title) == EpisodeNumber::of(episode) && isOf(entry, series);
      });
  return moved;
}

} // namespace

M3uAddresses& M3uAddresses::get() {
  static M3uAddresses addresses;
  return addresses;
}

QCoro::Task<> M3uAddresses::follow(QString sourceId, std::shared_ptr<const M3uCatalog> playlist) {
  Store& store = Store::get();
  const Source* const source = store.sources().byId(sourceId);
  if (!source) co_return; // a form tries it
  const CredentialMarks marks(*source);
  QStringList profileIds{store.profiles().currentId()}; // there may be no profile yet
  for (const Profile& profile : store.profiles().all()) profileIds << profile.id;
  QMap<QString, Json> lists;
  for (const QString& profileId : std::as_const(profileIds))
    for (const auto subject : {Keys::history, Keys::upNext}) {
      const QString key = Keys::of(subject, sourceId, profileId);
      lists.insert(key, store.preferences().json(key));
    }
  const Moved today = co_await inBackground([=] {
    QList<WatchEntry> watched;
    for (const Json& list : lists) watched += entriesIn(list, marks);
    return movedIn(*playlist, watched);
  });
  if (today.isEmpty()) co_return;

  for (const QString& key : lists.keys()) {
    const QList<WatchEntry> before = entriesIn(store.preferences().json(key), marks);
    QList<WatchEntry> entries = before;
    for (WatchEntry& entry : entries) entry.url = today.value({entry.id, entry.url}, entry.url);
    if (entries != before) store.preferences().setJson(key, marks.hideIn(Stored::arrayOf(entries)));
  }
  store.notifyListeners(Topic::History);
  emit moved(today);
}
