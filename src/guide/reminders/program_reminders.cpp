/*
 * Keeps the household's reminders in the preferences and a system notice in step with each. Every
 * change goes through `save`, which writes the whole list and emits `changed`. The list holds
 * channels in the form that `toKeep` gives, while callers speak of today's channels: `add`
 * converts on the way in, and `remove`, `has` and `due` convert through `ofToday` before they
 * compare or answer. Notices are numbered from the kept form, so the number for cancelling must
 * come from there too.
 */
#include "guide/reminders/program_reminders.h"

#include "catalog/catalog.h"
#include "notices/notices.h"
#include "store/personal/keys.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

#include <zlib.h>

namespace {

// A reminder for 20:00 is due from 19:59 on, and over at 20:15 sharp.
constexpr int dueSecondsBefore = 60;
constexpr int dueSecondsAfter = 900;

bool isOver(const ProgramReminder& reminder, const QDateTime& now) {
  return now >= reminder.start.addSecs(dueSecondsAfter);
}

// Needed wherever a kept reminder meets an id from outside, since the source may know the channel
// by another id today than when it was stored.
ProgramReminder ofToday(ProgramReminder reminder) {
  reminder.ch = Store::get().titleIds().today(reminder.src, reminder.ch);
  return reminder;
}

// The check runs when the notice asks for it, not now, so it sees the viewer and the channel of
// that moment.
QCoro::Task<bool> scheduleNotice(const ProgramReminder& reminder) {
  return Notices::get().scheduleProgramReminder(
      reminder.title, reminder.ch.name, reminder.start, reminder.notificationId(),
      [reminder] { return mayBeOffered(ofToday(reminder)); });
}

} // namespace

// Screen time counts for everybody, so it comes first. An unrestricted viewer then passes without
// any request. For a restricted one every doubt means no: an unknown source, a title that isn't
// allowed, or a lookup that fails or takes more than 15 s, which counts as an empty list.
QCoro::Task<bool> mayBeOffered(ProgramReminder reminder) {
  Store& store = Store::get();
  const Audience viewer = Audience::current();
  if (store.screenTime().block() != ScreenTime::Block::None) co_return false;
  if (!viewer.isRestricted()) co_return true;
  const Source* source = store.sources().byId(reminder.src);
  if (!source || !viewer.allows(reminder.title)) co_return false;
  const auto channels = co_await within(15s, Catalog(*source).keptChannels(viewer, {reminder.ch}));
  co_return !channels.valueOr({}).isEmpty();
}

QString ProgramReminder::idFor(const QString& src, const QString& channelId,
                               const QDateTime& start) {
  return src + u'|' + channelId + u'|' + QString::number(start.toSecsSinceEpoch() / 60);
}

int ProgramReminder::notificationId() const {
  const QByteArray bytes = id().toUtf8();
  // CRC-32 depends on nothing but the bytes, whereas Qt's own hash is seeded anew in each process;
  // scheduling and cancelling must arrive at the same number. The mask clears the top bit, so the
  // value fits a positive int. Two different ids can still share a number.
  const auto hash = crc32(0, reinterpret_cast<const Bytef*>(bytes.data()), uInt(bytes.size()));
  return int((hash & 0x7FFF'FFFF) % 1'000'000) + 10'000;
}

Json ProgramReminder::toJson() const {
  return {
      {"src", src}, {"ch", ch.toStored()}, {"title", title}, {"start", start.toMSecsSinceEpoch()}};
}

// Only a channel object and a valid whole-number start are required. An entry without them is
// passed over by `load`, and the others are still read.
std::optional<ProgramReminder> ProgramReminder::fromJson(const Json& value) {
  const Json& channel = json::at(value, "ch");
  const Json& start = json::at(value, "start");
  if (!channel.is_object() || !start.is_number_integer()) return std::nullopt;
  const ProgramReminder reminder{.src = json::text(json::at(value, "src")),
                                 .ch = MediaItem::fromStored(channel),
                                 .title = json::text(json::at(value, "title")),
                                 .start = QDateTime::fromMSecsSinceEpoch(start.get<qint64>())};
  return reminder.start.isValid() ? std::optional(reminder) : std::nullopt;
}

ProgramReminders& ProgramReminders::instance() {
  // Never destroyed, so the order in which statics end at exit doesn't matter.
  static auto& reminders = *new ProgramReminders(Store::get().preferences());
  return reminders;
}

ProgramReminders::ProgramReminders(Preferences& preferences) : _preferences(preferences) {
  connect(&Store::get(), &Store::dataReplaced, this, [this] {
    load();
    emit changed();
  });
  load();
}

void ProgramReminders::load() {
  // The notices of the old list go first, while their numbers can still be worked out from it. At
  // the first load the list is empty, and nothing is cancelled.
  for (const ProgramReminder& reminder : std::exchange(_reminders, {}))
    Notices::get().cancelReminder(reminder.notificationId());
  const Json stored = _preferences.json(Keys::reminders());
  for (const Json& entry : json::array(stored))
    if (const auto reminder = ProgramReminder::fromJson(entry)) _reminders << *reminder;
  const QDateTime now = Clock::now();
  if (_reminders.removeIf([&](const auto& reminder) { return isOver(reminder, now); }) > 0) save();
  // The notices of an earlier run have ended with it.
  for (const ProgramReminder& reminder : std::as_const(_reminders))
    if (now.secsTo(reminder.start) > dueSecondsBefore) detach(scheduleNotice(reminder));
}

QCoro::Task<bool> ProgramReminders::add(ProgramReminder reminder) {
  // Must come before the id is taken: the list holds kept channels, and only ids of the same form
  // can match. A second reminder for the same minute then replaces the first.
  reminder.ch = Store::get().titleIds().toKeep(reminder.src, reminder.ch);
  _reminders.removeIf([id = reminder.id()](const auto& other) { return other.id() == id; });
  _reminders << reminder;
  // `due` keeps this order, so its first entry is the earliest.
  std::ranges::stable_sort(_reminders, {}, &ProgramReminder::start);
  save();
  // The reminder is already stored and announced here. An answer of false only means that no
  // system notice will come; the reminder stays.
  co_return co_await scheduleNotice(reminder);
}

void ProgramReminders::remove(const QString& id) {
  const auto isMeant = [&](const auto& reminder) { return ofToday(reminder).id() == id; };
  const auto found = std::ranges::find_if(_reminders, isMeant);
  if (found == _reminders.end()) return;
  // Read before the removal, which leaves `found` invalid, and from the kept reminder, since the
  // notice was scheduled under that number. `id` names today's channel and could give another.
  const int notification = found->notificationId();
  _reminders.removeIf(isMeant);
  save();
  Notices::get().cancelReminder(notification);
}

bool ProgramReminders::has(const QString& src, const QString& channelId,
                           const QDateTime& start) const {
  return start.isValid() && std::ranges::any_of(_reminders, [&](const ProgramReminder& reminder) {
           return ofToday(reminder).id() == ProgramReminder::idFor(src, channelId, start);
         });
}

QList<ProgramReminder> ProgramReminders::due(const QDateTime& now) const {
  QList<ProgramReminder> due = _reminders;
  due.removeIf([&](const ProgramReminder& reminder) {
    return now < reminder.start.addSecs(-dueSecondsBefore) || isOver(reminder, now);
  });
  // Last, so that only the reminders that are due get translated.
  std::ranges::transform(due, due.begin(), ofToday);
  return due;
}

void ProgramReminders::save() {
  Json list = Json::array();
  for (const ProgramReminder& reminder : std::as_const(_reminders))
    list.push_back(reminder.toJson());
  _preferences.setJsonOrRemove(Keys::reminders(), list);
  emit changed();
}

bool hasProgramReminder(const MediaItem& channel, const EpgProgram& program) {
  const QString& sourceId = Store::get().sources().currentId();
  return !sourceId.isEmpty() &&
         ProgramReminders::instance().has(sourceId, channel.id, program.start);
}

QCoro::Task<> toggleProgramReminder(MediaItem channel, EpgProgram program) {
  const Source* source = Store::get().sources().current();
  if (!source || !program.start.isValid()) co_return;
  // The cover's address can hold the source's login, and the reminder is about to be stored. The
  // marks stand in for it until the cover is needed again.
  channel.cover = CredentialMarks(*source).hide(channel.cover);
  const ProgramReminder reminder{source->id, channel, program.title, program.start};

  // Both branches work with today's channel id, which `remove` expects and `add` converts. The
  // answer of `add` merely chooses the toast, since the reminder is set either way.
  if (hasProgramReminder(channel, program)) {
    ProgramReminders::instance().remove(reminder.id());
    showToast(I18n::l("Rappel retiré.", "Reminder removed."));
  } else if (co_await ProgramReminders::instance().add(reminder)) {
    showToast(I18n::l(
        "Rappel programmé 🔔 : notification 10 min avant, puis Tavlo te propose la chaîne au début.",
        "Reminder set 🔔: a notification 10 min before, then Tavlo offers the channel when it starts."));
  } else {
    showToast(
        I18n::l("Rappel programmé 🔔 : si Tavlo est ouvert, il te propose la chaîne au début.",
                "Reminder set 🔔: if Tavlo is open, it offers the channel when it starts."));
  }
}
