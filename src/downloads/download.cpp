/*
 * Makes download records, stores them as JSON and works out the address to fetch. Addresses,
 * covers and stream items are kept with marks in place of the source's login; marksOf() supplies
 * what hides it on the way in and fills it on the way out. Ids are kept in a lasting form and
 * translated to today's when an item is needed. A record is made by of() or fromJson(), and both
 * pass the address through setAddress().
 */
#include "downloads/download.h"

#include "base/files.h"
#include "base/pattern.h"
#include "media/episode_item.h"
#include "store/credential_marks.h"
#include "ui/texts/i18n.h"

#include <QFileInfo>
#include <QStandardPaths>
#include <QUrl>

namespace {

// In the order of DlStatus: toJson() uses the status as index and fromJson() turns the index back,
// so a new status must have the same place in both.
const QStringList statusNames{"queued", "downloading", "paused", "done", "failed"};
// fromJson() refuses files whose names don't begin with this, so changing it would drop the
// records already stored.
constexpr QStringView filePrefix = u"tavlo_";

CredentialMarks marksOf(const QString& sourceId) {
  const SourceList& sources = Store::get().sources();
  const Source* source = sources.byId(sourceId);
  // If the source is no longer listed, the marks of all sources are used.
  return source ? CredentialMarks(*source) : CredentialMarks(sources.all());
}

// Removes everything but ASCII letters, digits and underscores, then cuts. The result can be
// empty, and different texts can become the same.
QString cleaned(const QString& text, int most) {
  static const Pattern unsafe(u"[^a-zA-Z0-9_]");
  return unsafe.replaced(text, u"").left(most);
}

// Builds a name from source, id and extension, such as tavlo_abc_42.mkv for source "abc" and id
// "42". If `isTaken` says yes, tavlo_abc_42_2.mkv is tried, then _3 and so on. The numbering also
// separates ids that became equal when cleaned or cut.
QString freePath(const Download& record, const QString& container,
                 const std::function<bool(const QString&)>& isTaken) {
  // A recording's name carries no source.
  const QString source = record.isRecording() ? QString() : cleaned(record.sourceId, 40);
  const QString stem = downloadsFolder() + u'/' + filePrefix.toString() +
                       (source.isEmpty() ? source : source + u'_') + cleaned(record.id, 100);
  QString extension = cleaned(container, 8);
  if (extension.isEmpty()) extension = u"mp4"_qs;
  QString path = stem + u'.' + extension;
  for (int number = 2; isTaken(path); ++number)
    path = stem + u'_' + QString::number(number) + u'.' + extension;
  return path;
}

} // namespace

QString downloadsFolder() {
  return Paths::isRedirected()
             ? Paths::data(u"downloads"_qs)
             : QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
}

// Relies on AgeGroup running from the youngest to the oldest: whoever watches now may see what was
// asked for by their own group or an older one.
bool mayShareWith(AgeGroup asker) { return asker >= Store::get().parental().ageGroup(); }

QString announcedTitle(const QString& title, AgeGroup askedBy) {
  return mayShareWith(askedBy) ? title : I18n::l("Un enregistrement", "A recording");
}

Download Download::of(const DownloadWish& wish,
                      const std::function<bool(const QString&)>& isTaken) {
  const CredentialMarks marks = marksOf(wish.sourceId);
  TitleIds& ids = Store::get().titleIds();
  // What is fetched may differ from the title shown; without a separate stream the item itself
  // serves.
  const MediaItem stream = ids.toKeep(wish.sourceId, wish.stream.value_or(wish.item));
  Download record{.id = ids.toKeep(wish.sourceId, wish.item).id,
                  .sourceId = wish.sourceId,
                  .title = wish.item.name,
                  .cover = marks.hide(wish.item.cover),
                  .kind = wish.item.kind,
                  .stream = marks.hideIn(stream.toStored()),
                  .certification = wish.certification,
                  .minutes = wish.minutes,
                  .askedBy = wish.askedBy};
  // Asked of the whole title, so an episode counts as unlocked when its series is. The profile is
  // noted with the record.
  if (Store::get().parental().isAgeUnlocked({record.wholeTitle(), record.sourceId}))
    record.unlockedFor = Store::get().profiles().currentId();
  // Needs the id and source set above, as the name is made from them.
  record.filePath = freePath(record, wish.item.ext, isTaken);
  record.setAddress(wish.url);
  return record;
}

Json Download::toJson() const {
  Json stored{{"id", id}};
  if (!sourceId.isEmpty()) stored["src"] = sourceId;
  stored["title"] = title;
  stored["cover"] = cover.isEmpty() ? Json() : Json(cover);
  stored["url"] = url;
  stored["filePath"] = filePath;
  stored["kind"] = kindName(kind);
  stored["received"] = received;
  stored["total"] = total;
  // A transfer under way is stored as queued, so it waits its turn after a restart.
  stored["status"] = statusNames[int(isUnderWay() ? DlStatus::queued : status)];
  // From here on, keys are written only when they say something; fromJson() gives the defaults for
  // those left out.
  if (stream.is_object()) stored["stream"] = stream;
  if (!certification.isEmpty()) stored["cert"] = certification;
  if (minutes > 0) stored["minutes"] = minutes;
  if (!unlockedFor.isEmpty()) stored["unlockedFor"] = unlockedFor;
  if (askedBy == AgeGroup::Child) stored["byChild"] = true;
  if (askedBy == AgeGroup::Minor) stored["byMinor"] = true;
  // Has three states: true, false and not known. Only the first two are written, so a missing key
  // reads as not known.
  if (isForAdults) stored["forAdults"] = *isForAdults;
  if (isIncomplete) stored["incomplete"] = true;
  return stored;
}

std::optional<Download> Download::fromJson(const Json& value) {
  const auto text = [&](const char* key, const QString& absent = {}) {
    return json::text(json::at(value, key), absent);
  };
  const auto bytes = [&](const char* key) {
    return json::integer(json::at(value, key)).value_or(0);
  };
  const Json& isForAdults = json::at(value, "forAdults");
  Download record{.id = text("id"),
                  .sourceId = text("src"),
                  .title = text("title", u"?"_qs),
                  .cover = text("cover"),
                  .filePath = text("filePath"),
                  .kind = kindFromName(text("kind")),
                  .received = bytes("received"),
                  .total = bytes("total"),
                  .status = DlStatus(std::max<qsizetype>(statusNames.indexOf(text("status")), 0)),
                  .stream = json::at(value, "stream"),
                  .certification = text("cert"),
                  .minutes = int(json::integer(json::at(value, "minutes")).value_or(0)),
                  .unlockedFor = text("unlockedFor"),
                  .askedBy = json::boolean(json::at(value, "byChild"))   ? AgeGroup::Child
                             : json::boolean(json::at(value, "byMinor")) ? AgeGroup::Minor
                                                                         : AgeGroup::Adult,
                  .isForAdults = isForAdults.is_boolean() ? std::optional(isForAdults.get<bool>())
                                                          : std::nullopt,
                  .isIncomplete = json::boolean(json::at(value, "incomplete"))};
  // The queue writes and deletes what the path names.
  if (record.id.isEmpty() || !QFileInfo(record.filePath).fileName().startsWith(filePrefix))
    return std::nullopt;
  if (record.isUnderWay()) record.status = DlStatus::queued;
  // A finished download counts as complete even if the stored byte counts differ.
  if (record.status == DlStatus::done) record.received = record.total;
  // Goes through the same rules as a new address, so a stored one that may no longer be kept is
  // cleared. It needs sourceId, which is set above.
  record.setAddress(text("url"));
  return record;
}

// A total below 1 means the size isn't known, and gives 0 unless the download is done. 50 of 200
// bytes give 0.25, and more received than announced stays at 1.
double Download::progress() const {
  if (status == DlStatus::done) return 1;
  return total < 1 ? 0 : std::clamp(double(received) / double(total), 0.0, 1.0);
}

// Gives the kept address with the login filled in, or an empty text if it can't be relied on;
// callers must expect that.
QString Download::address() const {
  const QString filled = marksOf(sourceId).fill(url);
  // A mark that is still there could not be filled, so the address would not work.
  if (filled.contains(u"{tavlo:")) return {};
  // A panel's address ends in the id of what it plays, which may be another title's by now.
  const QString keptId = stream.is_object() ? json::text(json::at(stream, "id")) : id;
  const QString today = streamItem().id;
  // Current if the id hasn't changed, or if the address already ends in the new one: "/4512.mkv"
  // gives "4512", which matches today's id "vod_4512" but not "vod_7001".
  const bool isCurrent =
      today == keptId || QUrl(filled).fileName().section(u'.', 0, 0) == today.section(u'_', -1);
  return isCurrent ? filled : QString();
}

void Download::setAddress(const QString& address) {
  const Source* source = Store::get().sources().byId(sourceId);
  // Without the source nothing says that its addresses expire, so they are taken to last.
  const bool lasts = !source || source->addressesLast();
  url = marksOf(sourceId).hide(address);
  // The address is dropped if it won't last or still shows a login after hiding; address() then
  // returns an empty text.
  if (!lasts || CredentialMarks::showsLogin(url)) url.clear();
}

MediaItem Download::item() const {
  return {.kind = kind,
          .id = idToday(),
          .name = title,
          .cover = cover.contains(u"{tavlo:") ? marksOf(sourceId).fill(cover) : cover};
}

// For an episode this is its series, for anything else the item itself.
MediaItem Download::wholeTitle() const {
  if (kind != MediaKind::series) return item();
  return EpisodeItem::seriesItem(item());
}

MediaItem Download::streamItem() const {
  if (!stream.is_object()) return item();
  // The marks are filled first, then the stored id is exchanged for the one the source uses today.
  return Store::get().titleIds().today(sourceId,
                                       MediaItem::fromStored(marksOf(sourceId).fillIn(stream)));
}
