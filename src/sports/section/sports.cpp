/*
 * Ties the user's key, the followed teams and the three tabs together. The settings are the source
 * of truth: followSettings compares them with the copies in `_key` and `_followed` and reloads
 * only what the difference touches. A key typed by the user is tested first and then merely
 * stored; the lists are loaded when the settings report the change.
 */
#include "sports/section/sports.h"

#include "sports/service/sports_tonight.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

namespace {

QCoro::Task<> askToChangeKey() {
  const QString key = SportsDb::key();
  // Only the first four characters of a longer key are shown, so "abcdefgh" reads "abcd…". A yes
  // empties the stored key, after which hasKey turns false.
  const Question question{.title = I18n::l("Clé TheSportsDB", "TheSportsDB key"),
                          .text = I18n::l("Clé actuelle : %1", "Current key: %1")
                                      .arg(key.size() > 4 ? key.left(4) + "…" : key),
                          .yes = I18n::l("Changer de clé", "Change key"),
                          .no = I18n::l("Fermer", "Close"),
                          .danger = true};
  if (co_await confirm(question)) Store::get().settings().set(setting::sportsDbKey, QString());
}

} // namespace

Sports::Sports(QObject* parent) : QObject(parent) {
  _gate.follow(Store::get(), {&Store::settingsChanged}, [this] { followSettings(); });
  // Chosen before followSettings runs, because that loads the fixtures only if their tab is the
  // current one.
  if (!SportsDb::key().isEmpty() && !SportsTonight::followed().isEmpty()) _tab = ForMe;
  followSettings();
}

void Sports::followSettings() {
  // Both comparisons must come before the copies are overwritten. On the first call `_key` is
  // still empty, so a stored key counts as new and starts the first load.
  const bool isNewKey = _key != SportsDb::key();
  const bool areNewTeams = _followed != SportsTonight::followed();
  _key = SportsDb::key();
  _followed = SportsTonight::followed();
  _browser.nameSports();
  _teams.showFollowed();
  if (isNewKey && hasKey()) _browser.reload();
  if (isNewKey || areNewTeams) {
    _forMe.clear();
    if (_tab == ForMe) loadForMe();
  }
  emit changed();
}

void Sports::setTab(Tab tab) {
  _tab = tab;
  if (tab == ForMe) loadForMe();
  emit changed();
}

void Sports::loadForMe() {
  if (hasKey()) detach(_forMe.load(SportsTonight::fixtures(), EventRow::of));
}

void Sports::refreshOnNewDay() {
  const QDate today = Clock::now().date();
  // The date is noted even if nothing is loaded. Loaded on the 14th and shown on the 15th, the
  // section reloads once; a second call on the 15th does nothing.
  if (std::exchange(_loadedOn, today) == today || !hasKey()) return;
  _browser.reload();
  if (_tab == ForMe) loadForMe();
}

void Sports::activate(const QString& key) {
  // One test at a time: a key sent while another is being tested is ignored.
  if (!_testsKey && !key.trimmed().isEmpty()) detach(tryKey(key.trimmed()));
}

void Sports::showKey() { detach(askToChangeKey()); }

QCoro::Task<> Sports::tryKey(QString key) {
  const auto alive = _life.now();
  _testsKey = true;
  _keyFailed = false;
  emit changed();
  const bool works = co_await SportsDb::testKey(key);
  if (!alive()) co_return;
  // The flags are settled before the key is stored, since storing it can lead to followSettings,
  // which emits `changed` too.
  _testsKey = false;
  _keyFailed = !works;
  if (works) Store::get().settings().set(setting::sportsDbKey, key);
  emit changed();
}
