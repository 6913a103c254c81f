/*
 * Holds the focused channel and derives from its programmes what the panel can offer: start over,
 * a reminder, a backdrop. Changes of programmes, reminders and arrangements are all passed on as
 * one `changed` signal, on which the properties are read again.
 */
#include "live/preview/focused_channel.h"

#include "base/waiting.h"
#include "guide/reminders/program_reminders.h"
#include "live/preview/live_picture.h"
#include "store/store.h"

FocusedChannel::FocusedChannel(SectionGate& gate) {
  connect(&_programs, &ChannelPrograms::changed, this, &FocusedChannel::changed);
  // The backdrop follows the programmes and not set() itself, since only they tell what is
  // running.
  connect(&_programs, &ChannelPrograms::changed, this, &FocusedChannel::reportBackdrop);
  connect(&ProgramReminders::instance(), &ProgramReminders::changed, this,
          &FocusedChannel::changed);
  gate.follow(Store::get(), {&Store::arrangementsChanged}, [this] { emit changed(); });
}

void FocusedChannel::set(const std::optional<MediaItem>& channel) {
  _channel = channel;
  _programs.setChannelId(channel ? channel->id : QString());
  emit changed();
}

QString FocusedChannel::name() const {
  return _channel ? Store::get().arrangements().channelName(*_channel) : QString();
}

bool FocusedChannel::canStartOver() const {
  // Needs an archive and a running programme with a valid start, as the replay begins from there.
  return _channel && _channel->hasArchive && _programs.now() && _programs.now()->start.isValid();
}

bool FocusedChannel::canRemind() const {
  return _channel && _programs.next() && _programs.next()->start.isValid();
}

bool FocusedChannel::hasReminder() const {
  return canRemind() && hasProgramReminder(*_channel, *_programs.next());
}

void FocusedChannel::toggleReminder() {
  // The check also guards the two dereferences, for the channel and the next programme.
  if (canRemind()) detach(toggleProgramReminder(*_channel, *_programs.next()));
}

void FocusedChannel::startOver() {
  if (canStartOver()) emit replayRequested(*_channel, *_programs.now());
}

void FocusedChannel::reportBackdrop() {
  const auto& program = _programs.now();
  // Every failed condition reports noFilmOn, so that the picture of an earlier film doesn't stay.
  if (_channel && program && program->isNow() &&
      LivePicture::worthLooking(_channel->name, *program))
    emit filmOn(LivePicture::subjectFor(*_channel, *program));
  else
    emit noFilmOn();
}
