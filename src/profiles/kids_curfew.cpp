#include "profiles/kids_curfew.h"

#include "store/store.h"
#include "ui/texts/i18n.h"

KidsCurfewGate::KidsCurfewGate() {
  connect(&Store::get(), &Store::changed, this, &KidsCurfewGate::followProfile);
  followProfile();
}

bool KidsCurfewGate::isBlocked() {
  return Store::get().screenTime().block() != ScreenTime::Block::None;
}

void KidsCurfewGate::followProfile() {
  _wasBlocked = isBlocked();
  const ProfileList& profiles = Store::get().profiles();
  const QString childId = profiles.currentIsKids() ? profiles.currentId() : QString();
  if (std::exchange(_childId, childId) == childId) return;
  if (childId.isEmpty())
    _minute.stop();
  else
    _minute.every(1min, [this] { tick(); });
}

void KidsCurfewGate::tick() {
  // A minute in front of the closed gate is no screen time.
  if (!_wasBlocked) Store::get().screenTime().recordMinute();
  if (_wasBlocked || isBlocked()) Store::get().notifyListeners();
}

Curfew::Curfew() {
  connect(&Store::get(), &Store::changed, this, &Curfew::refresh);
  refresh();
}

void Curfew::switchProfile() { Store::get().profiles().resetSelection(); }

void Curfew::refresh() {
  const ScreenTime& time = Store::get().screenTime();
  switch (time.block()) {
  case ScreenTime::Block::None: return; // the page is leaving, and keeps its words meanwhile
  case ScreenTime::Block::Curfew:
    _icon = "bedtime";
    _title = I18n::l("C'est l'heure de dormir", "Time for bed");
    _text = I18n::l("La télé se repose de %1 h à 6 h. À demain !",
                    "The TV rests from %1:00 until 6:00. See you tomorrow!")
                .arg(time.curfewHour());
    break;
  case ScreenTime::Block::Episodes:
    _icon = "movie";
    _title = I18n::l("C'est tout pour aujourd'hui", "That's all for today");
    _text = I18n::l("Tu as regardé tes %1 épisodes. À demain !",
                    "You have watched your %1 episodes. See you tomorrow!")
                .arg(time.episodeLimit());
    break;
  case ScreenTime::Block::Minutes:
    _icon = "timer";
    _title = I18n::l("C'est tout pour aujourd'hui", "That's all for today");
    _text = I18n::l("Tes %1 minutes d'écran sont écoulées. À demain !",
                    "Your %1 minutes of screen time are over. See you tomorrow!")
                .arg(time.dailyLimit());
  }
  emit changed();
}
