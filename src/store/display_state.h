#pragma once

#include "store/household.h"

#include <QColor>

/// The rule behind the setting "ui_mode".
namespace UiMode {
/// From 07:00 to 19:59.
bool isDay(const QDateTime& time);
bool light(const QString& mode, const QDateTime& time);
} // namespace UiMode

/// Decides palette, accent and light or dark. It follows the settings and the profile by itself,
/// and says so through `StoreEvents::lookChanged`.
class DisplayState {
public:
  struct Look {
    bool light = false;
    QString palette = u"cyan"_qs;
    std::optional<QColor> accent; ///< in place of the palette
    bool operator==(const Look&) const = default;
  };

  explicit DisplayState(Household& home);

  const Look& look() const { return _look; }
  /// Decides anew, for hour and season may have changed. True when light or dark did.
  bool applyUiMode();

  /// The current profile's palette, "kids" for a child without one, else that of the settings.
  QString effectiveTheme() const;
  /// For the current profile; without one, for the settings.
  QCoro::Task<Result<>> setActiveTheme(QString name);
  std::optional<QColor> customAccent() const;
  QCoro::Task<Result<>> setCustomAccent(QColor color);

  /// Each open player holds the dark palette.
  void holdDark();
  void releaseDark();
  /// Whether the interface turns light when the caller lets go of its hold.
  bool lightAfterRelease() const { return _darkHolds == 1 && wantsLight(); }

  double posterScale() const;
  bool navClassic() const { return _household.settings.get(setting::navStyle) == u"sidebar"; }
  bool rankReporting() const;

private:
  bool wantsLight() const;
  std::optional<QColor> accent() const;

  Household& _household;
  Look _look;
  int _darkHolds = 0;
  QObject _listener;
};
