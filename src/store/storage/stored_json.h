#pragma once

// Small steps that the readers and writers of stored JSON share.

#include "base/json.h"

namespace Stored {

/// A number cut to a whole one. Unlike `json::integer`, none for a text.
inline std::optional<qint64> whole(const Json& value) {
  return value.is_number() ? json::integer(value) : std::nullopt;
}

/// The elements of an array that `T::fromJson` accepts, in their order.
template <class T> QList<T> listOf(const Json& array) {
  QList<T> list;
  for (const Json& element : json::array(array))
    if (auto value = T::fromJson(element)) list << std::move(*value);
  return list;
}

template <class T> Json arrayOf(const QList<T>& list) {
  Json array = Json::array();
  for (const T& value : list) array.push_back(value.toJson());
  return array;
}

/// Adds a member that is known to be new, without the search that makes large objects slow.
inline void append(Json& object, const QString& key, Json value) {
  object.get_ref<Json::object_t&>().emplace_back(key.toStdString(), std::move(value));
}

/// A copy of `object` with the member set; null and an empty object take the member out.
inline Json with(const Json& object, const QString& key, Json value) {
  Json copy = json::object(object);
  if (value.is_null() || (value.is_object() && value.empty()))
    copy.erase(key.toStdString());
  else
    copy[key.toStdString()] = std::move(value);
  return copy;
}

/// Like `with`, but the member becomes the last, and the first ones give way beyond `most`.
inline Json withNewest(const Json& object, const QString& key, Json value, size_t most) {
  Json copy = with(with(object, key, nullptr), key, std::move(value));
  while (copy.size() > most) copy.erase(copy.begin());
  return copy;
}

} // namespace Stored
