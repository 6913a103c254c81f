/*
 * Gathers orders by address and gives the one result to all of them. Each `add` starts a coroutine
 * that waits at the limiter of its host; the first to get through marks the address as begun, and
 * the others for it then end without a fetch. Their orders stay in the shared entry until the
 * answer is there.
 */
#include "ui/pictures/picture_downloads.h"

#include "base/endpoints.h"
#include "base/http.h"

#include <QUrl>

namespace {

constexpr int mostPerHost = 6;

HttpRequest requestFor(const PictureKey& key) {
  const auto endpoints = Endpoints::get();
  HttpRequest request{.url = key.address, .timeout = 20s, .mostBytes = megabytes(24)};
  request.backendRoots = endpoints.hasBackend() && key.address.startsWith(endpoints.backend + u'/');
  if (key.proxied) {
    request.headers = {{"X-Token", endpoints.token.toUtf8()}};
    request.mostRedirects = 0; // the token would travel along
  }
  return request;
}

} // namespace

void PictureDownloads::add(Order order) {
  const PictureKey key = order.key;
  _downloads[key.address].orders.push_back(std::move(order));
  // Every order queues, so that a picture which is wanted anew moves to the front.
  detach(download(key));
}

// Also clears up: drops the orders that nobody wants any more, and the entry with the last of
// them.
bool PictureDownloads::isStillToBegin(const QString& address) {
  const auto download = _downloads.find(address);
  if (download == _downloads.end() || download->hasBegun) return false;
  std::erase_if(download->orders, [](const Order& order) { return !order.isWanted(); });
  if (!download->orders.empty()) return true;
  _downloads.erase(download);
  return false;
}

QCoro::Task<> PictureDownloads::download(PictureKey key) {
  const auto alive = _life.now();
  // Nodes of a `std::map` stay in place, so the reference holds while other hosts are added.
  Limiter& host =
      _hosts.try_emplace(QUrl(key.address).authority(), mostPerHost, Limiter::NewestFirst)
          .first->second;
  const auto place = co_await host.enter([&] { return isStillToBegin(key.address); });
  if (!place || !alive() || !isStillToBegin(key.address)) co_return;

  _downloads[key.address].hasBegun = true;
  const auto answer = co_await Http::fetch(requestFor(key));
  // Queued, because an address that can't be asked fails while `add` still runs.
  later([=, this, bytes = answer ? Result(answer->body) : answer.failure()] {
    if (!alive()) return;
    // Taken out before delivery, so that an order added by `deliver` starts a new download.
    for (const Order& order : _downloads.take(key.address).orders) order.deliver(bytes);
  });
}
