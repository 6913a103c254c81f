#pragma once

#include <QHash>
#include <QMutex>
#include <memory>
#include <vector>

#include "base/http_server.h"
#include "peers/fault.h"
#include "peers/services/service.h"

/// The requests that have arrived. Any thread may use it.
class RequestLog {
public:
  void add(const ServedRequest& request);
  QList<ServedRequest> matching(const QString& match) const;
  void clear();

private:
  mutable QMutex _mutex;
  QList<ServedRequest> _requests;
};

/// Takes every request: logs it, finds the service that answers it and plays the faults that are
/// switched on, so that no service needs to know of them.
///
/// A stream lies behind a redirect to another port, under a link that works once. The log shows its
/// first request only, and faults strike at the link, as if it had the first address.
class FrontDoor {
public:
  FrontDoor(RequestLog& log, quint16 port);

  bool isListening() const { return _listening; }
  QString address() const { return _server.address(); }

  void setServices(std::vector<Service*> services) { _services = std::move(services); }
  void setFault(const QString& match, const Fault& fault);
  void clearFault(const QString& match);
  void clearFaults() { _rules.clear(); }

private:
  struct Rule {
    QString match;
    Fault fault;
    int seen = 0;
  };

  QCoro::Task<ServedReply> receive(HttpCall& call);
  QCoro::Task<ServedReply> answer(HttpCall& call, ServedRequest request, bool redirected);
  QCoro::Task<ServedReply> followRedirect(HttpCall& call);
  std::shared_ptr<Rule> ruleFor(const ServedRequest& request, bool redirected);
  ServedReply redirect(const ServedRequest& request, int hopsLeft) const;
  [[nodiscard]] ServedReply ask(HttpCall& call, ServedRequest request, const Fault& fault);

  RequestLog& _log;
  std::vector<Service*> _services;
  std::vector<std::shared_ptr<Rule>> _rules;
  /// The targets behind the links that have not been used yet.
  QHash<QByteArray, QByteArray> _links;
  int _linksMade = 0;
  HttpServer _server;
  /// Where redirects lead.
  HttpServer _elsewhere;
  bool _listening;
};
