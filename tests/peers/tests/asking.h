#pragma once

#include "base/http.h"
#include "peers/peers.h"
#include "support/testing.h"

/// The answer to a request; status 0 when there is none.
inline HttpResponse ask(const HttpRequest& request) {
  const auto response = wait(Http::send(request));
  return response ? *response : HttpResponse();
}

inline HttpResponse get(const QString& url, const HttpHeaders& headers = {}) {
  return ask({.url = url, .headers = headers});
}

inline Json jsonAt(const QString& url, const HttpHeaders& headers = {}) {
  return get(url, headers).json().value_or(Json());
}

inline QString panelUrl(const Peers& peers, Account account, const QString& action = {}) {
  return peers.address() + "/player_api.php?" + Login::of(account).inQuery() + "&action=" + action;
}

inline QString textOf(const Json& value) {
  return QString::fromStdString(value.get<std::string>());
}

/// A stream that is held open.
struct Viewer {
  explicit Viewer(const QString& url) : stream({.url = url}) {
    const auto head = wait(stream.head());
    status = head ? head->status : 0;
  }

  /// Reads to the end; true when that is a proper one.
  bool watchToTheEnd() {
    while (true) {
      const auto piece = wait(stream.read());
      if (!piece || piece->isEmpty()) return bool(piece);
    }
  }

  HttpStream stream;
  int status;
};
