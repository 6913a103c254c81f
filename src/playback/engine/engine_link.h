#pragma once

#include "base/waiting.h"
#include "playback/engine/engine_types.h"

#include <QObject>
#include <atomic>
#include <unordered_map>

class EngineCore;
struct mpv_event;
struct mpv_event_property;

/// The interface thread's line to a libmpv instance: requests that never block, and the instance's
/// events as signals. It knows the library's C interface and nothing of what the events mean.
/// Requests are carried out in the order they were made.
class EngineLink : public QObject {
  Q_OBJECT

public:
  /// The latest values of the observed properties. They may still be those of the previous stream.
  struct Observed {
    bool paused = true;
    bool coreIdle = true;
    bool endReached = false;
    std::optional<double> position;
    std::optional<double> duration;
    /// Otherwise `duration` is merely that of what has arrived so far.
    bool tellsLength = false;
    QString subtitleText;
    EngineTracks tracks;
    int width = 0;
    int height = 0;
    bool interlaced = false; ///< the picture that is shown, after all filters
    QString decoder;         ///< of the hardware; "no" or empty without one
    QString audioOutput;     ///< "null" where there is no sound device
  };
  /// `Unopened`: the address gave nothing at all.
  enum class FileEnd { Unopened, Failed, Redirected, Other };
  /// Called once: with the value of a property or an empty text, or with none after a failure.
  using Reply = std::function<void(std::optional<QString>)>;

  explicit EngineLink(const EngineOptions& options);
  ~EngineLink() override;

  /// Null once released.
  std::shared_ptr<EngineCore> core() const { return _core; }
  const Observed& observed() const { return _observed; }

  void set(const QString& name, const QString& value, Reply reply = {});
  void read(const QString& name, Reply reply);
  void command(const QStringList& arguments, Reply reply = {});
  /// Every load halts once its stream is open, before the decoders start. This lets it go on.
  void continueLoad();
  /// Lets go of the instance. Open requests and all later ones fail.
  void release();
  /// Tells of the events that are waiting now, instead of in a later turn.
  void drain();

signals:
  void fileStarted();
  void fileLoaded();
  /// The first picture is there, or the first after a seek.
  void restarted();
  /// The connection is closed by now.
  void fileEnded(EngineLink::FileEnd end);
  void logged(const EngineLogLine& line);
  /// No event is left: `observed` is consistent.
  void drained();

private:
  static void wake(void* link);
  void dispatch(const mpv_event& event);
  void observe(const mpv_event_property& property);
  void request(Reply reply, const std::function<int(quint64 id)>& send);
  void answer(quint64 id, std::optional<QString> value);

  std::shared_ptr<EngineCore> _core;
  Observed _observed;
  std::unordered_map<quint64, Reply> _replies;
  quint64 _lastRequest = 0;
  std::optional<quint64> _heldLoad;
  std::atomic<bool> _drainPosted = false;
  Turn _life;
};
