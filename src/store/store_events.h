#pragma once

#include "base/clock.h"
#include "base/waiting.h"
#include "media/media_item.h"
#include "store/source.h"

#include <QObject>

/// When the account's cloud copy should hear of a change.
enum class Push { Soon, Now };

/// The parts of the store that have a signal of their own.
enum class Topic {
  Favorites = 1,
  History = 2,
  Lists = 4,
  Arrangements = 8,
  Audience = 16,
  Settings = 32,
  Sources = 64,
  /// Whose data are meant has changed: another source or profile.
  All = 127,
};
Q_DECLARE_FLAGS(Topics, Topic)
Q_DECLARE_OPERATORS_FOR_FLAGS(Topics)

/// How the store's modules tell the rest of the program, and each other, what has changed.
class StoreEvents : public QObject {
  Q_OBJECT

public:
  /// Asks for `changed` and for the topics' signals: once for all calls of this turn of the event
  /// loop.
  void notifyListeners(Topics topics = {});
  /// For a player that closes. Progress is saved silently; this tells it when the page has gone.
  void notifyAfterPlayback();
  /// `notifyListeners`, and a push to the cloud copy.
  void notifyAndPush(Topics topics, Push when = Push::Soon);
  void push(Push when = Push::Soon);

signals:
  // These come after the changing code has returned. A section follows them through a
  // `SectionGate`.

  /// Anything that screens show, the following included.
  void changed();
  /// Also the order of the favourite channels.
  void favoritesChanged();
  /// Also offers of next episodes, and seen marks.
  void historyChanged();
  void listsChanged();
  /// Hidden, renamed or moved categories and channels; groups of channels.
  void arrangementsChanged();
  /// `Audience::current` may be another.
  void audienceChanged();
  /// Any setting that belongs to none of the above.
  void settingsChanged();
  /// The list of sources, the current one, or `SourceList::resyncCount`.
  void sourcesChanged();

  // These come at once.
  void settingChanged(const QString& key);
  /// Another profile or none is current, or the current one was edited.
  void currentProfileChanged();
  /// Here or on another device. What only this profile had goes.
  void profileRemoved(const QString& id);
  /// Whoever keeps files for the source removes them.
  void sourceRemoved(const Source& source);
  /// Zapping doesn't raise `changed`.
  void recentChannelsChanged();
  /// `DisplayState::look` has changed.
  void lookChanged();
  /// Data that travel between devices have changed.
  void pushWanted(Push when);
  /// A backup or another account has changed the preferences: whoever keeps a copy reads it anew.
  void dataReplaced();

private:
  void tellListeners();

  std::optional<Topics> _due;
  Timer _afterPlayback;
};
