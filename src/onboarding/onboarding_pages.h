#pragma once

class Pages;

/// The gates "onboarding", "first_source" and "source_prep"; the screens "sources" and "source".
void addOnboardingPages(Pages& pages);
