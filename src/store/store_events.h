#pragma once

#include "base/clock.h"
#include "store/hooks.h"
#include "store/source.h"

#include <QObject>

/// How the store's modules tell the rest of the program, and each other, what has changed.
class StoreEvents : public QObject {
  Q_OBJECT

public:
  /// Asks for `changed`: once for all calls of this turn of the event loop.
  void notifyListeners();
  /// For a player that closes. Progress is saved silently; this tells it when the page has gone.
  void notifyAfterPlayback();
  /// `notifyListeners`, and a push to the cloud copy.
  void notifyAndPush(Push when = Push::Soon);
  void push(Push when = Push::Soon);

signals:
  /// Something that screens show has changed. Comes after the changing code has returned.
  void changed();

  // These come at once.
  void settingChanged(const QString& key);
  /// Another profile or none is current, or the current one was edited.
  void currentProfileChanged();
  /// Whoever keeps files for the source removes them.
  void sourceRemoved(const Source& source);
  /// Zapping doesn't raise `changed`.
  void recentChannelsChanged();
  /// `DisplayState::look` has changed.
  void lookChanged();

private:
  bool _isScheduled = false;
  Timer _afterPlayback;
};
