#pragma once

#include <QJSValue>
#include <QUrl>

#include "ui/pages/page.h"
#include "ui/theme/shared_singleton.h"

class QQmlComponent;

/// The stack of the window's pages. They are opened by name, so that no screen includes another.
/// A screen's name is also the one under which its use is counted: "settings", "fiche_vod".
///
/// Without a window (`PageHost`) nothing opens and every answer is invalid, as after BACK.
class Pages : public QObject, public SharedSingleton<Pages> {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  Q_PROPERTY(Page* top READ top NOTIFY changed)

public:
  /// Where a component of one of the program's QML modules lies.
  static QUrl fileOf(QString module, const QString& component);

  /// `add("settings", "Tavlo.Settings", "SettingsScreen")`
  void add(const QString& name, const QString& module, const QString& component);
  void add(const QString& name, const QUrl& file);

  /// Opens a page on top; null if it can't be made. A toast takes the place of the one before.
  Page* push(const QString& name, const QVariantMap& properties = {});

  /// Opens a page and waits for its answer.
  QCoro::Task<QVariant> open(QString name, QVariantMap properties = {});

  /// The same for QML. `then` gets the answer (undefined after BACK) if the page that was on top
  /// is still open. It must not read a delegate's properties: that may show another row by then.
  Q_INVOKABLE void show(const QString& name, const QVariantMap& properties = {},
                        const QJSValue& then = {});

  /// Opens a page at the place of `old`, which closes. What lies below stays covered throughout.
  Q_INVOKABLE Page* replace(Page* old, const QString& name, const QVariantMap& properties = {});

  /// Exchanges the lowest page, which BACK never closes. The pages above it stay.
  Page* setRoot(const QString& name, const QVariantMap& properties = {});

  /// Closes every page above `page`; above the root if it is null.
  Q_INVOKABLE void closeAbove(Page* page = nullptr);

  /// `top` is never a toast.
  Page* top() const { return _stack.empty() ? nullptr : _stack.back(); }
  Page* root() const { return _stack.empty() ? nullptr : _stack.front(); }
  Page* toast() const { return _toast; }
  /// The uppermost open page of that name.
  Page* find(const QString& name) const;
  /// From the root upwards, as `all`.
  QStringList names() const;
  const std::vector<Page*>& all() const { return _stack; }

signals:
  void changed();
  /// A screen was opened above the root. It comes before the screen's own code runs, so whoever
  /// counts screens still knows where the user came from.
  void screenOpened(const QString& name);
  /// The menu key was pressed, and nothing had a menu for it.
  void menuKeyUnused();

private:
  friend class PageHost;
  friend SharedSingleton;

  Pages();

  void attach(QQuickItem* host);
  void detach();
  bool handleKey(const QKeyEvent& event);
  bool move(Way way, bool isRepeat);
  void enterToast(bool inside);

  Page* make(const QString& name, const QVariantMap& properties, bool isRoot);
  void insert(Page* page, Page* above);
  void remove(Page* page);
  void arrange();
  void hideWhatIsCovered();
  Page* keyHolder() const;

  QHash<QString, QUrl> _files;
  QHash<QString, QQmlComponent*> _components;
  QQuickItem* _host = nullptr;
  std::vector<Page*> _stack;
  QPointer<Page> _toast;
  bool _inToast = false;
};
