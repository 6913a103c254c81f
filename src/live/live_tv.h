#pragma once

#include "guide/grid/epg_grid.h"
#include "live/categories/category_menus.h"
#include "live/channel_opener.h"
#include "live/channels/channel_menu.h"
#include "live/channels/typed_number.h"
#include "live/preview/focused_channel.h"

#include <QQmlParserStatus>

/// The spine of the live section, for the source and the profile that are current when it is made.
/// It knows which category and which view are chosen, and connects the parts that do the work.
class LiveTv : public QObject, public QQmlParserStatus {
  Q_OBJECT
  QML_ELEMENT
  Q_INTERFACES(QQmlParserStatus)
  /// The shell shows this section.
  Q_PROPERTY(bool active READ isActive WRITE setActive NOTIFY changed)
  Q_PROPERTY(View view READ view NOTIFY changed)
  /// The user has entered a category: its channels have the whole width.
  Q_PROPERTY(bool browsingChannels READ isBrowsingChannels NOTIFY changed)
  Q_PROPERTY(bool offersGuide READ offersGuide CONSTANT)
  Q_PROPERTY(LiveCategories* categories READ categories CONSTANT)
  Q_PROPERTY(ChannelList* channels READ channels CONSTANT)
  Q_PROPERTY(FocusedChannel* focused READ focused CONSTANT)
  Q_PROPERTY(LivePreview* preview READ preview CONSTANT)
  Q_PROPERTY(ChannelOpener* opener READ opener CONSTANT)
  Q_PROPERTY(TypedChannelNumber* number READ number CONSTANT)
  Q_PROPERTY(EpgGrid* grid READ grid CONSTANT)

public:
  enum View { List, Mosaic, Guide };
  Q_ENUM(View)

  explicit LiveTv(QObject* parent = nullptr);
  void classBegin() override {}
  void componentComplete() override;

  // The entries of the category column, by their keys.
  Q_INVOKABLE void choose(const QString& key);
  Q_INVOKABLE void showCategoryMenu(const QString& key);
  /// Shows a category without entering it or moving the focus.
  void select(const QString& key);
  Q_INVOKABLE void retry();
  /// From the channels to the categories; false when those are shown already.
  Q_INVOKABLE bool returnToCategories();

  // The visible channels, by their places.
  Q_INVOKABLE void focusChannel(int row);
  /// No channel has the focus any longer.
  Q_INVOKABLE void leaveChannels();
  Q_INVOKABLE void play(int row);
  Q_INVOKABLE void showCatchup(int row);
  Q_INVOKABLE void showChannelMenu(int row);
  Q_INVOKABLE void toggleFavorite(int row);

  Q_INVOKABLE void toggleMosaic();
  Q_INVOKABLE void toggleGuide();
  /// Whether the section may move the focus now.
  Q_INVOKABLE bool canHandoff();

  bool isActive() const { return _active; }
  void setActive(bool active);
  View view() const;
  bool isBrowsingChannels() const;
  bool offersGuide() const { return _source.describesTitles(); }
  LiveCategories* categories() { return &_categories; }
  ChannelList* channels() { return &_channels; }
  FocusedChannel* focused() { return &_focused; }
  LivePreview* preview() { return &_preview; }
  ChannelOpener* opener() { return &_opener; }
  TypedChannelNumber* number() { return &_number; }
  EpgGrid* grid() { return &_grid; }

signals:
  void changed();
  void categoryFocusWanted(const QString& key);
  /// As soon as the channels are there.
  void channelFocusWanted(int row);

private:
  void connectCategories();
  void connectPlaying();
  void selectInitial();
  void askAgain();
  void openGrid();
  void followStore();
  void followVisibility(bool visible);
  std::optional<MediaItem> channelAt(int row) const;

  Source _source;
  SectionGate _gate{*this};
  LiveMemory _memory{_source.id};
  PlaybackVisibility _visibility;
  LiveCategories _categories{_source, _gate};
  ChannelList _channels{_source, _categories, _gate};
  FocusedChannel _focused{_gate};
  LivePreview _preview{_source};
  ChannelOpener _opener{{_source, _memory, _categories, _channels, _visibility, _preview, _gate}};
  TypedChannelNumber _number;
  EpgGrid _grid;
  CategoryMenus _categoryMenus{*this};
  ChannelMenu _channelMenu{*this};

  enum class Selection { None, Automatic, ByUser };
  Selection _selection = Selection::None;
  bool _active = true;
  bool _entered = false;
  bool _guideMode = false;
};
