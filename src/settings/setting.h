#pragma once

// The words in which the settings screen's table is written.

#include "store/setting_keys.h"

#include <QObject>
#include <functional>

/// What is seen of one line.
struct SettingRow {
  Q_GADGET
  Q_PROPERTY(QString key MEMBER key)
  Q_PROPERTY(QString kind MEMBER kind)
  Q_PROPERTY(QString text MEMBER text)
  Q_PROPERTY(QString subtitle MEMBER subtitle)
  Q_PROPERTY(QString value MEMBER value)
  Q_PROPERTY(bool checked MEMBER checked)

public:
  QString key;  ///< tells lines apart, in every language
  QString kind; ///< "heading", "switch", "opens", "info", "palettes", "source", "account", "beta"
  QString text;
  QString subtitle;
  QString value;
  bool checked = false;

  bool operator==(const SettingRow&) const = default;
};

/// One line as it is now, and what OK does on it. The table is made anew at every change.
struct Setting {
  struct Words {
    QString text;
    QString subtitle;
  };
  struct Option {
    Json value;
    QString text;
  };
  using Options = std::vector<Option>;

  SettingRow row;
  std::function<void()> activate;

  static Setting heading(const QString& key, const QString& text);
  static Setting info(const QString& key, const Words& words, const QString& value = {});
  static Setting action(const QString& key, const Words& words, std::function<void()> action);
  static Setting palettes();
  /// The state of a subscription, which the view asks the provider for.
  static Setting sourceSummary(const QString& sourceId);

  /// For a stored setting.
  static Setting toggle(const setting::Key<bool>& key, const Words& words);
  template <class T>
  static Setting choice(const setting::Key<T>& key, const Words& words, const Options& options) {
    return storedChoice(key.name, words, options, key.absent);
  }

  /// OK asks for the text. A secret one is never shown.
  static Setting text(const setting::Key<QString>& key, const Words& words);

  /// For a value that is kept in some other way.
  static Setting toggle(const QString& key, const Words& words, bool isOn,
                        std::function<void(bool)> store);
  static Setting choice(const QString& key, const Words& words, const Options& options,
                        const Json& current, std::function<void(const Json&)> store);

private:
  static Setting storedChoice(const QString& key, const Words& words, const Options& options,
                              const Json& absent);
};

using SettingList = QList<Setting>;
