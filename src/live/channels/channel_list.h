#pragma once

#include "base/clock.h"
#include "base/retry_pauses.h"
#include "live/categories/live_categories.h"
#include "live/channels/country_filter.h"

/// A channel as its row or tile shows it. Its number is its place in the list.
struct ChannelEntry {
  Q_GADGET
  Q_PROPERTY(QString channelId MEMBER id)
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(QString providerName MEMBER providerName)
  Q_PROPERTY(QString cover MEMBER cover)
  Q_PROPERTY(bool hasArchive MEMBER hasArchive)
  Q_PROPERTY(bool isFavorite MEMBER isFavorite)
public:
  QString id;
  QString name;
  QString providerName; ///< finds the logo
  QString cover;
  bool hasArchive = false;
  bool isFavorite = false;

  bool operator==(const ChannelEntry&) const = default;
};

/// The channels of the selected category, and those of them that search and country leave visible.
/// Lists, numbers, zapping and the guide all take `visible()`, so none shows what another refuses.
class ChannelList : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of LiveTv")
  Q_PROPERTY(RowsModelBase* rows READ rows CONSTANT)
  Q_PROPERTY(CountryFilter* countries READ countries CONSTANT)
  Q_PROPERTY(QString category READ category NOTIFY changed)
  Q_PROPERTY(bool isFavorites READ isFavorites NOTIFY changed)
  Q_PROPERTY(bool loading READ isLoading NOTIFY changed)
  /// Why there are no channels; empty when nothing has failed.
  Q_PROPERTY(QString error READ error NOTIFY changed)
  /// The category has channels, visible or not.
  Q_PROPERTY(bool hasChannels READ hasChannels NOTIFY changed)
  /// The source has channels, perhaps, but not one for this child.
  Q_PROPERTY(bool closedToChild READ isClosedToChild NOTIFY changed)
  /// Some channel of the category has an archive.
  Q_PROPERTY(bool hasReplays READ hasReplays NOTIFY changed)
  /// As typed. It filters once the typing pauses.
  Q_PROPERTY(QString searchText READ searchText WRITE setSearchText NOTIFY searchTextChanged)

public:
  static constexpr Millis searchPause{250};

  ChannelList(const Source& source, const LiveCategories& categories, SectionGate& gate);

  /// Empties list and search, then shows the category: as cached at once, as it is when that comes.
  void open(const QString& categoryKey);
  /// Waits for a category to be opened.
  void showLoading();
  /// Where that may pass, `retryDue` follows.
  void showFailure(const Failure& failure);
  /// Asks again for the category, and leaves on the screen what is there until the answer comes.
  void reload() { detach(load()); }
  void removeIf(const std::function<bool(const MediaItem&)>& leaves);
  /// From one visible place to another, which is brought into the list's range.
  Q_INVOKABLE void moveFavorite(int from, int to);

  const QList<MediaItem>& visible() const { return _visible; }
  /// Among the visible ones; -1 when it is not.
  int placeOf(const QString& channelId) const { return _rows.indexOf(channelId); }

  RowsModelBase* rows() { return &_rows; }
  CountryFilter* countries() { return &_countries; }
  const QString& category() const { return _category; }
  bool isFavorites() const { return _category == CategoryKey::favorites; }
  bool isLoading() const { return _loading; }
  QString error() const;
  bool hasFailed() const { return _failure.has_value(); }
  bool hasChannels() const { return !_lineup.channels.isEmpty(); }
  bool isClosedToChild() const {
    return _category == CategoryKey::all && !hasChannels() && _categories.audience().isKids();
  }
  bool hasReplays() const { return _hasReplays; }
  const QString& searchText() const { return _searchText; }
  void setSearchText(const QString& text);

signals:
  void changed();
  void searchTextChanged();
  void visibleChanged();
  /// Another search or country: the list is to be read from its top.
  void refiltered();
  /// Some time after a failure.
  void retryDue();

private:
  /// The visible channels with their rows.
  struct Sight {
    QList<MediaItem> channels;
    std::vector<ChannelEntry> rows;
  };
  /// All that decides the sight, as values: a worker can make that of a long list.
  struct Viewpoint {
    Lineup lineup;
    QString query;
    QString country;
    ChannelPrefs::Names customNames;
    QSet<QString> favoriteIds;
    bool keepsOrder = false; ///< as one moves favourites; else the best match is the first

    Sight sight() const;
    QList<MediaItem> found(const QList<MediaItem>& channels) const;
  };

  QCoro::Task<> load();
  LineupRules rules() const;
  QCoro::Task<Lineup> sift(QList<MediaItem> channels) const;
  void show(Lineup lineup);
  QCoro::Task<> refilter();
  Viewpoint viewpoint() const;
  void showVisible();
  void showSight(Sight sight);
  void followStore();
  void followArrangements();
  /// Changes the rows whose hearts are no longer those `shown`.
  void showHearts(const QSet<QString>& shown);

  const Source& _source;
  const LiveCategories& _categories;
  QString _category = CategoryKey::favorites;
  bool _loading = true;
  std::optional<Failure> _failure;
  RetryPauses _retryPauses;
  Timer _retryTimer;
  Lineup _lineup;
  bool _hasReplays = false;
  QList<MediaItem> _visible;

  QString _searchText;
  QString _query;
  Timer _searchTimer;
  CountryFilter _countries;

  // What the rows were made with.
  ChannelPrefs::Names _customNames;
  QSet<QString> _favoriteIds;

  RowsModel<ChannelEntry, &ChannelEntry::id> _rows{this};
  Turn _selection;
  Turn _showing;
};
