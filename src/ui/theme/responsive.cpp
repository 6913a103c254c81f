/*
 * Keeps the window's size and signals only when a size class changes.
 */
#include "ui/theme/responsive.h"

#include <QWindow>

#include <tuple>

void Responsive::watch(QWindow& window) {
  const auto measure = [&window] { get().resize(window.size()); };
  connect(&window, &QWindow::widthChanged, &get(), measure);
  connect(&window, &QWindow::heightChanged, &get(), measure);
  measure();
}

void Responsive::resize(QSize size) {
  if (size.isEmpty()) return;
  const auto classes = [] { return std::tuple(isPhone(), isWide(), roomyPreview()); };
  const auto before = classes();
  _size = size;
  // Going from 1280 to 1100 wide is silent; going on to 900 ends isWide and emits.
  if (classes() != before) emit changed();
}
