/*
 * Keeps a stored queue of downloads and recordings and decides which of them may transfer now.
 * Methods that change the queue edit the records and then call `commit`, which lets `pump` start
 * and stop transfers, stores the list and emits `changed`. `pump` starts `run`, a coroutine that
 * owns its `Transfer` and at the end hands the outcome to `conclude` or `waitForTurn`, then
 * commits again, so that the queue moves on. `_trials` by record, `_rests` by account and
 * `_roomWatch` carry what earlier attempts have taught. `init` has to come before changes are
 * stored.
 */
#include "downloads/downloads.h"

#include "base/retry_round.h"
#include "base/system_info.h"
#include "base/worker.h"
#include "catalog/remembered.h"
#include "diagnostics/telemetry.h"
#include "downloads/transfer/title_file.h"
#include "downloads/transfer/transfer.h"
#include "playback/ahead/preload.h"
#include "store/personal/keys.h"
#include "store/playback_presence.h"
#include "store/store.h"
#include "ui/texts/i18n.h"

#include <QFileInfo>
#include <QNetworkInformation>

namespace {

const QString wifiOnlyKey = u"tavlo_dl_wifi_only"_qs;
const QString autoDeleteKey = u"tavlo_dl_autodelete"_qs;
/// What a film needs, roughly: with less, it would only fill the disk up again.
constexpr qint64 roomForOne = 1LL << 30;

qint64 wholeMegabytes(qint64 bytes) { return qRound64(double(bytes) / double(megabytes(1))); }

/// What has become of a stored record while the program didn't run; false when nothing is left.
bool catchUp(Download& record) {
  // A finished record stands or falls with its file. For the others the count is taken from disk,
  // not from the stored figure. A recording can't go on after a restart: with 5 MB on disk it
  // becomes done and incomplete with a total of 5 MB, with 0 bytes it leaves the list.
  const QFileInfo file(record.filePath);
  if (record.status == DlStatus::done) return file.exists();
  record.received = TitleFile::arrived(record.filePath).received;
  if (!record.isRecording()) return true;
  record.status = DlStatus::done;
  record.isIncomplete = true;
  record.total = record.received;
  return record.received > 0;
}

} // namespace

Downloads& Downloads::get() {
  // Never destroyed: a transfer may run while the process ends.
  static auto* const queue = new Downloads;
  return *queue;
}

Downloads::Downloads() {
  connect(&ProviderLines::get(), &ProviderLines::changed, this, &Downloads::followLines);
  // Both come when a player has closed, the first a moment later and only with something new.
  connect(&Store::get(), &Store::historyChanged, this, &Downloads::pruneWatched);
  connect(&PlaybackPresence::get(), &PlaybackPresence::playingChanged, this,
          &Downloads::pruneWatched);
}

void Downloads::init() {
  // The flag is set before anything is read, so a second call does nothing and the `commit` below
  // may already store.
  if (std::exchange(_isLoaded, true)) return;
  const Json stored = Store::get().preferences().json(Keys::downloads());
  for (const Json& value : json::array(stored))
    if (auto record = Download::fromJson(value); record && !find(record->key()) && catchUp(*record))
      _items << std::make_shared<Download>(*record);
  // Has to precede `commit`: `_unmetered` starts as true, and `pump` would otherwise start a
  // download before the network has been looked at.
  watchNetwork();
  pruneWatched();
  commit();
}

// Looking up

QList<const Download*> Downloads::items() const {
  QList<const Download*> items;
  for (const Record& record : _items) items << record.get();
  return items;
}

Downloads::Record Downloads::recordOf(const QString& key) const {
  // Null when the key is unknown, which `find` passes on as a null pointer.
  const auto found = std::ranges::find(_items, key, &Download::key);
  return found == _items.end() ? nullptr : *found;
}

const Download* Downloads::forId(const QString& id, const QString& sourceId) const {
  const Download* first = nullptr;
  for (const Record& record : _items) {
    if (!record->matches(id, sourceId)) continue;
    // An exact source wins over an earlier match. Asked for source "a", a list with a record of no
    // source before one of "a" gives the second; the first is the fallback when "a" has none.
    if (record->sourceId == sourceId) return record.get();
    if (!first) first = record.get();
  }
  return first;
}

bool Downloads::isDownloaded(const QString& id, const QString& sourceId) const {
  const Download* record = forId(id, sourceId);
  return record && record->status == DlStatus::done;
}

// The pointer leads into the frame of a `run` that hasn't ended. It goes stale once that has taken
// itself off `_transfers`, so don't keep it across a `co_await`.
Transfer* Downloads::transferOf(const Record& record) const {
  const auto found = std::ranges::find(_transfers, record, &Transfer::record);
  return found == _transfers.end() ? nullptr : *found;
}

// Changing the queue

Downloads::Record Downloads::make(const DownloadWish& wish) const {
  // A path is taken when a file lies there or when another record claims it, since a queued one
  // may have no file yet. Case is ignored: "Film.mp4" and "film.mp4" would be one file on many
  // systems.
  return std::make_shared<Download>(Download::of(wish, [this](const QString& path) {
    const auto ownsIt = [&](const Record& other) {
      return other->filePath.compare(path, Qt::CaseInsensitive) == 0;
    };
    return std::ranges::any_of(_items, ownsIt) || QFileInfo::exists(path);
  }));
}

/// Asks until somebody answers who knows it.
QCoro::Task<> Downloads::noteWhomItIsFor(QList<Record> parts) {
  // `parts` is held by value, so this reference outlives a removal from the queue. Episodes are
  // asked for once, through their series.
  const Download& one = *parts.first();
  const bool isEpisode = one.kind == MediaKind::series;
  const SourcedItem title{isEpisode ? one.wholeTitle() : one.streamItem(), one.sourceId};
  const auto isThere = [this](const Record& part) { return _items.contains(part); };
  // Goes on while at least one part is still queued. An answer of `Unknown` ends it too and leaves
  // `isForAdults` unset; no answer at all means another round after `retryRoundEvery`.
  while (std::ranges::any_of(std::as_const(parts), isThere)) {
    const auto standing = co_await Remembered::standingForMinors(title);
    if (standing && *standing != Standing::Unknown) {
      for (const Record& part : std::as_const(parts))
        part->isForAdults = *standing == Standing::Refused;
      commit();
    }
    if (standing) co_return;
    co_await delay(retryRoundEvery);
  }
}

void Downloads::start(const DownloadWish& wish) {
  if (const Download* known = forId(wish.item.id, wish.sourceId)) {
    if (known->status != DlStatus::failed) return;
    // The same stream, or none named, goes on with the bytes that are there.
    if (!wish.stream || wish.stream->id == known->streamItem().id) return resume(known->key());
    drop(recordOf(known->key())); // the bytes are of another version
  }
  // The head of the queue doesn't interrupt a running download: `pump` starts the next one when
  // none is running.
  _items.prepend(make(wish));
  detach(noteWhomItIsFor({_items.first()}));
  tryNow(*_items.first());
  commit();
}

// A wish that occurs twice in the list counts once, because `forId` already sees the record added
// for the first. Ten episodes of one series share a key in `titles` and so cause a single
// `noteWhomItIsFor`.
int Downloads::startMany(const QList<DownloadWish>& wishes) {
  const qsizetype before = _items.size();
  std::map<QString, QList<Record>> titles;
  for (const DownloadWish& wish : wishes)
    if (!forId(wish.item.id, wish.sourceId)) {
      const Record record = make(wish);
      _items << record;
      titles[wish.sourceId + itemKey(record->wholeTitle())] << record;
    }
  for (const auto& [_, parts] : titles) detach(noteWhomItIsFor(parts));
  commit();
  return int(_items.size() - before);
}

void Downloads::pause(const QString& key) {
  const Record record = recordOf(key);
  if (!record || !record->isUnderWay()) return;
  halt(record, DlStatus::paused);
  commit();
}

void Downloads::resume(const QString& key) {
  const Record record = recordOf(key);
  if (!record || record->isUnderWay() || record->status == DlStatus::done || record->isOver) return;
  halt(record, DlStatus::queued);
  tryNow(*record);
  commit();
}

void Downloads::remove(const QString& key) {
  if (const Record record = recordOf(key)) drop(record);
  commit();
}

bool Downloads::stopKeep(const QString& key) {
  const Record record = recordOf(key);
  if (!record || !record->isRecording() || record->isOver) return false;
  record->isOver = true;
  // The figures are otherwise taken every 500 ms; without a last look, a recording stopped early
  // could be judged empty.
  if (Transfer* transfer = transferOf(record)) transfer->sample();
  record->total = record->received;
  // With bytes, even a failed recording becomes done; `conclude` relies on that. Without any, one
  // that has failed already keeps its own error.
  const bool hasBytes = record->received > 0;
  if (hasBytes)
    halt(record, DlStatus::done);
  else if (record->status != DlStatus::failed)
    failEmpty(record);
  commit();
  return hasBytes;
}

void Downloads::failEmpty(const Record& record) {
  halt(record, DlStatus::failed);
  record->error = I18n::l("Rien n’a pu être enregistré.", "Nothing could be recorded.");
}

void Downloads::moveItem(int from, int to) {
  if (from < 0 || from >= _items.size()) return;
  _items.move(from, std::clamp(to, 0, int(_items.size()) - 1));
  commit();
}

void Downloads::clearCompleted(const std::function<bool(const Download&)>& chosen) {
  const qsizetype before = _items.size();
  // Walks a copy, since `drop` takes records out of `_items`.
  for (const Record& record : QList(_items))
    if (record->status == DlStatus::done && (!chosen || chosen(*record))) drop(record);
  if (_items.size() != before) commit();
}

void Downloads::pruneWatched() {
  if (!autoDeleteWatched() || PlaybackPresence::get().openPlayers() > 0) return;
  clearCompleted([](const Download& record) {
    // The file's last change stands for the time of the download. A film finished on Monday and
    // downloaded on Tuesday stays; finished again on Wednesday, it goes.
    const qint64 arrived = QFileInfo(record.filePath).lastModified().toMSecsSinceEpoch();
    const QString id = record.idToday();
    const auto isItsEnd = [&](const WatchEntry& entry) {
      return entry.id == id && entry.kind == record.kind && entry.isFinished() &&
             entry.updatedAt > arrived;
    };
    return std::ranges::any_of(Store::get().history().entries(record.sourceId), isItsEnd);
  });
}

bool Downloads::verify(const QString& key) {
  const Record record = recordOf(key);
  if (!record || record->status != DlStatus::done) return false;
  if (QFileInfo::exists(record->filePath)) return true;
  record->status = DlStatus::failed;
  record->error = FetchEnd{FetchEnd::Unwritable}.text();
  // Makes `resume` refuse a recording, whose time can't be repeated. A film can be resumed, and
  // begins at 0 bytes.
  record->isOver = record->isRecording();
  record->received = 0;
  commit();
  return false;
}

/// The file of a running transfer goes when that has closed it.
void Downloads::drop(const Record& record) {
  // Comes before the cancelling, because `run` knows a dropped record by its absence here and then
  // deletes the file itself. Pass a pointer of your own, not a reference into `_items`: this line
  // would destroy what it refers to.
  _items.removeOne(record);
  _trials.erase(record->key());
  _roomWatch.stop(); // its file may have made room
  if (Transfer* transfer = transferOf(record))
    transfer->cancel();
  else
    discardFile(*record);
}

void Downloads::halt(const Record& record, DlStatus status) {
  // The new state is set before the transfer is cancelled, so that `run` finds something other
  // than `downloading` and leaves it as it is.
  record->status = status;
  record->speed = 0;
  record->error.clear();
  if (Transfer* transfer = transferOf(record)) transfer->cancel();
}

// The network

bool Downloads::wifiOnly() const {
  return Store::get().preferences().flag(wifiOnlyKey).value_or(false);
}

void Downloads::setWifiOnly(bool on) {
  Store::get().preferences().setFlag(wifiOnlyKey, on);
  watchNetwork();
  commit();
}

bool Downloads::autoDeleteWatched() const {
  return Store::get().preferences().flag(autoDeleteKey).value_or(false);
}

void Downloads::setAutoDeleteWatched(bool on) {
  Store::get().preferences().setFlag(autoDeleteKey, on);
  pruneWatched();
  emit changed();
}

bool Downloads::blockedByWifi() const {
  return wifiOnly() && !_unmetered && std::ranges::any_of(_items, [](const Record& record) {
           return record->status == DlStatus::queued;
         });
}

void Downloads::noteNetwork(bool isUnmetered) {
  // Commits on a change alone, so repeated reports of the same network cost nothing.
  if (std::exchange(_unmetered, isUnmetered) != isUnmetered) commit();
}

/// A system that tells nothing of its network counts as unmetered.
void Downloads::watchNetwork() {
  using Network = QNetworkInformation;
  // The order matters: the flag is set the first time the wish is on, not before. The connections
  // then outlast its being turned off, which keeps `_unmetered` current for the next time.
  if (!wifiOnly() || std::exchange(_watchesNetwork, true)) return;
  if (!Network::loadBackendByFeatures(Network::Feature::TransportMedium)) return;
  const Network* network = Network::instance();
  const auto look = [this, network] {
    using enum Network::TransportMedium;
    const auto medium = network->transportMedium();
    // A metered Wi-Fi, such as a phone's hotspot, doesn't count as unmetered, nor does an unknown
    // medium.
    noteNetwork(!network->isMetered() && (medium == WiFi || medium == Ethernet));
  };
  connect(network, &Network::transportMediumChanged, this, look);
  connect(network, &Network::isMeteredChanged, this, look);
  look();
}

// Running it

void Downloads::commit() {
  pump();
  // Before `init` the list lacks the stored records, and writing it would wipe them out.
  if (_isLoaded) {
    Json stored = Json::array();
    for (const Record& record : _items) stored.push_back(record->toJson());
    Store::get().preferences().setJsonOrRemove(Keys::downloads(), stored);
  }
  emit changed();
}

/// A film that is watched needs the bandwidth, even where the account has a line to spare.
bool Downloads::isHeld(const Download& download) const {
  const LineAccount account = Transfer::accountOf(download);
  const ProviderLines& lines = ProviderLines::get();
  const auto isOthers = [](const LineClaim& holder) { return holder.use != LineUse::Download; };
  const auto watchesAFile = [](const LineClaim& holder) {
    return holder.use == LineUse::Viewer && PreloadPlan::isFile(holder.stream);
  };
  // A running download sits on a line itself, so a full account mustn't count against it. With one
  // line, held by this download, `hasALine` is true and the blockers are ignored; a queued one
  // facing a viewer on that line is held.
  const bool hasALine = download.status == DlStatus::downloading &&
                        !std::ranges::all_of(lines.holders(account), isOthers);
  const auto rest = _rests.find(account);
  return _roomWatch.isActive() || (rest != _rests.end() && rest->second.isActive()) ||
         std::ranges::any_of(lines.holders(account), watchesAFile) ||
         (!hasALine && !lines.blockers(account, LineUse::Download).isEmpty());
}

int Downloads::lostTurns(const Record& record) const {
  const auto trial = _trials.find(record->key());
  return trial == _trials.end() ? 0 : trial->second->lostTurns;
}

void Downloads::pump() {
  // Recordings ignore both this and `isHeld`. One that is under way without an error stops the
  // downloads; one with an error lets them run meanwhile.
  bool mayDownload = !wifiOnly() || _unmetered;
  for (const Record& record : QList(_items)) {
    if (!record->isRecording() || !record->isUnderWay()) continue;
    // One that gets nothing needs no bandwidth.
    if (record->error.isEmpty()) mayDownload = false;
    if (!transferOf(record)) detach(run(record));
  }
  // The fewest lost turns win, and the earlier place wins a tie: with 1, 0 and 0 the second record
  // is next.
  Record next;
  for (const Record& record : QList(_items)) {
    if (record->isRecording()) continue;
    // Whatever the provider said before, it waits for a recording or the network now.
    if (record->status == DlStatus::queued && !mayDownload) record->error.clear();
    if (record->status == DlStatus::downloading && (!mayDownload || isHeld(*record)))
      halt(record, DlStatus::queued);
    else if (record->status == DlStatus::queued && mayDownload && !isHeld(*record) &&
             (!next || lostTurns(record) < lostTurns(next)))
      next = record;
  }
  // A cancelled transfer still counts until its `run` has ended. Nothing starts here then; the
  // `commit` at the end of that `run` comes back for it.
  if (next && !isDownloading()) detach(run(next));
}

QCoro::Task<> Downloads::run(Record record) {
  // The trial outlives a single attempt, so a requeued record keeps its lost turns. The reference
  // is for use before the first `co_await`: `drop` and `tryNow` may erase the entry later.
  auto& trial = _trials[record->key()];
  if (!trial) trial = std::make_shared<Trial>(Transfer::claimOf(*record));
  Transfer transfer(record, trial);
  _transfers << &transfer;
  record->status = DlStatus::downloading;
  record->error.clear();
  Telemetry::event(u"dl_start"_qs,
                   {{"kind", kindName(record->kind)}, {"resume", record->received > 0}});
  connect(&transfer, &Transfer::changed, this, &Downloads::commit);
  connect(&transfer, &Transfer::lineWanted, this, [this, record] { giveWay(record); });
  connect(&transfer, &Transfer::stalled, this, [this, record](const QString& reason) {
    emit recordingStalled(announcedTitle(record->title, record->askedBy), reason);
  });
  Preload::get().hold(&transfer);
  _sampling.every(500ms, [this] {
    std::ranges::for_each(_transfers, &Transfer::sample);
    emit tick();
  });

  // Whatever ends at once must not do so inside `pump`.
  const Pending<> turn;
  later([turn] { turn.resolve(); });
  co_await turn;
  const Millis began = Clock::steady();
  const auto [end, verdict, lockout] = co_await transfer.run();

  // Both pointers to the local `transfer` have to be withdrawn before the coroutine ends.
  _transfers.removeOne(&transfer);
  Preload::get().release(&transfer);
  if (_transfers.isEmpty()) _sampling.stop();
  if (!_items.contains(record)) {
    discardFile(*record);
  } else if (record->status == DlStatus::downloading) {
    // A record still `downloading` was not halted, so the outcome counts. `Gone` settles it,
    // anything else sends it back to the queue.
    if (verdict.why == StreamEnd::Gone)
      conclude(*record, end, Clock::steady() - began);
    else
      waitForTurn(record, end, verdict);
    if (!lockout.isEmpty()) record->error = lockout;
  }
  if (!record->isUnderWay()) _trials.erase(record->key());
  // Bytes may have come after `stopKeep` took its figure.
  if (record->status == DlStatus::done) record->total = record->received;
  // What had come was a clip that refuses.
  if (record->status == DlStatus::done && record->received == 0) failEmpty(record);
  commit();
}

/// A recording is asked only when a person has agreed to end it.
void Downloads::giveWay(const Record& record) {
  if (record->isRecording()) return void(stopKeep(record->key()));
  // The rest makes `isHeld` true, so `followLines` commits and `pump` puts the download back in
  // the queue, which frees the line.
  leaveAlone(Transfer::accountOf(*record), calm);
  followLines();
}

void Downloads::waitForTurn(const Record& record, const FetchEnd& end,
                            StreamJudge::Verdict verdict) {
  record->status = DlStatus::queued;
  record->error =
      (verdict.why == StreamEnd::Rival ? FetchEnd{FetchEnd::Taken} : end).textWhileWaiting();
  // A lasting refusal costs a turn, so `pump` prefers other records next time.
  if (const auto trial = _trials.find(record->key()); verdict.isLasting && trial != _trials.end())
    ++trial->second->lostTurns;
  leaveAlone(Transfer::accountOf(*record), verdict.rest);
}

void Downloads::leaveAlone(const LineAccount& account, Millis span) {
  // The `commit` at the end is what wakes the queue; without it nothing might call `pump` again.
  _rests[account].once(span, [this] { commit(); });
}

void Downloads::waitForRoom() {
  _roomWatch.every(1min, [this] {
    const auto disk = SystemInfo::diskSpace(downloadsFolder());
    // 1 GiB, or 1,073,741,824 bytes, has to be free. Where the disk can't be read, the wait ends
    // and a download finds out for itself.
    if (disk && disk->free < roomForOne) return;
    _roomWatch.stop();
    commit();
  });
}

/// Somebody asks for it.
void Downloads::tryNow(const Download& record) {
  // Clears what holds the record back, including its lost turns. The caller commits afterwards.
  _roomWatch.stop();
  _trials.erase(record.key());
  _rests.erase(Transfer::accountOf(record));
}

void Downloads::followLines() {
  for (const Record& record : std::as_const(_items)) {
    if (record->status != DlStatus::downloading || record->isRecording() || !isHeld(*record))
      continue;
    // One `commit` deals with the whole queue, and it may change the list under this loop, hence
    // the `break`.
    commit();
    break;
  }
  // Queued downloads get their chance once the lines have had time to settle. Further changes
  // don't extend the wait: at 0, 1 and 2 s they lead to one `commit` at 3 s.
  if (_calming.isActive() || std::ranges::none_of(_items, &Download::isUnderWay)) return;
  _calming.once(calm, [this] { commit(); });
}

void Downloads::conclude(Download& record, const FetchEnd& end, Millis took) {
  const QString kind = kindName(record.kind);
  const qint64 size = wholeMegabytes(record.received);
  if (end.kind == FetchEnd::Whole) {
    record.status = DlStatus::done;
    for (const auto& [key, other] : _trials) other->lostTurns = 0; // there is a line now
    Telemetry::event(u"dl_done"_qs, {{"kind", kind}, {"mb", size}, {"secs", took / 1s}});
    return;
  }
  record.status = DlStatus::failed;
  // Who has served something doesn't block downloads.
  const bool hasServed = std::ranges::any_of(_items, [&](const Record& other) {
    // The record itself counts too: a 403 after 5 MB of its own gives the bare "HTTP 403", while
    // one from an account that has served nothing gives the text of `end`.
    return other->received > 0 && !other->isRecording() &&
           Transfer::accountOf(*other) == Transfer::accountOf(record);
  });
  const bool isForbidden = end.kind == FetchEnd::Status && end.status == 403;
  record.error = isForbidden && hasServed ? u"HTTP 403"_qs : end.text();
  if (end.kind != FetchEnd::Truncated)
    Telemetry::event(u"dl_fail"_qs, {{"kind", kind}, {"http", end.status}, {"mb", size}});
  // The others would fail too, one after the other.
  if (end.kind == FetchEnd::DiskFull) waitForRoom();
  if (!record.isRecording()) return;
  record.isIncomplete = true;
  // Has to come before `stopKeep`, whose `halt` clears the error that is sent here.
  emit recordingStalled(announcedTitle(record.title, record.askedBy), record.error);
  if (record.received > 0) stopKeep(record.key());
}

void Downloads::discardFile(const Download& record) {
  // The path is copied, as the record may be gone when the worker gets to it.
  FileFetch::worker().post([path = record.filePath] { TitleFile::remove(path); });
}

bool Downloads::isDownloading() const {
  // Goes by transfers, not by status, so a paused download counts until its transfer has ended.
  return std::ranges::any_of(
      _transfers, [](const Transfer* transfer) { return !transfer->record()->isRecording(); });
}
