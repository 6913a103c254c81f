/*
 * Adds the consent screen to the pages under the name "consent".
 */
#pragma once

#include "ui/pages/pages.h"

inline void addDiagnosticsPages(Pages& pages) {
  pages.add("consent", "Tavlo.Diagnostics", "DiagConsentScreen");
}
