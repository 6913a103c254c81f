/*
 * Keeps the rows of the downloads view in step with the queue and passes the viewer's actions back
 * to it. A change in the queue, the audience or the remembered titles leads to refresh(), which
 * picks the records this viewer may see and builds the rows anew; a tick only redraws running
 * ones. Rows and queue are matched by key, since hidden records make their positions differ.
 * refresh(), measureDisk() and playIfAllowed() each draw a ticket with next() and give up after a
 * wait if a later call has drawn another.
 */
#include "downloads/views/download_list.h"

#include "base/worker.h"
#include "catalog/remembered.h"
#include "downloads/downloads.h"
#include "downloads/offline.h"
#include "media/episode_item.h"
#include "playback/open_player.h"
#include "profiles/age_gate.h"
#include "store/store.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"

namespace {

QString joined(QStringList parts) {
  // QString() equals any empty string, so a part without text goes along with its separator.
  parts.removeAll(QString());
  return parts.join(u" · ");
}

QString sizeLine(const Download& download) {
  if (download.total < 1) return fmtBytes(download.received);
  return u"%1 / %2 · %3%"_qs.arg(fmtBytes(download.received), fmtBytes(download.total),
                                 QString::number(qRound(download.progress() * 100)));
}

QString statusLine(const Download& download) {
  switch (download.status) {
  case DlStatus::queued: return joined({I18n::l("En file d'attente", "Queued"), download.error});
  case DlStatus::downloading:
    // An error takes the place of the figures here: the record is under way, but waits for
    // something.
    if (!download.error.isEmpty()) return download.error;
    return joined({sizeLine(download),
                   download.speed > 0 ? fmtBytes(qRound64(download.speed)) + u"/s"_qs : QString()});
  case DlStatus::paused: return joined({I18n::l("En pause", "Paused"), sizeLine(download)});
  case DlStatus::done:
    if (download.isIncomplete)
      return joined({I18n::l("Incomplet", "Incomplete"), fmtBytes(download.total)});
    if (download.total < 1) return I18n::l("Disponible hors-ligne", "Available offline");
    return joined({I18n::l("Hors-ligne", "Offline"), fmtBytes(download.total)});
  case DlStatus::failed: break;
  }
  return joined({I18n::l("Échec", "Failed"), download.error});
}

/// Of what no catalog knows (any more), a child sees what a child has asked for. A minor also sees
/// what was none for adults when it began.
bool isForViewer(const Download& download) {
  const bool isOwn = mayShareWith(download.askedBy);
  const bool isMinor = Store::get().parental().ageGroup() == AgeGroup::Minor;
  Remembered& remembered = Remembered::get();
  if (download.isRecording()) {
    // A recording of one's own is shown; another's is hidden from anybody but a minor. For a minor
    // the mark made at its start decides, and without a mark the channel must be Shown.
    if (isOwn || !isMinor) return isOwn;
    if (download.isForAdults) return !*download.isForAdults;
    const SourcedItem channel{download.streamItem(), download.sourceId};
    return remembered.standingOf(channel) == Standing::Shown;
  }
  const Standing standing = remembered.standingOf({download.wholeTitle(), download.sourceId});
  // isForAdults is optional: only a mark that is set and false counts as fit, a missing one
  // doesn't.
  const bool wasFit = isMinor && download.isForAdults == false;
  // Having asked for a title helps only while its standing is Unknown. Any other standing but
  // Shown hides it, even from whoever asked.
  return standing == Standing::Shown || (standing == Standing::Unknown && (isOwn || wasFit));
}

} // namespace

QString fmtBytes(qint64 bytes) {
  constexpr double kilo = 1024, mega = kilo * kilo, giga = mega * kilo;
  const auto count = double(bytes);
  // 2048 gives "2 K", to which "B" or the French "o" is added. Below a mega there are no decimals,
  // so 300 bytes read "0 K"; zero and less read "0 M".
  const QString number = count <= 0     ? u"0 M"_qs
                         : count < mega ? QString::number(count / kilo, 'f', 0) + u" K"_qs
                         : count < giga ? Format::decimal(count / mega) + u" M"_qs
                                        : Format::decimal(count / giga, 2) + u" G"_qs;
  return number + (I18n::isFrench() ? u'o' : u'B');
}

DownloadRow DownloadRow::of(const Download& download) {
  DownloadRow row{.key = download.key(),
                  .item = QVariant::fromValue(download.item()),
                  .recording = download.isRecording(),
                  .incomplete = download.isIncomplete,
                  .title = EpisodeItem::prettyTitle(download.title),
                  .line = statusLine(download),
                  .tone = u"waiting"_qs,
                  .progress = download.progress()};
  if (download.isUnderWay()) row.action = download.isRecording() ? "stop" : "pause";
  if (download.status == DlStatus::paused) row.action = "resume";
  if (download.status == DlStatus::done) row.tone = "done";
  if (download.status == DlStatus::failed) {
    row.tone = "failed";
    if (!download.isOver) row.action = "retry";
  }
  // With an error the row keeps the tone "waiting", though its status is downloading. A progress
  // of -1 stands for an unknown total.
  if (download.status == DlStatus::downloading && download.error.isEmpty()) {
    row.tone = "running";
    if (download.total < 1) row.progress = -1;
  }
  return row;
}

DownloadList::DownloadList(QObject* parent) : QObject(parent) {
  const auto refreshRows = [this] { detach(refresh()); };
  connect(&Downloads::get(), &Downloads::changed, this, refreshRows);
  connect(&Downloads::get(), &Downloads::tick, this, &DownloadList::refreshFigures);
  connect(&Store::get(), &Store::audienceChanged, this, refreshRows);
  connect(&Remembered::get(), &Remembered::changed, this, refreshRows);
}

void DownloadList::setShown(bool shown) {
  _shown = shown;
  // Called on hiding too: refresh() then stops at once, but its new ticket ends one that still
  // waits.
  detach(refresh());
}

QCoro::Task<> DownloadList::refresh() {
  const auto wanted = _refreshing.next(); // also ends one that waits with older records
  if (!_shown) co_return;
  // The results are dropped. This pass has the standing of each record asked for, so that
  // settled() has something to wait for and the pass below finds the answers. The items are
  // fetched again there, as the queue may have changed meanwhile.
  for (const Download* download : Downloads::get().items()) std::ignore = isForViewer(*download);
  co_await Remembered::get().settled();
  if (!wanted()) co_return;
  std::vector<DownloadRow> rows;
  for (const Download* download : Downloads::get().items())
    if (isForViewer(*download)) rows.push_back(DownloadRow::of(*download));
  _rows.show(std::move(rows));
  emit changed();
  detach(measureDisk());
}

void DownloadList::refreshFigures() {
  if (!_shown) return;
  for (const Download* download : Downloads::get().items())
    if (download->status == DlStatus::downloading)
      if (const int row = _rows.indexOf(download->key()); row >= 0)
        _rows.update(row, DownloadRow::of(*download));
}

QCoro::Task<> DownloadList::measureDisk() {
  const auto wanted = _measuring.next();
  const auto space = co_await inBackground([] { return SystemInfo::diskSpace(downloadsFolder()); });
  if (!wanted()) co_return;
  _space = space;
  emit changed();
}

void DownloadList::play(const QString& key) {
  if (const Download* download = Downloads::get().find(key)) detach(playIfAllowed(*download));
}

// Takes a copy of the record, because the queue may drop its own during the waits.
QCoro::Task<> DownloadList::playIfAllowed(Download download) {
  const auto wanted = _playing.next();
  if (!download.isRecording() && download.unlockedFor != Store::get().profiles().currentId()) {
    const MediaItem title = download.wholeTitle();
    const QString age = co_await AgeGate::certificationOf(title, download.certification);
    // The ticket is checked after each wait: if another title was chosen meanwhile, this one
    // neither asks for leave nor opens a player.
    if (!wanted() || !co_await AgeGate::allow(title, age, download.sourceId) || !wanted())
      co_return;
  }
  if (const auto request = offlineRequest(download.idToday(), download.sourceId))
    co_await openPlayer(*request);
}

void DownloadList::act(const QString& key) {
  Downloads& queue = Downloads::get();
  const Download* download = queue.find(key);
  if (!download) return;
  // The record's present state decides, not the action its row shows, which may be out of date.
  // Paused and failed ones both go to resume().
  if (!download->isUnderWay())
    queue.resume(key);
  else if (download->isRecording())
    queue.stopKeep(key);
  else
    queue.pause(key);
}

void DownloadList::remove(const QString& key) { Downloads::get().remove(key); }

void DownloadList::move(const QString& key, int rows) {
  const int from = _rows.indexOf(key);
  if (from < 0) return;
  // The queue may hold records that this viewer isn't shown.
  const QString target = _rows.at(std::clamp(from + rows, 0, _rows.count() - 1)).key;
  Downloads& queue = Downloads::get();
  const auto items = queue.items();
  queue.moveItem(int(items.indexOf(queue.find(key))), int(items.indexOf(queue.find(target))));
}

void DownloadList::clearFinished() {
  // Only records with a row are cleared; finished ones hidden from this viewer stay.
  Downloads::get().clearCompleted(
      [this](const Download& one) { return _rows.indexOf(one.key()) >= 0; });
}

bool DownloadList::hasFinished() const {
  // Relies on the tone that DownloadRow::of() sets, and so counts finished records only if they
  // are shown.
  return std::ranges::any_of(_rows.rows(), [](const auto& row) { return row.tone == u"done"; });
}

bool DownloadList::blockedByWifi() const { return Downloads::get().blockedByWifi(); }

QString DownloadList::spaceText() const {
  if (!_space) return {};
  return I18n::l("%1 libres · %2 au total", "%1 free · %2 total")
      .arg(Format::size(_space->free), Format::size(_space->total));
}

double DownloadList::spaceUsed() const {
  // Without a measurement, or with a total of 0, there is nothing to divide by and 0 is given. 25
  // free of 100 give 0.75.
  if (!_space || _space->total < 1) return 0;
  return std::clamp(1 - double(_space->free) / double(_space->total), 0.0, 1.0);
}

// The limit is 2 GiB, 2147483648 bytes; qint64 is needed because that doesn't fit a 32-bit int.
// Until the disk is measured, space doesn't count as low.
bool DownloadList::isSpaceLow() const { return _space && _space->free < (qint64(2) << 30); }
