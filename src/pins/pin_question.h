#pragma once

#include "base/waiting.h"
#include "store/profile.h"

/// What a PIN is asked for, and which one is right.
struct PinQuestion {
  QString title;
  QString text;
  std::function<bool(const QString& pin)> accepts;
  QString refusal;    ///< empty: "Wrong PIN"
  bool isNew = false; ///< only the user knows when it is complete

  static PinQuestion ofProfile(const Profile& profile);
  /// Any adult's PIN; `text` says what for.
  static PinQuestion ofAdults(const QString& text);
  static PinQuestion toManageProfiles();
  static PinQuestion toChangeLimits();
  /// Such as a backup's or an account's: it brings profiles and limits of its own.
  static PinQuestion toTakeAHousehold();
};

/// Asks until the PIN is right, and gives it; none after BACK.
QCoro::Task<std::optional<QString>> askPin(PinQuestion question);
/// Asks for a new PIN, twice.
QCoro::Task<std::optional<QString>> askNewPin();

/// Whether an adult lets it happen: to be awaited before anything that could lift somebody's
/// limits. Nobody is asked while somebody without limits is watching, where no adult has a PIN, or
/// where no source has ever been.
QCoro::Task<bool> askAnAdult(PinQuestion question);

/// A PIN that was given a moment ago: `askUnlessAtHand` spares the next question for it, as long as
/// this is kept and the same person is watching.
using PinAtHand = std::shared_ptr<const struct GivenPin>;
[[nodiscard]] PinAtHand keepAtHand(const QString& pin);
/// `askPin`, unless the PIN at hand is right.
QCoro::Task<bool> askUnlessAtHand(PinQuestion question);
