#pragma once

#include "base/json.h"
#include "base/waiting.h"
#include "store/audience.h"
#include "store/records.h"

/// A title that somebody has recommended. It has no address, so it holds across providers.
struct Reco {
  qint64 id = 0;
  QString from; ///< may be empty
  QString title;
  QString year;
  std::optional<MediaKind> kind;

  static std::optional<Reco> fromJson(const Json& entry);
};

/// Recommendations between accounts, through the backend. Nothing here fails aloud.
namespace Recommendations {

struct Received {
  Reco reco;
  VariantGroup card;
};

/// Up to 14 of the inbox that the source has. Those that the history has seen are dismissed.
QCoro::Task<QList<Received>> forHome(QString token, QString sourceId, Audience audience,
                                     QList<WatchEntry> history);
/// A film to its end, or any episode of a series.
bool watchedIn(const QList<WatchEntry>& history, const MediaItem& item);
QCoro::Task<bool> send(QString token, MediaItem item, QString senderName, QString email);
bool validEmail(const QString& text);

} // namespace Recommendations
