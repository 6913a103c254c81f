#pragma once

#include <QColor>
#include <functional>

/// Covers the window for a moment, while a page is opened underneath. The action doesn't run while
/// another one waits, nor when the page that was on top has closed meanwhile. It runs later, so
/// it captures values, or guards what it refers to.
namespace ColorBloom {

/// A disc grows from the focused tile.
void run(const QColor& color, std::function<void()> action);
/// A veil of the background's colour.
void fadeThrough(std::function<void()> action);

} // namespace ColorBloom

/// Confirms an action with a check mark in the middle of the window.
void showCheckToast(const QString& text);
