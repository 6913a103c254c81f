#include "player/player.h"

#include "player/controls/player_input.h"
#include "player/menus/settings_menu.h"
#include "player/menus/track_menus.h"
#include "store/store.h"
#include "ui/focus/key_filter.h"
#include "ui/pages/pages.h"

#include <QQuickWindow>

Player::~Player() { close(); }

QVariant Player::request() const {
  return _session ? QVariant::fromValue(_session->playback()->request()) : QVariant();
}

void Player::setRequest(const QVariant& request) {
  if (!_session) _session = new PlayerSession(request.value<PlayRequest>(), this);
}

// Playing begins once the page has its place on the stack.
void Player::componentComplete() {
  connect(&Pages::get(), &Pages::changed, this, &Player::start, Qt::SingleShotConnection);
}

void Player::start() {
  Page& page = *Page::of(this);
  _page = &page;
  connect(&page, &Page::closed, this, &Player::close);
  Store::get().display().holdDark();
  _window.attach(page.window());

  // The focused button would take the OK that ends a channel number.
  KeyFilter::get().subscribe(this, KeyFilter::Rank::Shortcut, [this](const QKeyEvent& event) {
    return event.type() == QEvent::KeyPress && !event.isAutoRepeat() &&
           RemoteKeys::isOk(event.key()) && _session->zapping()->isTyping() && _page &&
           !_page->isCovered() && handleKey(event.key());
  });
  startSession();
}

void Player::startSession() {
  connect(_session, &PlayerSession::replacementReady, this, &Player::replace);
  connect(_session, &PlayerSession::ended, this, &Player::leave);
  connect(_session->cards(), &EndCards::titleChosen, this, [this](const TitleRequest& title) {
    closePanels();
    if (_page) replaceWithTitle(*_page, title);
  });
  _session->start(*_page);
}

// The old session closes first: it parks the engine that the new one takes over.
void Player::replace(const PlayRequest& request) {
  closePanels();
  _session->closeFor(request);
  _session->deleteLater();
  _session = new PlayerSession(request, this);
  emit sessionChanged();
  startSession();
}

void Player::leave() {
  closePanels();
  if (_page) _page->close();
}

void Player::closePanels() {
  if (_page && !_page->isCoveredByScreen()) Pages::get().closeAbove(_page);
}

// The session goes first, so that sound and connection end before anything else moves.
void Player::close() {
  if (!std::exchange(_page, nullptr)) return;
  _session->close();
  _sleepTimer.set(0);
  _window.restore();
  DisplayState& display = Store::get().display();
  _veiled = display.lightAfterRelease();
  display.releaseDark();
  emit closed();
}

bool Player::handleKey(int key, int modifiers, bool repeat) {
  return handlePlayerKey(*this, key, Qt::KeyboardModifiers(modifiers), repeat);
}

void Player::showAudioMenu() { ::showAudioMenu(*_session->tracks()); }

void Player::showSubtitleMenu() {
  ::showSubtitleMenu(*_session->tracks(), _session->onlineSubtitles());
}

void Player::showSettingsMenu() { ::showSettingsMenu(*_session, _sleepTimer); }
