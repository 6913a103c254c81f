#pragma once

#include "playback/failure/failure_texts.h"
#include "playback/failure/rescue.h"
#include "playback/opening/open_reports.h"

#include <QObject>

/// What the viewer is told when a playback doesn't start or breaks down, and the way out through
/// another source.
class PlaybackTrouble : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of a Playback")
  /// Of the error screen.
  Q_PROPERTY(QString title READ title NOTIFY changed)
  Q_PROPERTY(QString detail READ detail NOTIFY changed)
  /// The engine's last error, without addresses, where nothing better is known; else empty.
  Q_PROPERTY(QString lastError READ lastError NOTIFY changed)
  /// The name of another source that has this film; empty without one.
  Q_PROPERTY(QString rescueName READ rescueName NOTIFY changed)
  /// Names the button that ends our own recording or cast, where that has the account's last line.
  Q_PROPERTY(QString takeLineText READ takeLineText NOTIFY changed)

public:
  enum class Cause { OpenFailed, LiveLost, LineLost, CutShort, PictureDead, Notice };

  PlaybackTrouble(const PlaybackState& state, const StreamOpener& opener,
                  const OpenReports& reports);

  /// Asks the panel how many connections the account has.
  QCoro::Task<> checkConnections(bool carried);
  /// Asks the provider whether it still lets the account in, which explains all else. An answer
  /// that takes long comes to the error screen later.
  QCoro::Task<> learnStanding();
  /// As it has said just now.
  bool isLockedOut() const;
  bool hasExpired() const { return _standing == Connection::Expired; }
  /// The error screen comes up. The first time, the other sources are searched.
  void raise(Cause cause);
  /// Drops the answers that are still to come.
  void cancel() { _life.end(); }

  QString title() const { return text().title; }
  QString detail() const { return text().detail; }
  QString lastError() const;
  QString rescueName() const;
  /// Other screens filled the account at the start, and nothing has played since.
  std::optional<AccountConnections> connFull() const;

  QString takeLineText() const;

  Q_INVOKABLE void playRescue();
  Q_INVOKABLE void takeLine();

signals:
  void changed();
  /// This is to replace the playback.
  void rescueReady(const PlayRequest& request);
  void notice(const QString& text);
  /// The next try gets the line.
  void lineFreed();

private:
  FailureText text() const;
  void compareConnections();
  QCoro::Task<> askStanding();
  std::optional<LineClaim> lineHolder() const;
  QCoro::Task<> searchRescue(PlayRequest failed);
  QCoro::Task<> resolveRescue(Rescue rescue);

  const PlaybackState& _state;
  const StreamOpener& _opener;
  const OpenReports& _reports;
  Cause _cause = Cause::OpenFailed;
  std::optional<AccountConnections> _connections; ///< as the panel told them
  std::optional<AccountConnections> _connFull;
  Connection _standing = Connection::Works;
  std::optional<Millis> _standingToldAt;
  SingleFlight<> _askingStanding;
  bool _rescueSearched = false;
  std::optional<Rescue> _rescue;
  SingleFlight<> _resolving;
  Turn _life;
};
