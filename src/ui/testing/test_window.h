#pragma once

#include <QQmlEngine>
#include <QQuickWindow>

#include "ui/pages/pages.h"
#include "ui/testing/remote.h"

/// A window with the page stack in it, in English, and its remote control.
///
///     TestWindow window;
///     addSettingsPages(Pages::get());
///     window.open("settings");
///     EXPECT_EQ(window.walk("Down OK"), "Display > Appearance");
class TestWindow : public Remote {
public:
  explicit TestWindow(QSize size = {1280, 720});
  ~TestWindow();

  /// Opens a page and draws it. The first page is the root, which BACK doesn't close.
  Page* open(const QString& name, const QVariantMap& properties = {});
  /// Opens a page written on the spot; QtQuick and Tavlo.Ui are imported.
  Page* openQml(const QString& source, const QVariantMap& properties = {});

  QQuickWindow& window() { return *_shown; }
  QQmlEngine& engine() { return _engine; }

private:
  TestWindow(QQuickWindow* window, QSize size);

  QQmlEngine _engine;
  std::unique_ptr<QQuickWindow> _shown;
  QQuickItem* _host;
};
