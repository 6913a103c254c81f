#pragma once

#include "playback/opening/open_failure.h"
#include "playback/state/playback_state.h"

/// Gets a title's stream to its first position: tries its addresses one after the other, each under
/// a time-out, and decides after every failure what comes next.
class StreamOpener {
public:
  struct Callbacks {
    /// Ends the previous attempt and begins one; gives the position to start at.
    std::function<std::optional<double>()> beginAttempt;
    /// The provider has given the title another address.
    std::function<void(const QString& url)> renewed;
    /// Nothing is left to try. The engine has been stopped.
    std::function<void(bool timeout)> gaveUp;
    /// The viewer has been told of a long wait: it may last while the cache grows.
    std::function<bool()> holdLonger;
    // For `EngineStream`.
    std::function<QCoro::Task<std::optional<Millis>>(StreamReport cut)> takeUp;
    std::function<QCoro::Task<>(qint64 from)> beforeAgain;
  };
  /// What is known about why the opens since the last retry failed.
  struct Trouble {
    QString lastError;  ///< may hold addresses
    QString httpStatus; ///< of the provider's own address, not of those that were guessed
    bool emptyReply = false;
    bool badCertificate = false;
  };

  StreamOpener(const PlaybackState& state, Callbacks callbacks);

  /// Opens the address that has played, or else the first one.
  void open();
  /// The open has given its first position.
  void succeeded();
  /// Disarms every wait.
  void cancel();
  /// The viewer pressed play: an open that timed out while paused gets its time again.
  void playWanted();
  /// For a retry; one by the viewer also gives the decoder its second chance back.
  void forgetTrouble(bool byViewer);
  void noteError(const QString& text) { _trouble.lastError = text; }

  void onLog(const EngineLogLine& line);
  void onError(const QString& text);
  void onLoadFailed();
  /// The engine plays it from there instead.
  void onMoved(const QString& link);
  /// The next open has the title there, and forgets where it was.
  void moveTo(const QString& link);
  /// The time-out and the patience with errors count from here, not from the wait for the line.
  void onRequestSent();

  const Trouble& trouble() const { return _trouble; }
  /// The last error of the current attempt alone.
  QString attemptError() const { return _policyError; }
  bool videoDecoderFailedLast() const { return _lastErrorPrefix == u"vd"; }
  int candidateCount() const { return int(_cands.size()); }
  int candidateIndex() const { return _candIndex; }
  QString candidate() const { return _cands[_candIndex]; }
  int retryIndex() const { return _retryCand; }
  QString retryCandidate() const { return _cands[_retryCand]; }
  /// That candidate, for a request outside the engine.
  ProviderLink retryLink() const { return linkOf(_retryCand); }
  bool usesRelay() const { return _candIndex == 0 && !_relayUrl.isEmpty(); }

private:
  ProviderLink linkOf(int index) const;
  void openCandidate(int index);
  void askRelay();
  Millis openTimeout() const;
  void armTimeout(Millis after);
  QCoro::Task<> timedOut();
  bool isOpening() const { return _state.accepted && !_state.opened && !_state.failed; }
  /// The address that last played, or else the one that the provider gave.
  bool triesOwnAddress() const { return _candIndex == _retryCand && !usesRelay(); }
  Millis sinceOpen() const { return Clock::steady() - _candOpenedAt; }
  void failed(bool timeout);
  QCoro::Task<> renew(bool timeout);
  bool isWorthTrying(int index, bool afterTimeout) const;
  void giveUp(bool timeout);
  void waitForSlot();
  void reportRetry(int index, const QString& why) const;

  const PlaybackState& _state;
  const Callbacks _callbacks;
  QStringList _cands;
  ProviderLink _ownLink;
  /// It is from another day, and hasn't been asked for anew.
  bool _isKept;
  int _candIndex = 0;
  int _retryCand = 0;
  /// Where one address has played, the others are no better.
  bool _hasPlayed = false;
  Millis _candOpenedAt{};
  QString _relayUrl;
  bool _relayFailed = false;
  /// The seconds that were cached when the open last got more time.
  std::optional<double> _extendedAt;
  /// The current attempt's failure has been acted on.
  bool _failHandled = false;
  bool _slotWaited = false;
  Trouble _trouble;
  QString _policyError;
  QString _lastErrorPrefix;
  OpenFailurePolicy _openPolicy;
  Timer _openTimer;
  /// The step that follows a failure after a pause.
  Timer _nextStepTimer;
};
