#pragma once

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <optional>

#include "base/http_server.h"
#include "peers/household/household.h"

/// One of the services that share the peers' port. It lives on the peers' thread.
class Service {
public:
  virtual ~Service() = default;
  /// None when the request is meant for another service. `request` holds over the call's own.
  virtual std::optional<ServedReply> answer(const ServedRequest& request, HttpCall& call) = 0;
};

/// What a panel, a portal and a playlist have in common.
struct DemoProvider {
  QString address;
  const DemoHousehold& household;

  /// The address of a path on the peers; empty for an empty path.
  QString urlOf(const QString& path) const { return path.isEmpty() ? QString() : address + path; }
};

/// The text of a JSON object or array.
QByteArray jsonText(const auto& value) {
  return QJsonDocument(value).toJson(QJsonDocument::Compact);
}

inline ServedReply jsonReply(const QJsonObject& value) {
  return ServedReply::of("application/json", jsonText(value));
}
