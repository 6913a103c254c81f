/*
 * Cards come in two sorts here. One from the catalog carries its versions and its source and can
 * be opened as it is, while a listed one must first be looked up with `findListed`. Opening and
 * the menu run as detached coroutines that hold their own copy of the card, as the caller has
 * returned long before they end.
 */
#include "cards/card_actions.h"

#include "backdrop/immersive_focus.h"
#include "base/endpoints.h"
#include "cards/open_title.h"
#include "diagnostics/outbox.h"
#include "diagnostics/telemetry.h"
#include "media/quality.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/menu.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

#include <QJSEngine>

namespace {

QCoro::Task<> addToHouseholdList(TitleCard card) {
  const QList<MediaItem> items{card.item()};
  // The toast waits for the outcome, so it never promises a title that wasn't saved.
  const bool isListed = (co_await Store::get().lists().addAll(MediaList::sharedId, items)).ok();
  showToast(isListed
                ? I18n::l("Ajouté à « À voir ensemble » 🏠", "Added to \"Watch together\" 🏠")
                : I18n::l("La liste n'a pas pu être enregistrée.", "The list could not be saved."));
}

/// As the row has promised: the title may have become a favourite, or ceased to be one, meanwhile.
void setFavorite(const TitleCard& card, bool favorite) {
  Favorites& favorites = Store::get().favorites();
  // If the row said "Remove" and the title has been removed meanwhile, a bare toggle would add it
  // again. Comparing first makes that case do nothing.
  if (favorites.contains(card.item(), card.sourceId) != favorite)
    favorites.toggle(card.item(), card.sourceId);
}

/// The card of a listed title in the source that has it today.
QCoro::Task<std::optional<TitleCard>> cardOfListed(MediaItem item) {
  const auto found = co_await findListed(item);
  if (!found) co_return std::nullopt;
  co_return TitleCard::of(found->item, found->sourceId);
}

void reportProblem(const TitleCard& card) {
  const MediaItem item = card.item();
  const bool isSent = Telemetry::event("stream_report", {{"id", item.id},
                                                         {"title", Quality::cleanTitle(item.name)},
                                                         {"kind", kindName(item.kind)},
                                                         {"src", card.sourceId}});
  showToast(isSent ? I18n::l("Signalement envoyé — merci, ça aide vraiment 🙏",
                             "Report sent — thanks, it really helps 🙏")
                   : I18n::l("Envoi impossible pour le moment. Réessaie plus tard.",
                             "Could not send right now. Try again later."));
}

} // namespace

SheetRow favoriteRow(bool isFavorite) {
  if (isFavorite)
    return {.icon = "favorite-fill",
            .text = I18n::l("Retirer des favoris", "Remove from favorites")};
  return {.icon = "favorite", .text = I18n::l("Ajouter aux favoris", "Add to favorites")};
}

namespace {

QCoro::Task<> openCardMenu(TitleCard card, std::function<void()> open) {
  // Looking up a listed title takes time. If another page is on top by then, the menu would open
  // over the wrong one, so it is given up.
  const QPointer onTop = Pages::get().top();
  // Empty for a listed title that can't be found. The rows for favourites and for reporting are
  // then left out, since both need the title's source.
  const auto own = card.isListed ? co_await cardOfListed(card.item()) : std::optional(card);
  if (Pages::get().top() != onTop) co_return;

  MenuRows rows{
      {{.icon = "open_in_new", .text = I18n::l("Ouvrir la fiche", "Open details")}, open}};
  // The wanted state is fixed when the row is made, to match its label.
  if (own)
    rows.push_back({favoriteRow(own->favorite), [own] { setFavorite(*own, !own->favorite); }});
  // Takes `card` rather than `own`, so that it also works for a title that no lookup has found.
  rows.push_back({{.icon = "home",
                   .text = I18n::l("+ À voir ensemble (foyer)", "+ Watch together (household)")},
                  [card] { return addToHouseholdList(card); }});
  if (own && Endpoints::get().hasBackend() && Outbox::isEnabled())
    rows.push_back(
        {{.icon = "flag",
          .text = I18n::l("Signaler un problème sur ce titre", "Report a problem with this title")},
         [own] { reportProblem(*own); }});
  co_await openMenu(Menu{.title = Quality::cleanTitle(card.group.item.name), .rows = rows});
}

} // namespace

void CardActions::open(const TitleCard& card) {
  detach(card.isListed ? openListed(card.item())
                       : openTitle(TitleRequest::of(card.group, card.sourceId)));
}

void CardActions::showMenu(const TitleCard& card, QQuickItem* tile, const QJSValue& open) {
  // The `QPointer` becomes null when the tile is destroyed. The title then opens through
  // `CardActions::open`, which needs neither the view nor its JavaScript engine.
  detach(openCardMenu(card, [card, open, tile = QPointer(tile)] {
    // The function belongs to the card's view, which may have gone meanwhile.
    if (tile)
      open.call({qjsEngine(tile)->toScriptValue(card)});
    else
      CardActions::open(card);
  }));
}

void CardActions::report(const TitleCard& card, QQuickItem* tile) {
  auto* const scope = ImmersiveFocus::of(tile);
  // Channels are left out, as is a tile with no scope around it.
  if (scope && !card.isChannel())
    scope->report(
        ImmersiveSubject{.item = card.item(),
                         .onOpen = [card] { open(card); },
                         .sourceId = isOtherSource(card.sourceId) ? card.sourceId : QString()});
}
