/*
 * Shows the watch history as one row, and resumes, forgets or clears what is in it. A change in
 * the store or in Remembered starts a new read(), which passes the entries through Remembered
 * before they reach the row. Actions name an entry by its place in that row.
 */
#include "library/history/viewing_history.h"

#include "cards/continue_entry.h"
#include "catalog/remembered.h"
#include "resume/resume.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/menu.h"
#include "ui/texts/i18n.h"

// Nothing is touched unless the question is answered with yes.
QCoro::Task<> askToClearHistory() {
  if (!co_await confirm(
          {.title = I18n::l("Effacer l'historique ?", "Clear the history?"),
           .text = I18n::l(
               "Tout ce que ce profil a regardé sur cette source sera oublié : reprises, épisodes "
               "et films vus, chaînes récentes et statistiques.",
               "All that this profile watched on this source will be forgotten: resume points, "
               "watched marks, recent channels and statistics."),
           .yes = I18n::l("Effacer", "Clear"),
           .danger = true}))
    co_return;
  Store::get().history().clear();
  showToast(I18n::l("Historique effacé.", "History cleared."));
}

ViewingHistory::ViewingHistory(QObject* parent) : QObject(parent) {
  _gate.follow(Store::get(), {&Store::historyChanged, &Store::audienceChanged},
               [this] { detach(read()); });
  _gate.follow(Remembered::get(), {&Remembered::changed}, [this] { detach(read()); });
  detach(read());
}

QCoro::Task<> ViewingHistory::read() {
  // Starting a new turn outdates the reads still waiting, so a slow older answer can't replace a
  // newer one.
  const auto wanted = _reading.next();
  const auto entries = co_await Remembered::get().judged(Store::get().history().entries());
  if (wanted()) _row.show(entries);
}

void ViewingHistory::resume(int row) {
  WatchEntry entry = _row.entries().at(row);
  // Changes the copy only; the stored position stays as it was.
  if (entry.isFinished()) entry.positionSeconds = 0;
  detach(resumeEntry(entry));
}

void ViewingHistory::showMenu(int row) {
  // Copied out at once: the row may be refilled while the menu is open, and the number could then
  // mean another entry.
  const WatchEntry entry = _row.entries().at(row);
  detach(openMenu(
      Menu{.title = titleText(entry),
           .rows = {{{.icon = "info", .text = I18n::l("Voir la fiche", "View details")},
                     [entry] { return openEntry(entry); }},
                    {{.icon = "close",
                      .text = I18n::l("Retirer de l’historique", "Remove from the history"),
                      .danger = true},
                     [entry] {
                       Store::get().diary().forget(entry);
                       // Id, kind and source together name the entry, as one id may occur in
                       // several sources.
                       Store::get().history().remove(entry.id, entry.kind, entry.sourceId);
                     }}}}));
}
