/*
 * Registers two dialogs by name, and opens the comfort one with the stored mode as its starting
 * value.
 */
#include "ambience/ambience_pages.h"

#include "store/store.h"
#include "ui/pages/pages.h"

void addAmbiencePages(Pages& pages) {
  pages.add("comfort_preview", "Tavlo.Ambience", "ComfortPreviewSheet");
  pages.add("weather_place", "Tavlo.Ambience", "WeatherPlaceDialog");
}

QCoro::Task<> showComfortPreview() {
  Settings& settings = Store::get().settings();
  const QVariant choice = co_await Pages::get().open(
      "comfort_preview", {{"comfort", settings.get(setting::comfortMode)}});
  // An invalid answer leaves the stored mode alone, while a valid false is stored like a true.
  if (choice.isValid()) settings.set(setting::comfortMode, choice.toBool());
}
