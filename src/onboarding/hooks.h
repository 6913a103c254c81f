#pragma once

#include "base/result.h"
#include "base/waiting.h"
#include "store/source.h"

/// Services that the first run and the sources screen offer when the program has them.
namespace onboardingHooks {

/// Signs in to an existing account and restores what it holds; true when somebody is signed in.
inline std::function<QCoro::Task<bool>()> signIn;
/// Shows the tour of the program; true when it was seen to its end.
inline std::function<QCoro::Task<bool>()> showTour;
/// Lets a phone send a source's type, name, address and login.
inline std::function<QCoro::Task<std::optional<Source>>()> pairFromPhone;

} // namespace onboardingHooks
