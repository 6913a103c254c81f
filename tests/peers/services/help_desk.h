#pragma once

#include "peers/services/backend_service.h"

/// The backend's tickets and release notes. It takes two replies to a ticket, then says 429.
class HelpDesk final : public BackendService {
public:
  HelpDesk() : BackendService({"/tickets", "/changelog"}) {}

private:
  struct Ticket {
    QByteArray user;
    QString subject;
    QJsonArray messages;
  };

  ServedReply reply(const QString& path, const ServedRequest& request) override;
  QJsonArray ticketsOf(const QByteArray& user) const;

  QList<Ticket> _tickets; ///< a ticket's number is its place, from 1
};
