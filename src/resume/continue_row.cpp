/*
 * Turns watch entries into the cards of a row and passes the user's actions on to the resume
 * functions. show() keeps the entries, so that refresh() can build the cards again when covers or
 * new episodes arrive.
 */
#include "resume/continue_row.h"

#include "curation/new_episodes.h"
#include "metadata/series_posters.h"
#include "resume/resume.h"
#include "store/store.h"

ContinueRow::ContinueRow(QObject* parent) : QObject(parent) {
  _gate.follow(SeriesPosters::get(), {&SeriesPosters::coversArrived}, [this] { refresh(); });
  _gate.follow(NewEpisodes::get(), {&NewEpisodes::flaggedChanged}, [this] { refresh(); });
  connect(&Resumed::get(), &Resumed::returned, this, &ContinueRow::returnTo);
}

void ContinueRow::show(const QList<WatchEntry>& entries) {
  _entries = entries;
  refresh();
  // The cards are already shown by now; covers that come later reach them through the gate.
  detach(SeriesPosters::get().resolve(entries, Store::get().sources().currentId()));
}

void ContinueRow::refresh() {
  auto cards = ContinueEntry::of(_entries);
  // Equal cards end here, so the model isn't touched and changed() isn't sent for nothing.
  if (cards == _cards.rows()) return;
  _cards.show(std::move(cards));
  emit changed();
}

void ContinueRow::resume(int row) { detach(resumeEntry(_cards.at(row).entry)); }

void ContinueRow::showActions(int row) { showContinueActions(_cards.at(row).entry); }

void ContinueRow::preview(int row) {
  if (row < 0 || row >= _cards.count()) return; // a card that is leaving
  const WatchEntry entry = _cards.at(row).entry;
  if (auto* scope = ImmersiveFocus::of(this)) scope->report(continueSubject(entry));
  emit previewed(entry);
}

void ContinueRow::returnTo(const WatchEntry& entry) {
  // The title may have left the row by now; then the focus isn't asked for.
  if (const int row = _cards.indexOf(ContinueEntry::keyOf(entry)); row >= 0) emit focusWanted(row);
}
