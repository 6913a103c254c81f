/*
 * Keeps a diary of what a profile watched, one stored record for each month, with lines filed by
 * device and login. Every change reads whole months, edits their entries and writes them back;
 * since write() replaces a month, it must be given all of that month's entries. entries() joins
 * the months with what the watch histories still know and sorts newest first. A forgotten line
 * stays stored with a mark in place of its seconds and is left out only when the diary is shown.
 */
#include "store/personal/diary.h"

#include "media/episode_item.h"
#include "media/episode_number.h"
#include "media/quality.h"
#include "store/device_identity.h"
#include "store/personal/keys.h"
#include "store/personal/personal_shelf.h"
#include "store/storage/stored_json.h"

#include <QCryptographicHash>

namespace {

constexpr qint64 forgotten = -1; // in place of the seconds; other devices must hear of it, too

QString monthOf(QDate day) { return day.toString(u"yyyy-MM"); }

/// Not the device's id, which is nobody's business.
QString nameOfDevice(Preferences& prefs) {
  const QByteArray id = DeviceIdentity::load(prefs).id.toUtf8();
  // Eight hex digits of the hash tell devices apart and stay the same as long as the id does.
  return QCryptographicHash::hash(id, QCryptographicHash::Sha256).toHex().first(8);
}

QString episodeOf(const WatchEntry& watched) {
  if (watched.kind != MediaKind::series) return {};
  const auto number = EpisodeNumber::in(watched.title);
  // A title without an episode number falls back to the id, so that two such episodes don't share
  // a line.
  return number ? number->label() : watched.id;
}

DiaryEntry lineFor(const WatchEntry& watched) {
  return {.kind = watched.kind,
          .title = Diary::titleOf(watched),
          .episode = episodeOf(watched),
          .day = QDateTime::fromMSecsSinceEpoch(watched.updatedAt).date(),
          .time = watched.updatedAt};
}

void markForgotten(DiaryEntry& entry) {
  // Times are stored in whole seconds, so a smaller step could vanish.
  entry.time += 1000;
  entry.seconds = forgotten;
  entry.isFinished = false;
}

/// To the line of that title and day, if there is one.
void add(QList<DiaryEntry>& entries, const DiaryEntry& more) {
  auto line = std::ranges::find_if(entries, std::bind_front(&DiaryEntry::isSameLine, more));
  if (line == entries.end()) {
    entries << more;
    return;
  }
  line->time = std::max(line->time, more.time);
  // A forgotten line holds -1 and has to count from 0: with 300 more seconds it becomes 300, not
  // 299, and is shown again.
  line->seconds = std::max<qint64>(line->seconds, 0) + more.seconds;
  line->isFinished |= more.isFinished;
}

/// What the histories told at first stands there twice if two versions of the program wrote it.
void dropRepeated(QList<DiaryEntry>& entries) {
  QSet<QString> told;
  entries.removeIf([&](const DiaryEntry& entry) {
    // Only lines without a device name, as ofHistories() makes them, begin with a space. What a
    // device noted itself is never dropped.
    if (!entry.origin.startsWith(u' ')) return false;
    const qsizetype before = told.size();
    told << QString::number(entry.time) + entry.title + u' ' + entry.episode;
    // The set didn't grow, so the same time, title and episode came before; the first one stays.
    return told.size() == before;
  });
}

// Puts an empty object in place of a missing or unfit member. The reference leads into the parent.
Json& objectIn(Json& parent, const QString& name) {
  Json& member = parent[name.toStdString()];
  if (!member.is_object()) member = Json::object();
  return member;
}

// A month is stored as {origin: {"series|Dark": {"27 S1E3": [time, seconds, 1 if finished]}}}.

void put(Json& month, const DiaryEntry& entry) {
  Json& title = objectIn(objectIn(month, entry.origin), itemKey(entry.kind, entry.title));
  Json line = Json::array({entry.time / 1000, entry.seconds});
  if (entry.isFinished) line.push_back(1);
  const QString name = QString::number(entry.day.day()) + u' ' + entry.episode;
  // For a film the episode is empty, and trimming turns "27 " into "27".
  title[name.trimmed().toStdString()] = std::move(line);
}

// Reverses put(): "2024-05", "series|Dark", "27 S1E3" and [1716800000, 1500, 1] give 27 May 2024,
// 1500 seconds, finished. Only the first bar and the first space divide, so a title may hold
// further bars.
DiaryEntry entryFrom(const QString& month, const std::string& title, const std::string& name,
                     const Json& line) {
  const QString key = QString::fromStdString(title);
  const QString place = QString::fromStdString(name);
  const auto number = [&](size_t at) {
    // A missing or unfit number reads as 0, so a line of two numbers is one that wasn't finished.
    return at < json::array(line).size() ? Stored::whole(line[at]).value_or(0) : 0;
  };
  const QDate first = QDate::fromString(month + "-01", Qt::ISODate);
  return {.kind = kindFromName(key.section(u'|', 0, 0)),
          .title = key.section(u'|', 1),
          .episode = place.section(u' ', 1),
          .day = first.addDays(place.section(u' ', 0, 0).toInt() - 1),
          .time = number(0) * 1000,
          .seconds = number(1),
          .isFinished = number(2) == 1};
}

} // namespace

QString Diary::titleOf(const WatchEntry& watched) {
  if (watched.kind == MediaKind::series)
    return Quality::displayTitle(EpisodeItem::seriesName(watched.title), {}, true);
  const QString title = Quality::displayTitle(watched.title);
  const QString year = Quality::markedYear(watched.title);
  // The year keeps films of the same name apart, as the diary knows them by title only.
  return year.isEmpty() ? title : u"%1 (%2)"_qs.arg(title, year);
}

QStringList Diary::monthsIn(const QStringList& keys, const QString& profileId) {
  const qsizetype start = Keys::beginningOf(Keys::diary).size();
  QStringList months;
  // Cuts the seven characters of "yyyy-MM" out and builds the whole key again from them. Only this
  // profile's keys come out equal.
  for (const QString& key : keys)
    if (const QString month = key.mid(start, 7); key == Keys::of(Keys::diary, month, profileId))
      months << month;
  return months;
}

QList<DiaryEntry> Diary::entries() const {
  Entries all;
  for (const QString& month : months()) all += read(month);
  dropRepeated(all);
  // A device whose version keeps no diary may still add to the history.
  Entries remembered = ofHistories();
  // Drops what the diary has already, by the same second or by the same title on the same day.
  // Forgotten lines must still be among the diary's here, or the history would bring their titles
  // back.
  remembered.removeIf([&](const DiaryEntry& entry) {
    return std::ranges::any_of(std::as_const(all), [&](const DiaryEntry& line) {
      return line.time / 1000 == entry.time / 1000 ||
             (line.day == entry.day && line.title == entry.title && line.episode == entry.episode &&
              line.kind == entry.kind);
    });
  });
  all += remembered;
  // Only now may the forgotten lines go, after they have held back their counterparts from the
  // histories.
  all.removeIf([](const DiaryEntry& entry) { return entry.seconds == forgotten; });
  std::ranges::stable_sort(all, std::greater(), &DiaryEntry::time);
  return all;
}

void Diary::note(const WatchEntry& watched, qint64 seconds, bool isFinished) {
  DiaryEntry now = lineFor(watched);
  const Source* source = _household.sources.byId(watched.sourceId);
  const QString loginTag = source ? Tomb::loginTagOf(*source) : QString();
  now.origin = nameOfDevice(_household.prefs) + u' ' + loginTag;
  // The last to watch wins, also over a device whose clock is ahead.
  const qint64 clearedAt = _household.tombstones.deletedAt(Tomb::diary(loginTag, profileId()));
  // A whole second later, since anything less could be lost when the time is stored.
  now.time = std::max(now.time, clearedAt + 1000);
  now.seconds = seconds;
  now.isFinished = isFinished;
  // A profile without a diary begins with all that the histories tell, in whichever months that
  // lies. After that only the month of this day is read and rewritten.
  Entries entries = months().isEmpty() ? ofHistories() : read(monthOf(now.day));
  add(entries, now);
  write(entries);
}

void Diary::forget(const WatchEntry& watched, QDate since) {
  const DiaryEntry meant = lineFor(watched);
  for (const QString& month : months()) {
    Entries entries = read(month);
    for (DiaryEntry& entry : entries)
      if (entry.kind == meant.kind && entry.title == meant.title &&
          entry.episode == meant.episode && (since.isNull() || entry.day >= since))
        markForgotten(entry);
    write(entries);
  }
}

void Diary::clear(const Source& source, const QList<WatchEntry>& watched) {
  const QStringList loginTags = Tomb::loginTagsOf(source, _household.sources.all());
  QSet<QString> titles;
  for (const WatchEntry& entry : watched) titles << itemKey(entry.kind, titleOf(entry));
  qint64 latest = 0;
  for (const QString& month : months()) {
    Entries entries = read(month);
    // Lines of the source's own logins go altogether, and the newest time among them is remembered
    // over all months for the tombstones.
    entries.removeIf([&](const DiaryEntry& entry) {
      const bool isMeant = loginTags.contains(loginTagIn(entry.origin));
      if (isMeant) latest = std::max(latest, entry.time);
      return isMeant;
    });
    // Of the lines that are left, those filed under the source's other tag are only marked, and
    // only for the given titles.
    for (DiaryEntry& entry : entries)
      if (loginTagIn(entry.origin) == Tomb::tagOf(source) &&
          titles.contains(itemKey(entry.kind, entry.title)))
        markForgotten(entry);
    // write() touches no month without entries, so one that has become empty would otherwise keep
    // its old lines.
    _household.prefs.remove(Keys::of(Keys::diary, month, profileId()));
    write(entries);
  }
  // Buried after all months are read, as the latest time is known only then. note() asks for the
  // same tombstone to date its next line after it.
  for (const QString& tag : loginTags)
    _household.tombstones.bury(Tomb::diary(tag, profileId()), latest);
}

QStringList Diary::months() const {
  return monthsIn(_household.prefs.keys(Keys::beginningOf(Keys::diary)), profileId());
}

QList<DiaryEntry> Diary::read(const QString& month) const {
  const Json stored = _household.prefs.json(Keys::of(Keys::diary, month, profileId()));
  Entries entries;
  for (const auto& [origin, titles] : json::object(stored).items())
    for (const auto& [title, lines] : json::object(titles).items())
      for (const auto& [name, line] : json::object(lines).items()) {
        DiaryEntry entry = entryFrom(month, title, name, line);
        entry.origin = QString::fromStdString(origin);
        // A day outside the month, such as "45" in May, becomes 14 June. Let through, it would
        // make write() replace June with this one entry.
        if (monthOf(entry.day) == month) entries << entry;
      }
  return entries;
}

/// All devices fill the diary with the same lines, since they share the history.
QList<DiaryEntry> Diary::ofHistories() const {
  Entries entries;
  for (const Source& source : _household.sources.all())
    for (const WatchEntry& watched :
         PersonalShelf(_household.prefs, source, profileId()).history()) {
      DiaryEntry line = lineFor(watched);
      // The part before the space, where note() puts the device's name, stays empty;
      // dropRepeated() knows these lines by that.
      line.origin = u' ' + Tomb::loginTagOf(source);
      // A history holds no time spent, so the position reached stands in for it.
      line.seconds = watched.positionSeconds;
      line.isFinished = watched.isFinished();
      add(entries, line); // versions of one film may have been watched on one day
    }
  return entries;
}

/// The whole of each month that any of them lies in.
void Diary::write(const Entries& entries) {
  QMap<QString, Json> months;
  // Sorts the entries into their months first, so that each month is stored once and complete.
  // Months that no entry lies in are left alone.
  for (const DiaryEntry& entry : entries) put(months[monthOf(entry.day)], entry);
  for (const auto& [month, stored] : months.asKeyValueRange())
    _household.prefs.setJson(Keys::of(Keys::diary, month, profileId()), stored);
}
