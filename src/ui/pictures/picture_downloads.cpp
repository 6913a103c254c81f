#include "ui/pictures/picture_downloads.h"

#include "base/endpoints.h"
#include "base/http.h"

#include <QUrl>

namespace {

constexpr qsizetype mostPerHost = 6;

HttpRequest requestFor(const PictureKey& key) {
  const auto endpoints = Endpoints::get();
  HttpRequest request{.url = key.address, .timeout = 20s, .mostBytes = qint64(24) << 20};
  request.backendRoots = endpoints.hasBackend() && key.address.startsWith(endpoints.backend + u'/');
  if (key.proxied) {
    request.headers = {{"X-Token", endpoints.token.toUtf8()}};
    request.followRedirects = false; // the token would travel along
  }
  return request;
}

} // namespace

void PictureDownloads::add(Order order) {
  const auto hostName = QUrl(order.key.address).authority();
  auto& waiting = _hosts[hostName].waiting;
  std::erase_if(waiting, [](const Order& older) { return !older.isWanted(); });
  waiting.push_back(std::move(order));
  startWaiting(hostName);
}

void PictureDownloads::startWaiting(const QString& hostName) {
  auto& host = _hosts[hostName];
  while (!host.waiting.empty()) {
    const auto key = host.waiting.back().key;
    const bool joins = host.running.contains(key.address);
    if (!joins && host.running.size() >= mostPerHost) return;

    auto order = std::move(host.waiting.back());
    host.waiting.pop_back();
    if (!order.isWanted()) continue;
    host.running[key.address].push_back(std::move(order));
    if (!joins) download(hostName, key);
  }
}

void PictureDownloads::download(const QString& hostName, const PictureKey& key) {
  whenDone(Http::fetch(requestFor(key)),
           [=, this, alive = _life.now()](Result<HttpResponse> answer) {
             // Queued, because an address that can't be asked fails while `startWaiting` still
             // runs.
             later([=, this, bytes = answer ? answer->body : QByteArray()] {
               if (!alive()) return;
               for (const auto& order : _hosts[hostName].running.take(key.address))
                 order.deliver(bytes);
               startWaiting(hostName);
             });
           });
}
