/*
 * Gathers films from the weekly top ten and the hidden gems, has LaunchSomething choose among
 * them, and offers the result. launchCandidatesOf() joins the two lists and gives each title the
 * reason shown to the user. Titles already finished or passed are handed to the choice as
 * exclusions.
 */
#include "discover/surprise.h"

#include "curation/top_ten.h"
#include "discover/launch_picker.h"
#include "store/store.h"
#include "taste/taste_profile.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

namespace {

QCoro::Task<QList<LaunchPick>> surprisePicks() {
  const QString sourceId = Store::get().sources().currentId();
  const Audience audience = Audience::current();
  // Started before the top ten is awaited, so both are fetched at the same time.
  auto findingGems = Collections::of(sourceId, u"gems"_qs, audience);
  // A top ten that fails or takes longer than 8 seconds counts as empty, and the gems alone are
  // used.
  const auto topTen = co_await withTimeout(TopTen::of(sourceId, MediaKind::vod, audience), 8s);
  const auto gems = co_await std::move(findingGems);
  auto candidates = launchCandidatesOf(topTen.value_or(Cards()), gems);
  // The ranks are already in the reasons by now, so leaving out a title doesn't renumber the
  // others.
  candidates.removeIf([](const auto& each) { return each.card.item.kind != MediaKind::vod; });
  co_return LaunchSomething::build(
      {.candidates = candidates,
       .excludedIds = Store::get().history().finishedIds(MediaKind::vod),
       .passedTitles = TasteProfile::passedTitles()});
}

} // namespace

QList<LaunchSomething::Candidate> launchCandidatesOf(const Cards& topTen,
                                                     const QList<AvailableTitle>& gems) {
  QList<LaunchSomething::Candidate> all;
  // The rank follows the order of `topTen`, so the caller must pass the list unfiltered: the third
  // card is announced as No. 3.
  for (int rank = 1; const auto& card : topTen)
    all.append(
        {card,
         I18n::l("N° %1 du Top 10 de la semaine", "No. %1 in this week’s Top 10").arg(rank++)});
  for (const auto& gem : gems)
    all.append({gem.group, I18n::l("Pépite", "Hidden gem") + u" · "_qs +
                               Collections::reason("gems", gem.ref)});
  return all;
}

QCoro::Task<> offerSurprise() {
  const auto picks = co_await runWithSpinner(surprisePicks());
  // No value means there is no result to offer. An empty list still goes on, because offerPicks()
  // tells the user that there is nothing new.
  if (picks.value) co_await offerPicks(*picks.value);
}
