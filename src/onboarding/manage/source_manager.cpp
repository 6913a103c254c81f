/*
 * Keeps the rows of the sources list in step with the store and the language, and carries out what
 * the user picks for a row. Each action looks the source up by id and does nothing when the id is
 * unknown. Diagnosis, import and removal go on as detached coroutines that own copies of their
 * sources. The first two check after their waits that this object still exists before they show a
 * result. Diagnosis and showHealth() end on the same report page, with different parameters.
 */
#include "onboarding/manage/source_manager.h"

#include "account/user_account.h"
#include "catalog/source_doctor.h"
#include "curation/carry_over.h"
#include "onboarding/manage/source_words.h"
#include "sources/human_error.h"
#include "sources/source_health.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

namespace {

SourceList& sources() { return Store::get().sources(); }

QString labelOf(const Source& source) { return sources().labelOf(source); }

// Takes the source by value because the question may stay open for long, and a pointer into the
// store's list could be stale by the time of the answer. Nothing of SourceManager is used here, so
// no check of its life is needed.
QCoro::Task<> askAndRemove(Source source) {
  Question question{.title = I18n::l("Supprimer la source", "Remove source"),
                    .text = I18n::l("Supprimer « %1 » ? Ses favoris et historique seront oubliés.",
                                    "Remove \"%1\"? Its favorites and history will be forgotten.")
                                .arg(labelOf(source)),
                    .yes = I18n::l("Supprimer", "Remove"),
                    .danger = true};
  if (UserAccount::get().isSignedIn())
    question.text += u' ' + I18n::l("Elle disparaîtra aussi de tes autres appareils.",
                                    "It will also disappear from your other devices.");
  if (co_await confirm(question)) sources().remove(source.id);
}

// The order of the cases matters. An incomplete target list is reported before the case of no
// match, so that 0 of 40 found too early asks for another try instead of claiming that no title
// exists.
QString importOutcome(const Result<CarriedOver>& carried, const Source& source,
                      const Source& target) {
  if (!carried) return humanError(carried.failure());
  if (carried->total == 0)
    return I18n::l("Rien à importer depuis « %1 ».", "Nothing to import from \"%1\".")
        .arg(labelOf(source));
  // Titles the target already had count as found: 25 matched and 5 present out of 40 read as 30 /
  // 40.
  const int found = carried->matched + carried->present;
  if (found < carried->total && carried->isEarly)
    return I18n::l("%1 / %2 titres retrouvés : la liste de « %3 » n'est pas encore complète. "
                   "Réessaie plus tard.",
                   "%1 / %2 titles matched: the list of “%3” isn't complete yet. Try again later.")
        .arg(QString::number(found), QString::number(carried->total), labelOf(target));
  // Numbers are turned into strings for the arg() call that fills all places in one pass; chained
  // calls would also replace a "%2" that happens to stand in a source's name.
  if (found == 0)
    return I18n::l("Aucun titre de « %1 » n'existe dans « %2 ».",
                   "No title of “%1” exists in “%2”.")
        .arg(labelOf(source), labelOf(target));
  return I18n::l("%1 / %2 titres retrouvés dans « %3 » ✓", "%1 / %2 titles matched in \"%3\" ✓")
      .arg(QString::number(found), QString::number(carried->total), labelOf(target));
}

} // namespace

SourceManager::SourceManager(QObject* parent) : QObject(parent) {
  connect(&Store::get(), &Store::changed, this, &SourceManager::refresh);
  // The rows hold translated words, so a change of language has to build them again.
  connect(&I18n::get(), &I18n::changed, this, &SourceManager::refresh);
  refresh();
}

void SourceManager::refresh() {
  std::vector<SourceRow> rows;
  for (const Source& source : sources().all()) {
    // An import goes into the current source, so each row but the current one offers it.
    const bool isCurrent = source.id == sources().currentId();
    rows.push_back(
        {source.id, labelOf(source), SourceWords::kind(source.type), isCurrent, !isCurrent});
  }
  _rows.show(std::move(rows));
}

void SourceManager::select(const QString& sourceId) { sources().select(sourceId); }

void SourceManager::showHealth(const QString& sourceId) {
  const Source* source = sources().byId(sourceId);
  if (!source) return;
  const QString title = I18n::l("« %1 » sur 30 jours", "\"%1\" over 30 days").arg(labelOf(*source));
  Pages::get().push("source_report", {{"sourceId", sourceId}, {"title", title}});
}

void SourceManager::diagnose(const QString& sourceId) {
  // The pointer is only good for this call; the coroutine's by-value parameter makes the copy that
  // lasts through its waits.
  if (const Source* source = sources().byId(sourceId)) detach(runDiagnosis(*source));
}

void SourceManager::importFrom(const QString& sourceId) {
  if (const Source* source = sources().byId(sourceId))
    detach(runImport(*source, *sources().current()));
}

void SourceManager::confirmRemove(const QString& sourceId) {
  if (const Source* source = sources().byId(sourceId)) detach(askAndRemove(*source));
}

QCoro::Task<> SourceManager::runDiagnosis(Source source) {
  // Declared outside the block so that the result outlives the spinner, which is gone before the
  // report page is pushed.
  SourceDiagnosis found;
  {
    const BusyDialog spinner(
        {.label =
             I18n::l("Test de « %1 »… (~15 s)", "Testing \"%1\"… (~15 s)").arg(labelOf(source))});
    // Holds the spinner by reference, which is sound because both live in this coroutine's frame
    // until the test has returned. It turns false when the user dismisses the spinner or this
    // object goes away, and then nothing is recorded or shown.
    const auto wanted = [&spinner, isAlive = _life.now()] {
      return isAlive() && !spinner.wasDismissed();
    };
    found = co_await SourceDoctor::run(source, wanted);
    if (!wanted()) co_return;
  }
  SourceHealth::speed(source.id, found.mbps * 1000);
  Pages::get().push("source_report", {{"sourceId", source.id},
                                      {"title", labelOf(source)},
                                      {"verdict", SourceWords::verdict(found)},
                                      {"details", SourceWords::details(found).join(u'\n')}});
}

QCoro::Task<> SourceManager::runImport(Source source, Source target) {
  const auto isAlive = _life.now();
  const Question question{
      .title = I18n::l("Importer dans « %1 »", "Import into \"%1\"").arg(labelOf(target)),
      .text = I18n::l("Les favoris et positions de lecture de « %1 » seront retrouvés par titre "
                      "dans « %2 » (films et séries). Rien n'est supprimé.",
                      "Favorites and resume positions from \"%1\" will be matched by title in "
                      "\"%2\" (films and series). Nothing is deleted.")
                  .arg(labelOf(source), labelOf(target)),
      .yes = I18n::l("Importer", "Import")};
  // The life check comes second, after the wait, since the object may have gone while the question
  // was open.
  if (!co_await confirm(question) || !isAlive()) co_return;
  const auto carried = co_await runWithSpinner(carryOverFrom(source.id), {.dismissible = false});
  // Without a value there is no outcome to word, so no toast appears.
  if (isAlive() && carried.value) showToast(importOutcome(*carried.value, source, target));
}
