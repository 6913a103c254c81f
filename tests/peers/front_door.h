#pragma once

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
  [[nodiscard]] QList<ServedRequest> matching(const QString& match) const;
  void clear();

private:
  mutable QMutex _mutex;
  QList<ServedRequest> _requests;
};

/// Takes every request: logs it, finds the service that answers it and plays the faults that are
/// switched on, so that no service needs to know of them.
class FrontDoor {
public:
  FrontDoor(RequestLog& log, quint16 port);

  [[nodiscard]] bool isListening() const { return _listening; }
  [[nodiscard]] QString address() const { return _server.address(); }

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

  QCoro::Task<ServedReply> answer(HttpCall& call, bool redirected);
  QCoro::Task<ServedReply> followRedirect(HttpCall& call);
  [[nodiscard]] std::shared_ptr<Rule> ruleFor(const ServedRequest& request, bool redirected);
  [[nodiscard]] ServedReply redirect(const ServedRequest& request, int hopsLeft) const;
  [[nodiscard]] ServedReply ask(HttpCall& call, const Fault& fault);

  RequestLog& _log;
  std::vector<Service*> _services;
  std::vector<std::shared_ptr<Rule>> _rules;
  HttpServer _server;
  /// Where redirects lead.
  HttpServer _elsewhere;
  bool _listening;
};
