#pragma once

#include "base/json.h"
#include "base/waiting.h"

#include <QHash>
#include <QMap>
#include <QVariant>

/// Small values by key. Reads and writes act on memory at once; a read of the wrong type finds
/// nothing. By itself it keeps nothing: `DurablePrefsStore` adds the file. Interface thread only.
class Preferences {
public:
  using Values = QMap<QString, QVariant>;

  Preferences() = default;
  virtual ~Preferences() = default;
  Q_DISABLE_COPY_MOVE(Preferences)

  bool contains(const QString& key) const { return _values.contains(key); }
  QStringList keys(const QString& prefix = {}) const;

  std::optional<QString> text(const QString& key) const { return read<QString>(key); }
  std::optional<bool> flag(const QString& key) const { return read<bool>(key); }
  std::optional<qint64> integer(const QString& key) const { return read<qint64>(key); }
  /// The text under the key, decoded; null when there is none or it isn't JSON.
  Json json(const QString& key) const;

  void setText(const QString& key, const QString& value) { set(key, value); }
  void setFlag(const QString& key, bool value) { set(key, value); }
  void setInteger(const QString& key, qint64 value) { set(key, value); }
  void setJson(const QString& key, const Json& value) { set(key, json::dump(value)); }
  /// Like `setJson`, but an empty array or object removes the key.
  void setJsonOrRemove(const QString& key, const Json& value);
  void remove(const QString& key) { set(key, {}); }
  /// Puts back what `text` answered earlier.
  void restoreText(const QString& key, const std::optional<QString>& value);

  /// Grows with every change: tells a cache whether it is still good.
  quint64 revision() const { return _revision; }
  quint64 revision(const QString& key) const { return _revisions.value(key); }

  virtual QCoro::Task<> load() { co_return; }
  /// Writes without further delay. True once every change made so far is on the disk.
  virtual QCoro::Task<bool> flush() { co_return true; }

protected:
  virtual void changed(const QString& /*key*/) {}
  const Values& values() const { return _values; }
  /// Takes stored values, without calling `changed`.
  void adopt(const Values& values);

private:
  template <class T> std::optional<T> read(const QString& key) const {
    const QVariant value = _values.value(key);
    if (value.metaType() != QMetaType::fromType<T>()) return std::nullopt;
    return value.value<T>();
  }
  void set(const QString& key, const QVariant& value);

  Values _values;
  QHash<QString, quint64> _revisions;
  quint64 _revision = 0;
};
