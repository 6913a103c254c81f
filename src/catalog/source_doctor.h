#pragma once

#include "base/waiting.h"
#include "store/source.h"

/// What a test of a source has found.
struct SourceDiagnosis {
  int apiMs = -1;   ///< until the live categories were there; -1 when they never came
  double mbps = -1; ///< of the first channel that plays; -1 when it couldn't be measured
  std::optional<bool> singleConnection; ///< none when it wasn't tried
  QString title;                        ///< of the channel; empty when there was none
  /// What has the account's last line, for which nothing was tried. Else empty.
  QString lineHolder;
  /// Why the provider turns the login away, in one sentence. Else empty.
  QString refusal;
  /// It is the user name or the password.
  bool isLoginWrong = false;
};

namespace SourceDoctor {

/// Times a listing, receives a channel for 5 s, then tries two channels at once: some 15 s in
/// all. It never fails, and opens no further connection once it is no longer `wanted`.
QCoro::Task<SourceDiagnosis> run(Source source, std::function<bool()> wanted = [] { return true; });

} // namespace SourceDoctor
