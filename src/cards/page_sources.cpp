#include "cards/page_sources.h"

#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

namespace {

Page* uppermostScreen() {
  const auto& all = Pages::get().all();
  const auto found = std::find_if(all.rbegin(), all.rend(),
                                  [](const Page* page) { return page->kind() == Page::Screen; });
  return found == all.rend() ? nullptr : *found;
}

} // namespace

QString PageSources::goneText() {
  return I18n::l("Cette source n'existe plus sur cet appareil.",
                 "That source no longer exists on this device.");
}

PageSources& PageSources::get() {
  static auto& one = *new PageSources;
  return one;
}

PageSources::PageSources() : _screen(uppermostScreen()) {
  connect(&Pages::get(), &Pages::changed, this, &PageSources::comeBack);
}

bool PageSources::visit(const QString& sourceId) {
  SourceList& sources = Store::get().sources();
  if (!sources.byId(sourceId)) return false;
  if (!isVisiting()) _made.clear();
  std::erase_if(_made, [](const Made& made) { return !made.page; });
  for (Page* page : Pages::get().all())
    if (!find(page)) _made.push_back({page, sources.currentId()});
  _visited = sourceId;
  return sources.visit(sourceId);
}

QString PageSources::ofRoot() const {
  const Page* const root = Pages::get().root();
  const Made* const made = isVisiting() ? find(root) : nullptr;
  const SourceList& sources = Store::get().sources();
  return made && root->isCoveredByScreen() && sources.byId(made->sourceId) ? made->sourceId
                                                                           : sources.currentId();
}

void PageSources::comeBack() {
  // Dialogs come and go on the way to a title: the screen below them was never left.
  Page* const screen = uppermostScreen();
  if (std::exchange(_screen, screen) == screen || !isVisiting()) return;
  const Made* const made = find(screen);
  if (!made) return;
  if (Store::get().sources().visit(made->sourceId)) {
    _visited = made->sourceId;
  } else if (screen != Pages::get().root()) {
    showToast(goneText());
    screen->close();
  }
}

bool PageSources::isVisiting() const { return _visited == Store::get().sources().currentId(); }

const PageSources::Made* PageSources::find(const Page* page) const {
  const auto found =
      std::ranges::find(_made, page, [](const Made& made) { return made.page.data(); });
  return page && found != _made.end() ? &*found : nullptr;
}
