#pragma once

#include "base/worker.h"
#include "guide/xmltv/guide_builder.h"

#include <QObject>
#include <unordered_map>

class HttpStream;

/// Keeps one guide file for each source whose programmes come from an XMLTV document, and answers
/// from it. Interface thread only; guide files are read, replaced and removed by one worker, in the
/// order of asking.
class XmltvGuide : public QObject {
  Q_OBJECT

public:
  static constexpr qint64 largestDownload = 400 * 1024 * 1024;

  struct Refresh {
    Source source;
    /// Or several, with commas between them: one guide is made of all. Each is kept as it comes,
    /// and only those that are missing or old are asked for again.
    QString url;
    std::function<QCoro::Task<Result<QList<GuideChannel>>>()> channels;
    /// Downloads even when the stored guide came from that address within the last 12 hours.
    bool force = false;
    /// Asked while the document downloads; false stops it.
    std::function<bool()> keepGoing;
    qint64 mostBytes = largestDownload;
  };
  /// None when the source has no channels. Whatever fails, its programmes stay as they were.
  using Outcome = Result<std::optional<XmltvStatus>>;

  static XmltvGuide& instance();
  static QString dir();

  /// Shares a running refresh from the same address. With another address or `force` it takes the
  /// place of the running one, which fails as `Cancelled`.
  QCoro::Task<Outcome> refresh(Refresh request);
  /// None when no guide is stored.
  QCoro::Task<std::optional<XmltvStatus>> status(const QString& sourceId);
  /// Removes the guide, and cancels a running refresh.
  QCoro::Task<> clear(QString sourceId);

  /// Reads the guide file unless it is in memory. A missing or damaged one is an empty guide.
  QCoro::Task<> ensureLoaded(QString sourceId);
  /// Doesn't wait: an empty guide until it is loaded, which this sets going.
  std::shared_ptr<const StoredGuide> loadedFor(const QString& sourceId);
  /// The first `count` programmes that have not ended.
  QCoro::Task<QList<EpgProgram>> programsFor(QString sourceId, QString channelId, int count);
  QCoro::Task<QList<EpgProgram>> allFor(QString sourceId, QString channelId);

signals:
  /// The source's guide was replaced or removed.
  void changed(const QString& sourceId);

private:
  struct Running {
    QString url;
    Pending<Outcome> outcome;
  };
  /// Never removed, so that coroutines can hold on to it.
  struct SourceState {
    std::shared_ptr<const StoredGuide> guide;
    SingleFlight<> load;
    Turn file; ///< a turn is one content of the guide file

    std::optional<Running> running;
    std::weak_ptr<HttpStream> download;
    Turn refreshes;
    bool isJoined = false; ///< the guide holds all parts that are there
  };
  /// One address of several, and the file for what lies there.
  struct Part {
    Refresh request;
    QString path;
  };
  using Wanted = std::function<bool()>;

  XmltvGuide() = default;
  static QList<Part> byLastTry(QList<Part> parts);
  static void cancelRefresh(SourceState& state);
  QCoro::Task<Outcome> refreshUnlessFresh(Refresh request, Wanted wanted);
  QCoro::Task<Outcome> fetchParts(Refresh request, QList<GuideChannel> channels, QList<Part> parts,
                                  Wanted wanted);
  QCoro::Task<Outcome> join(Refresh request, GuideJoin parts, Wanted wanted);
  /// Makes a guide file, or a part of one, of what lies at the one address.
  QCoro::Task<Outcome> fetch(Refresh request, GuideBuild build, QString path, Wanted wanted);
  /// Has `build` write a file, and puts it in the place of the one at `path`.
  QCoro::Task<Outcome> make(QString sourceId, QString path, Wanted wanted,
                            std::function<Result<XmltvStatus>(const QString&)> build);
  QCoro::Task<Result<>> download(Refresh request, QString path, Wanted wanted);
  QCoro::Task<std::optional<XmltvStatus>> headOf(const QString& path);
  QCoro::Task<> load(QString sourceId);
  void unload(const QString& sourceId);
  QCoro::Task<QList<EpgProgram>> endingAfter(QString sourceId, QString channelId, qint64 time,
                                             int count);

  std::unordered_map<QString, SourceState> _sources;
  Worker _files{u"guide"_qs, QThread::LowPriority};
};
