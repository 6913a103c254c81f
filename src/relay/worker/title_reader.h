#pragma once

#include "base/http_server.h"
#include "relay/worker/gap_speed.h"
#include "relay/worker/piece_store.h"
#include "relay/worker/upstream.h"

#include <QFile>

/// One reply of the relay's server: a file from some byte to its end, out of the stored pieces and,
/// in the gaps between them, straight from the provider. Piped bytes are not stored.
class TitleReader final : public ServedBody {
public:
  struct Callbacks {
    /// Ends the relay's download, and answers how long the provider may still count it.
    std::function<Millis()> freeLine;
    /// A piece was cut down, or the refused mark has changed.
    std::function<void()> storeChanged;
    std::function<void(double bytesPerSecond)> gapSpeed;
  };

  TitleReader(std::shared_ptr<PieceSet> set, qint64 start, Callbacks callbacks);

  QCoro::Task<QByteArray> next(HttpCall& call) override;
  /// The reader has gone: closes the provider's connection at once.
  void close();
  /// The provider's connection is this reader's, or about to be.
  bool isInGap() const { return _gap && !_gap->upstream.isClosed(); }

private:
  struct Gap {
    Upstream upstream;
    qint64 end = 0;
    qint64 toSkip = 0; ///< of a provider that ignores ranges
    std::optional<GapSpeed> speed;
  };

  // These answer nothing when the reply can't go on.
  QByteArray readPiece(ByteSpan piece);
  QCoro::Task<QByteArray> readGap();
  QCoro::Task<bool> openGap(HttpCall& call);
  QCoro::Task<std::optional<HttpHead>> askProvider(HttpCall& call);
  void markRefused(bool refused);

  const std::shared_ptr<PieceSet> _set;
  const Callbacks _callbacks;
  qint64 _position;
  bool _servedPiece = false;
  QFile _file;
  std::unique_ptr<Gap> _gap;
};
