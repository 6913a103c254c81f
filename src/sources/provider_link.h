#pragma once

#include <QCoroTask>
#include <QString>
#include <functional>
#include <memory>

/// Asks a provider anew for the address of one stream. It answers within a time limit, and empty
/// when there is no address. Its task may outlive it.
using LinkMaker = std::function<QCoro::Task<QString>()>;

/// The address of a stream, for one request after the other. A portal's works once: the first
/// request gets the known one, and for each later one the provider is asked. Copies share what is
/// spent.
class ProviderLink {
public:
  /// Without a maker the address can be used again and again. An empty one is not known yet.
  ProviderLink(const QString& url = {}, const LinkMaker& renew = {})
      : _state(std::make_shared<State>(State{url, renew, url.isEmpty()})) {}

  /// The first one, which may be spent.
  const QString& known() const { return _state->url; }
  /// Empty when the provider gives none.
  QCoro::Task<QString> take() const { return taken(_state); }

private:
  struct State {
    QString url;
    LinkMaker renew;
    bool isSpent = false;
  };
  static QCoro::Task<QString> taken(std::shared_ptr<State> state) {
    if (std::exchange(state->isSpent, true) && state->renew) co_return co_await state->renew();
    co_return QString(state->url);
  }

  std::shared_ptr<State> _state;
};
