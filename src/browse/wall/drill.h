#pragma once

#include "base/clock.h"
#include "catalog/catalog_values.h"
#include "ui/lists/rows_model.h"

/// What the user has narrowed the catalog down to. As it is made, nothing: the rows are shown.
struct DrillChoices {
  std::optional<QString> catId{};
  bool showAll = false;
  QString query{};
  std::optional<Cards> aiResults{};   ///< stand in for all that the other choices would find
  std::optional<CatalogOrder> sort{}; ///< none for the usual one
  int minYear = 0;
  int minRating = 0; ///< out of ten, as the cards show ratings
  bool unseenOnly = false;

  bool showGrid() const { return *this != DrillChoices(); }
  bool operator==(const DrillChoices&) const = default;
};

/// A sort or a filter that OK takes away.
struct FilterChip {
  Q_GADGET
  Q_PROPERTY(QString text MEMBER text)

public:
  enum Of { Sort, Year, Rating };

  int of = Sort;
  QString text;

  bool operator==(const FilterChip&) const = default;
};

/// The one writer of a section's `DrillChoices`, with its search bar and its chips.
class Drill : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of a controller")
  Q_PROPERTY(bool showGrid READ showGrid NOTIFY changed)
  Q_PROPERTY(bool searching READ isSearching NOTIFY changed)
  Q_PROPERTY(QString queryText READ queryText NOTIFY changed)
  Q_PROPERTY(bool filtersActive READ hasFilters NOTIFY changed)
  Q_PROPERTY(RowsModelBase* chips READ chips CONSTANT)

public:
  static constexpr Millis typingPause{250};

  explicit Drill(QObject* parent = nullptr);

  /// Starts afresh with these choices, and without the search bar.
  void reset(DrillChoices choices = {});
  void change(const std::function<void(DrillChoices&)>& edit);

  Q_INVOKABLE void openSearch();
  /// The text counts after a pause in the typing.
  Q_INVOKABLE void type(const QString& text);
  /// Doesn't wait for that pause.
  Q_INVOKABLE void takeTypedText();
  Q_INVOKABLE void closeSearch();
  Q_INVOKABLE void removeChip(int row);

  const DrillChoices& choices() const { return _choices; }
  bool showGrid() const { return _choices.showGrid(); }
  bool isSearching() const { return _searchOpen; }
  QString queryText() const { return _queryText; }
  bool hasFilters() const { return _chips.count() > 0 || _choices.unseenOnly; }
  RowsModelBase* chips() { return &_chips; }

signals:
  /// Comes before `changed`, so that the wall is ready when it is shown.
  void choicesChanged();
  void changed();

private:
  void dropSearch();
  void showChips();

  DrillChoices _choices;
  bool _searchOpen = false;
  QString _queryText;
  Timer _searchDebounce;
  RowsModel<FilterChip, &FilterChip::of> _chips{this};
};

struct WallSort {
  std::optional<CatalogOrder> order;
  QString label;
};
/// Those that the wall offers, the usual one first.
QList<WallSort> wallSorts();
/// "★ 7+"
QString ratingLabel(int minRating);
