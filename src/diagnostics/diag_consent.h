#pragma once

#include <QString>

/// The one question whether diagnostics may be sent. Until `applyAtBoot` nothing can leave; while
/// the question is pending, records wait in memory.
namespace DiagConsent {

bool pending();
void applyAtBoot();
/// Stores the answer, and releases or drops what waited. Also for the switch in the settings.
void answer(bool yes);
/// Empty when no web site is configured.
QString policyUrl(const QString& languageCode);

} // namespace DiagConsent
