/*
 * Single writes all end in `set`, which ignores an equal value, moves the revisions on and calls
 * `changed`; `adopt` swaps the whole map.
 */
#include "store/preferences.h"

QStringList Preferences::keys(const QString& prefix) const {
  QStringList found;
  // The map is sorted, so the matching keys are neighbours.
  for (auto at = _values.lowerBound(prefix); at != _values.end() && at.key().startsWith(prefix);
       ++at)
    found << at.key();
  return found;
}

Json Preferences::json(const QString& key) const {
  const auto stored = text(key);
  return stored ? json::parse(*stored).value_or(Json()) : Json();
}

void Preferences::setJsonOrRemove(const QString& key, const Json& value) {
  if (value.empty())
    remove(key);
  else
    setJson(key, value);
}

void Preferences::restoreText(const QString& key, const std::optional<QString>& value) {
  set(key, value ? QVariant(*value) : QVariant());
}

void Preferences::adopt(const Values& values) {
  ++_revision;
  // Keys that vanish count too, or a cache of one would look current.
  for (const QString& key : _values.keys() + values.keys()) _revisions[key] = _revision;
  _values = values;
}

void Preferences::set(const QString& key, const QVariant& value) {
  const QVariant old = _values.value(key);
  // The type counts as well, since `read` accepts only the exact one.
  if (old.metaType() == value.metaType() && old == value) return;
  if (value.isValid())
    _values.insert(key, value);
  else
    _values.remove(key);
  _revisions[key] = ++_revision;
  changed(key);
}
