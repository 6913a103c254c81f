#include "store/display_state.h"

bool UiMode::isDay(const QDateTime& time) {
  return time.time().hour() >= 7 && time.time().hour() < 20;
}

bool UiMode::light(const QString& mode, const QDateTime& time) {
  return mode == u"light" || (mode == u"auto" && isDay(time));
}

DisplayState::DisplayState(Household& home) : _household(home) {
  QObject::connect(&home.events, &StoreEvents::currentProfileChanged, &_listener,
                   [this] { applyUiMode(); });
  QObject::connect(&home.events, &StoreEvents::settingChanged, &_listener,
                   [this] { applyUiMode(); });
}

bool DisplayState::applyUiMode() {
  const Look look{_darkHolds == 0 && wantsLight(), effectiveTheme(), accent()};
  const Look before = std::exchange(_look, look);
  if (look == before) return false;
  emit _household.events.lookChanged();
  _household.events.notifyListeners();
  return look.light != before.light;
}

QString DisplayState::effectiveTheme() const {
  const Profile* profile = _household.profiles.current();
  if (profile && !profile->theme.isEmpty()) return profile->theme;
  return profile && profile->kids ? u"kids"_qs : _household.settings.get(setting::theme);
}

QCoro::Task<Result<>> DisplayState::setActiveTheme(QString name) {
  if (!_household.profiles.current()) {
    _household.settings.set(setting::theme, name);
    co_return {};
  }
  Profile profile = *_household.profiles.current();
  profile.theme = name;
  co_return co_await _household.profiles.update(profile);
}

std::optional<QColor> DisplayState::customAccent() const {
  const QString digits = _household.settings.get(setting::customAccent).remove(u'#');
  const QColor color = QColor::fromString(u'#' + digits);
  return color.isValid() ? std::optional(color) : std::nullopt;
}

QCoro::Task<Result<>> DisplayState::setCustomAccent(QColor color) {
  _household.settings.set(setting::customAccent, color.name().toUpper());
  return setActiveTheme(u"custom"_qs);
}

void DisplayState::holdDark() {
  ++_darkHolds;
  applyUiMode();
}

void DisplayState::releaseDark() {
  _darkHolds = std::max(0, _darkHolds - 1);
  // Later, so that a player which takes over from this one shows no light frame in between.
  QMetaObject::invokeMethod(&_listener, [this] { applyUiMode(); }, Qt::QueuedConnection);
}

double DisplayState::posterScale() const {
  const QString size = _household.settings.get(setting::posterSize);
  return size == u"s" ? 0.85 : size == u"l" ? 1.18 : 1.0;
}

bool DisplayState::rankReporting() const {
  return _household.settings.get(setting::rankOptIn) && !_household.profiles.currentIsKids();
}

bool DisplayState::wantsLight() const {
  return UiMode::light(_household.settings.get(setting::uiMode), Clock::now());
}

std::optional<QColor> DisplayState::accent() const {
  if (_household.settings.get(setting::seasonalTheme)) {
    const int month = Clock::now().date().month();
    if (month == 10) return QColor(0xF97316);
    if (month == 12) return QColor(0xEF4444);
  }
  return effectiveTheme() == u"custom" ? customAccent() : std::nullopt;
}
