/*
 * Registers the onboarding screens under the names other code opens them by, such as
 * "source_report" and "phone_pairing"; "first_source" and "source" share one screen.
 */
#include "onboarding/onboarding_pages.h"

#include "ui/pages/pages.h"

void addOnboardingPages(Pages& pages) {
  const auto module = u"Tavlo.Onboarding"_qs;
  pages.add("onboarding", module, "OnboardingScreen");
  pages.add("app_tour", module, "AppTourScreen");
  pages.add("phone_pairing", module, "PairDialog");
  pages.add("first_source", module, "SourceScreen");
  pages.add("source", module, "SourceScreen");
  pages.add("source_prep", module, "SourcePrepScreen");
  pages.add("sources", module, "SourcesScreen");
  pages.add("source_report", module, "SourceReportDialog");
}
