/*
 * Turns episodes into download wishes and hands them over to the downloads. Both ways in build
 * their wishes with the same helper, which may wait for the provider, so they ask `wanted` after
 * that wait and before they start anything. One episode goes through an offer to the user, while a
 * season is queued in one go and the user is told how many were added.
 */
#include "details/series/season_download.h"

#include "catalog/catalog.h"
#include "downloads/downloads.h"
#include "downloads/views/download_offer.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

namespace {

/// None when the provider gives no address. A portal's is asked for when its turn comes.
QCoro::Task<std::optional<DownloadWish>> episodeWish(Source source, EpisodeOrder order,
                                                     TmdbDetail detail, Episode episode) {
  DownloadWish wish{
      .item = order.itemFor(episode, detail), .sourceId = source.id, .certification = detail.cert};
  // A source whose links work once isn't asked here; its wish leaves with an empty `url`, which is
  // no failure in this case.
  if (source.linksWorkOnce()) co_return wish;
  // A wait of more than 20 seconds ends like a missing address: as an empty string, and so as
  // none.
  wish.url =
      (co_await withTimeout(Catalog(source).episodePlayUrl(episode), 20s)).value_or(QString());
  co_return wish.url.isEmpty() ? std::nullopt : std::optional(wish);
}

} // namespace

QCoro::Task<> downloadEpisode(Source source, EpisodeOrder order, TmdbDetail detail, Episode episode,
                              std::function<bool()> wanted) {
  const auto wish = co_await episodeWish(source, order, detail, episode);
  if (!wanted()) co_return;
  if (!wish)
    co_return showToast(
        I18n::l("Téléchargement impossible pour cet épisode.", "Cannot download this episode."));
  co_await offerDownload(
      *wish, I18n::l("Épisode ajouté aux téléchargements.", "Episode added to downloads."), wanted);
}

QCoro::Task<> downloadEpisodes(Source source, EpisodeOrder order, TmdbDetail detail,
                               QList<Episode> episodes, std::function<bool()> wanted) {
  std::vector<QCoro::Task<std::optional<DownloadWish>>> asking;
  // A task starts running when it is made, so the addresses are asked for side by side and not one
  // after the other.
  for (const Episode& episode : episodes)
    if (!Downloads::get().forId(order.idOf(episode), source.id))
      asking.push_back(episodeWish(source, order, detail, episode));
  if (asking.empty())
    co_return showToast(
        I18n::l("Saison déjà dans les téléchargements.", "Season already in downloads."));

  QList<DownloadWish> wishes;
  std::optional<BusyDialog> spinner;
  for (auto& one : asking) {
    // The spinner opens at the first answer that isn't there yet, so wishes that needed no request
    // show none.
    if (!one.isReady() && !spinner) spinner.emplace(SpinnerOptions{.dismissible = false});
    if (const auto wish = co_await std::move(one)) wishes << *wish;
  }
  spinner.reset();
  if (!wanted()) co_return;
  const int added = Downloads::get().startMany(wishes);
  if (added == 0)
    co_return showToast(I18n::l("Aucun épisode téléchargeable.", "No downloadable episodes."));
  showDownloadSnack(I18n::plural(
      added, I18n::l("Épisode ajouté aux téléchargements.", "Episode added to downloads."),
      I18n::l("%1 épisodes ajoutés aux téléchargements.", "%1 episodes added to downloads.")
          .arg(added)));
}
