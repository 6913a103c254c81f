#pragma once

#include "store/parental/parental_filter.h"
#include "store/records.h"

#include <QHash>
#include <QSet>

#include <array>

/// Who is looking: the profile's rules, and the categories that the household has hidden in each of
/// its sources. Every query for cards or channels takes one. What was kept from earlier ones
/// (favourites, lists, history) goes through `Remembered` instead: its categories may have changed.
/// A value: it can go to another thread, and doesn't follow later changes
/// (`StoreEvents::audienceChanged`).
///
/// A child gets no title whose name or category is unfit for it, and a channel only if its category
/// is open. A profile with an age limit gets nothing that is for adults. For both, categories that
/// are late, missing or unknown open nothing. The catalog's queries know their categories
/// themselves; for any other list see `knowing`.
class Audience {
public:
  /// What is hidden of one source, by the keys of `CategoryPrefs`.
  struct Hidden {
    bool byName = false;
    std::array<QStringList, 3> keys; ///< by `MediaKind`
    bool operator==(const Hidden&) const = default;
  };

  Audience(ParentalFilter rules, QString sourceId, QHash<QString, Hidden> hiddenBySource = {});

  /// Whoever is watching now, in the current source. Interface thread only.
  static Audience current();
  /// For work whose result nobody is shown: imports, tests of a source, the guide's matching.
  static Audience unrestricted();

  /// The same viewer in another source.
  [[nodiscard]] Audience in(const QString& sourceId) const;
  /// The same, knowing these to be the source's categories of that kind, by the provider's names.
  [[nodiscard]] Audience knowing(MediaKind kind, const QList<Category>& categories) const;
  /// The rules alone: for what the viewer asks for by name, such as a favourite.
  [[nodiscard]] Audience includingHidden() const;

  bool isKids() const { return _rules.isKids(); }
  /// Whether the categories decide what the viewer gets: a child, or a profile with an age limit.
  bool isRestricted() const { return _rules.isRestricted(); }
  /// Whether `knowing` would change any answer about that kind.
  bool needsCategories(MediaKind kind) const;

  /// A title, or a search query.
  bool allows(const QString& text) const { return _rules.allowed(text); }
  bool allows(const MediaItem& item) const;

  bool hides(const MediaItem& item) const;

  /// Those of a provider's whole list that are shown to the viewer, by the provider's names. The
  /// ones for adults never are.
  [[nodiscard]] QList<Category> permitted(QList<Category> listed) const;
  /// What the rules allow: for the content of a chosen category.
  template <class T> [[nodiscard]] QList<T> permitted(QList<T> all) const {
    all.removeIf([this](const T& each) { return !allows(each); });
    return all;
  }
  /// Neither what lies in hidden categories: for what the program offers (rows, search, "all").
  template <class T> [[nodiscard]] QList<T> visible(QList<T> all) const {
    all.removeIf([this](const T& each) { return !allows(each) || hides(each); });
    return all;
  }

  /// A playlist's are known by name: without `knowing` it has none.
  const QSet<QString>& hiddenCategoryIds(MediaKind kind) const { return of(kind).hidden; }
  // For who is restricted. A category of films that is fit but not offered has no row of its own,
  // and keeps none of its titles back.
  const QSet<QString>& offeredCategoryIds(MediaKind kind) const { return of(kind).offered; }
  const QSet<QString>& fitCategoryIds(MediaKind kind) const { return of(kind).fit; }

  bool operator==(const Audience&) const = default;

private:
  struct CategoryIds {
    bool areKnown = false;
    QSet<QString> offered;
    QSet<QString> fit;
    QSet<QString> forbidden; ///< also for titles of one that is merely fit
    QSet<QString> adult;     ///< also for titles of an offered one
    QSet<QString> hidden;
    bool operator==(const CategoryIds&) const = default;
  };
  const CategoryIds& of(MediaKind kind) const { return _ids[size_t(kind)]; }

  ParentalFilter _rules;
  QString _sourceId;
  QHash<QString, Hidden> _hiddenBySource;
  std::array<CategoryIds, 3> _ids;
};
