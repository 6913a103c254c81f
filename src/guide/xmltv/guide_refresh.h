#pragma once

#include "guide/xmltv/xmltv_guide.h"

/// Keeps the current source's XMLTV guide up to date for as long as it lives. While somebody is
/// watching it only fetches one that is missing or older than a day. The first look comes 45 s
/// after its start, or after another source has become current.
class GuideRefresh : public QObject {
public:
  struct Options {
    bool background = false; ///< a player that opens stops the download
    bool force = false;
  };

  GuideRefresh();
  /// False while it looks, and while there is no source.
  bool isWaiting() const { return _timer.isActive(); }

  /// None when the source has no guide address, or no channels.
  static QCoro::Task<XmltvGuide::Outcome> run(Source source, Options options);
  /// The address that the user has set, else the one that a playlist names; may be empty.
  static QCoro::Task<Result<QString>> urlFor(Source source);

private:
  void schedule(Millis after);
  QCoro::Task<> tick();

  Timer _timer;
  QString _sourceId; ///< the one that the next look is meant for
  Turn _ticks;
  std::optional<Millis> _failedAt; ///< beside a player, unless a later try went well
};
