/*
 * Fills three models with numbered samples, then opens the showroom page on them.
 */
#include "ui/testing/showroom/showroom.h"

std::vector<Sample> numberedSamples(const QString& prefix, int count) {
  std::vector<Sample> samples;
  for (int number = 0; number < count; ++number)
    samples.push_back({number, u"%1 %2"_qs.arg(prefix).arg(number)});
  return samples;
}

Showroom::Showroom(Tab tab, QSize size) : window(size) {
  shelves.show(numberedSamples("Row", 40));
  titles.show(numberedSamples("Film", 5000));
  channels.show(numberedSamples("Channel", 5000));
  Pages::get().add("showroom", QUrl("qrc:/showroom/Showroom.qml"));
  // The page gets bare pointers to the models. They are declared ahead of `window`, so they are
  // destroyed after it and outlast the page.
  window.open("showroom", {{"tab", int(tab)},
                           {"shelves", QVariant::fromValue<QObject*>(&shelves)},
                           {"titles", QVariant::fromValue<QObject*>(&titles)},
                           {"channels", QVariant::fromValue<QObject*>(&channels)}});
}
