#pragma once

#include "backdrop/immersive_focus.h"
#include "home/home_header.h"
#include "home/home_rows.h"
#include "resume/resumable.h"

/// The home of one source and one profile. Its first frame needs only the store; the other rows
/// join as their answers come.
class HomeSection : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(RowsModelBase* rows READ rows CONSTANT)
  Q_PROPERTY(HomeHeader* header READ header CONSTANT)
  /// The panel and the backdrop follow the focus; else a carousel may head the rows.
  Q_PROPERTY(bool immersive READ isImmersive NOTIFY looksChanged)
  Q_PROPERTY(qreal posterScale READ posterScale NOTIFY looksChanged)
  /// The source's titles are being fetched for the first time, which takes a portal minutes.
  Q_PROPERTY(bool importing READ isImporting NOTIFY importingChanged)

public:
  explicit HomeSection(QObject* parent = nullptr);
  ~HomeSection() override;

  RowsModelBase* rows() { return _rows.model(); }
  HomeHeader* header() { return &_header; }
  bool isImmersive() const;
  qreal posterScale() const;
  bool isImporting() const { return _importing; }

  /// Where the continue row lies; -1 without one.
  Q_INVOKABLE int continueIndex() const { return _rows.indexOf("continue"); }

  /// For the view, once it is complete: its `ImmersiveFocus` must stand.
  Q_INVOKABLE void start();

signals:
  void looksChanged();
  void importingChanged();
  void rowsAboutToChange();
  /// A portal's catalog fills step by step, and has some more titles.
  void catalogGrown();
  void sectionWanted(const QString& name);

private:
  void follow();
  void refresh();
  void updateSubject();
  bool belongsToCard(const ImmersiveFocus& scope, bool hasWatched);
  /// On one of the home's tiles of that sort, also while a film's page lies above them.
  bool isFocusOn(const QString& sort);
  void reload();
  void followImport();
  /// On a title that "Recently added" may lose, or on the panel's button for it.
  bool isAmongNewest();
  QCoro::Task<> completeCatalogs(Source source);
  void resumeRequestedTitle();

  QList<WatchEntry> _resumable;
  std::optional<ListReminder::Nudge> _nudge;
  MediaItem _suggested; ///< what the panel invited to while nothing had been begun
  qint64 _lastWatchedAt = 0;
  HomeFeeds _feeds{this};
  HomeActions _actions{this};
  HomeRows _rows{this};
  HomeHeader _header{this};
  SectionGate _gate{*this};
  Timer _nudgeTimer;
  Timer _growth;
  Turn _life;
  bool _importing = false;
  bool _owesNewest = false; ///< the newest titles come once the viewer has left the older ones
};
