#pragma once

#include "catalog/catalog_values.h"
#include "store/credential_marks.h"

/// Keeps a source's login out of stored cards, where it could stand in covers and in the addresses
/// among the raw fields. Made on the interface thread; then a value for any thread.
class CardMarks {
public:
  /// Changes nothing when the household has no such source.
  explicit CardMarks(const QString& sourceId);

  const CredentialMarks& marks() const { return _marks; }
  void hide(VariantGroup& card) const;

  MediaItem filled(MediaItem item) const;
  QString filled(const QString& address) const { return _marks.fill(address); }
  VariantGroup filled(VariantGroup card) const;
  Saga filled(Saga saga) const;
  CuratedRows filled(CuratedRows rows) const;
  template <class T> std::optional<T> filled(std::optional<T> maybe) const {
    if (maybe) maybe = filled(std::move(*maybe));
    return maybe;
  }
  template <class T> QList<T> filled(QList<T> list) const {
    for (T& each : list) each = filled(std::move(each));
    return list;
  }

private:
  MediaItem hidden(MediaItem item) const;

  CredentialMarks _marks;
};
