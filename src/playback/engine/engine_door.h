#pragma once

#include <QCoroTask>
#include <QString>
#include <functional>

struct ServedRequest;

/// A loopback address that leads the engine on to the provider's. The engine comes back to it for
/// every connection that it makes, also to take up a stream that was cut: so whoever owns the door
/// decides whether that happens, and where it goes on. No byte of the stream passes here. Interface
/// thread only.
class EngineDoor {
public:
  /// Gives the address for a connection from that byte on; none turns the engine away.
  using Porter = std::function<QCoro::Task<QString>(qint64 from)>;
  /// Why the engine connects: to begin or to seek, since it was refused, or since it was cut.
  enum class Errand { Begin, Insist, TakeUp };

  explicit EngineDoor(Porter porter);
  ~EngineDoor();
  Q_DISABLE_COPY_MOVE(EngineDoor)

  /// For a new stream. Its name ends as that of `url`, by which some formats are told.
  QString openFor(const QString& url);
  /// It was asked for something else: what lies behind it is a list that names its pieces by their
  /// place beside it. They are found only from the list's own address.
  bool holdsList() const { return _holdsList; }
  /// Whether some door has this address.
  static bool isDoor(const QString& address);

  /// What FFmpeg says of its connections.
  void onLog(const QString& text);
  /// To be asked once for each connection, when the log is up to date.
  Errand errandFrom(qint64 from);
  /// The bytes of the connection before, where that was cut.
  qint64 carried() const { return _carried; }

private:
  struct Doors;
  static Doors& doors();

  QCoro::Task<QString> addressFor(const ServedRequest& request);

  const QString _token;
  const Porter _porter;
  QString _path;
  bool _holdsList = false;
  qint64 _from = 0;
  /// Where the connection broke that is to be replaced.
  std::optional<qint64> _brokenAt;
  bool _isRefused = false;
  bool _hasServed = false;
  qint64 _carried = 0;
};
