#pragma once

#include <QHash>

#include "peers/services/service.h"

/// The program's own backend. What it is told about events, crashes and usage is only logged.
class Backend final : public Service {
public:
  static constexpr auto root = "/backend";
  /// Invented; it opens nothing but the peers.
  static constexpr auto token = "7a3f9c1e5b8d2046e1c7a9f3b5d80264";

  static bool admits(const ServedRequest& request) { return request.header("X-Token") == token; }

  std::optional<ServedReply> answer(const ServedRequest& request, HttpCall& call) override;

  QByteArray document(const QString& key) const { return _documents.value(key, "{}"); }
  void setDocument(const QString& key, const QByteArray& json) { _documents[key] = json; }

private:
  ServedReply get(const QString& path) const;
  ServedReply post(const QString& path, const ServedRequest& request);

  QHash<QString, QByteArray> _documents;
};
