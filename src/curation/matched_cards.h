#pragma once

#include "base/cache.h"
#include "catalog/catalog_import.h"
#include "store/audience.h"
#include "ui/texts/i18n.h"

/// Remembers what was looked for in the stored catalogs, for as long as the same search would find
/// the same: until a catalog is written, or the audience or its language changes.
template <class Value> class MatchedCards {
public:
  explicit MatchedCards(typename Cache<QString, Value>::Rule rule) : _cache(32, std::move(rule)) {}

  template <class Start>
  QCoro::Task<Value> get(const QString& key, const Audience& audience, Start&& start) {
    const Grounds grounds{audience, CatalogImport::get().written(), I18n::lang()};
    if (std::exchange(_grounds, grounds) != grounds) _cache.clear();
    return _cache.get(key, std::forward<Start>(start));
  }

private:
  using Grounds = std::tuple<Audience, int, AppLang>;

  Cache<QString, Value> _cache;
  std::optional<Grounds> _grounds;
};
