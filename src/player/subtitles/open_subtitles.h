#pragma once

#include "base/http.h"

struct SubResult {
  QString label; ///< "EN · the release's name"
  qint64 fileId = 0;
  QString language;

  bool operator==(const SubResult&) const = default;
};

/// A client of the OpenSubtitles service, with the viewer's own key and account. A light value:
/// its tasks may outlive it. Every failure reads as "nothing".
struct OpenSubtitles {
  QString apiKey;
  QString username;
  QString password;

  static OpenSubtitles fromSettings();
  bool isConfigured() const;

  /// At most 20. `languages` are the service's codes, joined by ",".
  QCoro::Task<QList<SubResult>> search(const QString& query, const QString& languages) const;
  /// Logs in, and gives the file as it comes: the engine tells its charset.
  QCoro::Task<std::optional<QByteArray>> download(qint64 fileId) const;

  static QList<SubResult> resultsIn(const Json& reply);
};
