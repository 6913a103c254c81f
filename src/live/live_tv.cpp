/*
 * Coordinates the category column, channel list, programme grid and preview, which report by
 * signals and are driven through the methods here. The constructor wires them; componentComplete
 * starts loading, and arriving categories lead through selectInitial to select, which opens the
 * channel list. _selection remembers whether the user or the program chose the category, so that a
 * late answer doesn't overrule the user. Rows passed in are places in the currently visible
 * channels.
 */
#include "live/live_tv.h"

#include "playback/opening/connection_guard.h"
#include "store/store.h"
#include "ui/pages/page.h"
#include "ui/theme/responsive.h"

namespace {

Source currentSource() {
  const Source* source = Store::get().sources().current();
  return source ? *source : Source();
}

} // namespace

LiveTv::LiveTv(QObject* parent) : QObject(parent), _source(currentSource()) {
  connectCategories();
  connectPlaying();
  _gate.follow(Store::get(), {&Store::sourcesChanged, &Store::settingsChanged},
               [this] { followStore(); });
  _gate.follow(_channels, {&ChannelList::retryDue}, [this] { askAgain(); });
  connect(&Responsive::get(), &Responsive::changed, this, &LiveTv::changed);
  connect(&_channels, &ChannelList::visibleChanged, this, [this] {
    // A list that is emptied for another category would take the grid's place in it along.
    if (_guideMode && !_channels.isLoading()) _grid.setChannels(_channels.visible());
  });
}

void LiveTv::connectCategories() {
  connect(&_categories, &LiveCategories::arrived, this, &LiveTv::selectInitial);
  connect(&_categories, &LiveCategories::failed, this, [this](const Failure& failure) {
    // Once a category is selected, the list has its own state to show, and a failed category load
    // must not cover it.
    if (_selection == Selection::None) _channels.showFailure(failure);
  });
  connect(&_categories, &LiveCategories::audienceChanged, this, [this] {
    // Opens the same category again, so that its channels are fetched for the new audience.
    if (_selection != Selection::None) select(_channels.category());
  });
}

void LiveTv::connectPlaying() {
  const auto replay = [this](const MediaItem& channel, const EpgProgram& program) {
    detach(_opener.playTimeshift(channel, program));
  };
  connect(&_focused, &FocusedChannel::replayRequested, this, replay);
  connect(&_grid, &EpgGrid::timeshiftRequested, this, replay);
  connect(&_grid, &EpgGrid::playRequested, this,
          [this](const MediaItem& channel) { detach(_opener.play(channel)); });
  connect(&_grid, &EpgGrid::menuRequested, this,
          [this](const MediaItem& channel) { detach(_channelMenu.show(channel)); });
  connect(&_number, &TypedChannelNumber::entered, this, [this](int number) {
    // Numbers count from 1 and rows from 0: typing 12 plays row 11. Typing 0 gives row -1, which
    // channelAt turns into nothing.
    if (canHandoff()) play(number - 1); // not from under a menu that has opened meanwhile
  });
  connect(&_visibility, &PlaybackVisibility::visibleChanged, this, &LiveTv::followVisibility);
}

void LiveTv::componentComplete() {
  _visibility.watch(Page::of(this));
  ConnectionGuard::learnLimit(_source);
  detach(_categories.load());
}

void LiveTv::followStore() {
  const Source* source = Store::get().sources().byId(_source.id);
  // Compared before _source is overwritten, or the change of password could not be noticed.
  const bool isNewLogin = source && source->pass != _source.pass;
  if (source) _source = *source;
  if (isNewLogin) askAgain();
  emit changed();
}

void LiveTv::followVisibility(bool visible) {
  // A hidden page stops more than the picture: the programmes become inactive, and a half-typed
  // number is dropped before its pause can start a channel.
  _preview.setObstacle(LivePreview::Obstacle::Hidden, !visible);
  _focused.programs()->setActive(visible);
  if (!visible) _number.drop();
}

void LiveTv::setActive(bool active) {
  _active = active;
  _visibility.setSectionActive(active);
  emit changed();
}

bool LiveTv::canHandoff() {
  const Page* page = Page::of(this);
  return _active && page && !page->isCovered();
}

// Categories

/// Runs for the cached categories and again for the provider's, which may no longer hold the first
/// choice.
void LiveTv::selectInitial() {
  // Neither a choice by the user nor a list that already has channels is replaced by a later
  // arrival.
  if (_selection == Selection::ByUser || _channels.hasChannels()) return;
  const QString key = _categories.initialCategory(_memory.category());
  // The second arrival usually names the same key; reopening then would only restart a load that
  // is under way.
  if (_selection == Selection::None || key != _channels.category()) select(key);
}

void LiveTv::select(const QString& key) {
  // Raises None to Automatic but leaves ByUser as it is, so reopening a category never forgets
  // that the user chose it.
  _selection = std::max(_selection, Selection::Automatic);
  // The focus is cleared first, so that the panel and the preview don't hold on to a channel of
  // the list being replaced.
  leaveChannels();
  _channels.open(key);
  if (_guideMode) openGrid();
}

void LiveTv::choose(const QString& key) {
  // This entry is an action and no category, so it returns before the selection or the memory
  // changes.
  if (key == CategoryKey::organize) return detach(_categoryMenus.organize());
  _selection = Selection::ByUser;
  _memory.noteCategory(key);
  // Set before `changed` is emitted, because browsingChannels is read from it.
  _entered = !Responsive::isPhone();
  select(key);
  emit changed();
  emit channelFocusWanted(0);
}

void LiveTv::showCategoryMenu(const QString& key) {
  detach(CategoryKey::isGroup(key) ? _categoryMenus.offerToDeleteGroup(key)
                                   : _categoryMenus.showMenu(key));
}

void LiveTv::retry() {
  // Without categories an automatic choice has no basis. Going back to None lets selectInitial
  // choose afresh when they arrive, and lets a new failure be shown.
  if (_categories.isEmpty() && _selection != Selection::ByUser) {
    _selection = Selection::None; // the first choice was made without knowing them
    _channels.showLoading();
  } else {
    select(_channels.category());
  }
  if (_categories.isEmpty()) detach(_categories.load());
  emit channelFocusWanted(0);
}

/// By itself, after a failure: what the screen says stays until there is an answer.
void LiveTv::askAgain() {
  // Called after a change of login and when a retry is due; a list that hasn't failed is left
  // undisturbed.
  if (!_channels.hasFailed()) return;
  if (_categories.isEmpty() && _selection != Selection::ByUser)
    _selection = Selection::None;
  else
    _channels.reload();
  if (_categories.isEmpty()) detach(_categories.load());
}

// The phone check is repeated here because the layout can change after a category was entered.
bool LiveTv::isBrowsingChannels() const { return _entered && !Responsive::isPhone(); }

bool LiveTv::returnToCategories() {
  if (!isBrowsingChannels()) return false;
  leaveChannels();
  _entered = false;
  emit changed();
  emit categoryFocusWanted(_channels.category());
  return true;
}

// Channels

std::optional<MediaItem> LiveTv::channelAt(int row) const {
  // Any row outside the list, including -1, gives no channel, so the callers need no range check
  // of their own.
  const QList<MediaItem>& visible = _channels.visible();
  return row >= 0 && row < visible.size() ? std::optional(visible.at(row)) : std::nullopt;
}

void LiveTv::focusChannel(int row) {
  const auto channel = channelAt(row);
  // An empty channel is passed on too: that is how leaveChannels clears both the panel and the
  // preview.
  _focused.set(channel);
  _preview.follow(channel);
}

void LiveTv::leaveChannels() { focusChannel(-1); }

void LiveTv::play(int row) {
  if (const auto channel = channelAt(row)) detach(_opener.play(*channel));
}

void LiveTv::showCatchup(int row) {
  if (const auto channel = channelAt(row)) detach(_opener.showCatchup(*channel));
}

void LiveTv::showChannelMenu(int row) {
  if (const auto channel = channelAt(row)) detach(_channelMenu.show(*channel));
}

void LiveTv::toggleFavorite(int row) {
  if (const auto channel = channelAt(row)) Store::get().favorites().toggle(*channel);
}

// Views

LiveTv::View LiveTv::view() const {
  if (_guideMode) return Guide;
  // The stored mosaic wish counts only on a wide layout; otherwise the list is shown and the
  // setting stays untouched.
  return Responsive::isWide() && Store::get().settings().get(setting::liveMosaic) ? Mosaic : List;
}

void LiveTv::toggleMosaic() {
  Settings& settings = Store::get().settings();
  settings.set(setting::liveMosaic, !settings.get(setting::liveMosaic));
  emit changed();
  emit channelFocusWanted(0);
}

void LiveTv::toggleGuide() {
  _guideMode = !_guideMode;
  // The guide holds back the preview as an obstacle of its own, so leaving the guide doesn't lift
  // the others, such as a hidden page.
  _preview.setObstacle(LivePreview::Obstacle::Guide, _guideMode);
  if (_guideMode) openGrid();
  emit changed();
  emit channelFocusWanted(0);
}

void LiveTv::openGrid() {
  // The key joins the memory's setting name and the category, which keeps the grids of different
  // profiles, sources and categories apart.
  _grid.open(u"epg_%1/%2"_qs.arg(_memory.key(), _channels.category()));
  // Hands over what is visible now; lists that arrive later come through the visibleChanged
  // connection.
  _grid.setChannels(_channels.visible());
}
