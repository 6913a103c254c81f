/*
 * The first server runs receive(), the second, where redirects lead, runs followRedirect(), and
 * both get their replies from answer() or redirect(). In answer(), ruleFor() picks at most one
 * fault, ask() takes the reply from that fault or from a service, and TroubledBody plays what goes
 * wrong while the body is sent. Only _rules keeps a rule alive for long; replies under way watch
 * it through weak pointers, so erasing a rule sets held replies free.
 */
#include "peers/front_door.h"

#include <QRegularExpression>
#include <algorithm>

#include "peers/gzip.h"
#include "peers/latin1.h"
#include "peers/stopwatch.h"

namespace {

/// How often a held reply looks whether it may go on.
constexpr auto glance = 10ms;

bool matches(const ServedRequest& request, const QString& match) {
  const auto piece = match.toUtf8();
  return request.target.contains(piece) ||
         QByteArray::fromPercentEncoding(request.target).contains(piece);
}

constexpr auto linkRoot = "/edge/";

/// Of a panel or a playlist. Lists of segments stay where they are, with their segments.
bool isStreamRequest(const ServedRequest& request) {
  static const QRegularExpression path(
      R"(^/(live|movie|series|timeshift|archive)/.*\.(ts|mkv|mp4)$)");
  return path.match(request.path()).hasMatch();
}

/// It takes a line of its account.
bool takesALine(const ServedRequest& request) {
  static const QRegularExpression path("^/(live|movie|series|timeshift|archive|flussonic|play)/.*");
  return path.match(request.path()).hasMatch();
}

/// A body that stalls, trickles or is cut. `switchedOn` expires when its fault is cleared.
class TroubledBody final : public ServedBody {
public:
  TroubledBody(std::shared_ptr<ServedBody> body, Fault fault, std::weak_ptr<void> switchedOn)
      : _body(std::move(body)), _fault(std::move(fault)), _switchedOn(std::move(switchedOn)) {}

  // Gives one piece for each call, and an empty one at the end. The exact comparison with cutAfter
  // works because allowance() lets no piece reach over a mark.
  QCoro::Task<QByteArray> next(HttpCall& call) override {
    const bool isOver = _fault.closesAfter > 0ms && _running.elapsed() >= _fault.closesAfter;
    if (_sent == _fault.cutAfter || isOver) {
      call.cut();
      co_return {};
    }
    while (call.isOpen() && isHeld()) co_await call.wait(glance);
    if (_ready.isEmpty()) _ready = co_await _body->next(call);
    const auto piece = _ready.first(allowance());
    _ready.remove(0, piece.size());
    _sent += piece.size();
    co_return piece;
  }

private:
  // At 1000 bytes a second, 500 bytes sent after 400 ms are ahead (500000 > 400000), so the body
  // waits until 500 ms have gone by.
  bool isHeld() const {
    if (_switchedOn.expired()) return false;
    const bool ahead = _fault.bytesPerSecond > 0 &&
                       _sent * 1000 > _running.elapsed().count() * _fault.bytesPerSecond;
    return ahead || _sent == _fault.stallAfter;
  }

  // Ends a piece at the next mark: with stallAfter 100 and 70 bytes sent, 30 are left. A trickle
  // goes in twentieths of a second, 51 bytes at 1000 a second; the added 1 keeps a rate below 20
  // from giving an empty piece, which would end the body.
  qint64 allowance() const {
    qint64 size = _ready.size();
    for (const auto& mark : {_fault.stallAfter, _fault.cutAfter}) {
      if (mark > _sent) size = std::min(size, *mark - _sent);
    }
    if (_fault.bytesPerSecond > 0) size = std::min(size, _fault.bytesPerSecond / 20 + 1);
    return size;
  }

  std::shared_ptr<ServedBody> _body;
  Fault _fault;
  std::weak_ptr<void> _switchedOn;
  Stopwatch _running;
  QByteArray _ready;
  qint64 _sent = 0;
};

QByteArray labelOf(Fault::Charset charset) {
  if (charset == Fault::Charset::Latin1) return "text/plain; charset=iso-8859-1";
  if (charset == Fault::Charset::Latin1LabelledUtf8) return "text/plain; charset=utf-8";
  return "text/plain";
}

/// The reply in the fault's charset and compression.
QCoro::Task<ServedReply> recoded(HttpCall& call, ServedReply reply, Fault fault) {
  QByteArray bytes;
  while (true) {
    const QByteArray piece = co_await reply.body->next(call);
    if (piece.isEmpty()) break;
    bytes += piece;
  }
  // The charset comes before the compression, as compressed bytes can't be converted as text.
  // Utf8Unlabelled changes the label alone.
  if (fault.charset != Fault::Charset::Unchanged) {
    if (fault.charset != Fault::Charset::Utf8Unlabelled) bytes = latin1Of(QString::fromUtf8(bytes));
    reply.setHeader("Content-Type", labelOf(fault.charset));
  }
  if (fault.gzip) {
    bytes = gzipped(bytes);
    reply.setHeader("Content-Encoding", "gzip");
  }
  auto result = ServedReply::of({}, bytes, reply.status);
  result.headers = reply.headers;
  co_return result;
}

} // namespace

void RequestLog::add(const ServedRequest& request) {
  const QMutexLocker lock(&_mutex);
  _requests.append(request);
}

QList<ServedRequest> RequestLog::matching(const QString& match) const {
  const QMutexLocker lock(&_mutex);
  auto found = _requests;
  found.removeIf([&match](const auto& request) { return !matches(request, match); });
  return found;
}

void RequestLog::clear() {
  const QMutexLocker lock(&_mutex);
  _requests.clear();
}

FrontDoor::FrontDoor(RequestLog& log, quint16 port)
    : _log(log), _server([this](HttpCall& call) { return receive(call); }),
      _elsewhere([this](HttpCall& call) { return followRedirect(call); }),
      _listening(_server.listen(port) && _elsewhere.listen()) {}

// Each match has one rule, whose count starts again at 0. The newest goes to the front, where
// ruleFor() meets it first.
void FrontDoor::setFault(const QString& match, const Fault& fault) {
  clearFault(match);
  _rules.insert(_rules.begin(), std::make_shared<Rule>(match, fault));
}

void FrontDoor::clearFault(const QString& match) {
  std::erase_if(_rules, [&match](const auto& rule) { return rule->match == match; });
}

QCoro::Task<ServedReply> FrontDoor::receive(HttpCall& call) {
  const ServedRequest request = call.request();
  _log.add(request);
  const bool isRedirectedAnyway = std::ranges::any_of(_rules, [&](const auto& rule) {
    return rule->fault.redirects > 0 && matches(request, rule->match);
  });
  if (!isStreamRequest(request) || isRedirectedAnyway)
    co_return co_await answer(call, request, false);

  // No rule is counted here: the strike falls when the link is followed, so a stream request
  // counts once.
  const QByteArray link = linkRoot + QByteArray::number(++_linksMade);
  _links.insert(link, request.target);
  auto reply = ServedReply::empty(302);
  reply.setHeader("Location", _elsewhere.address().toUtf8() + link);
  co_return reply;
}

QCoro::Task<ServedReply> FrontDoor::answer(HttpCall& call, ServedRequest request, bool redirected) {
  // Held weakly: a shared pointer would keep the rule alive, and the wait below would not notice
  // that the fault is cleared.
  const std::weak_ptr<Rule> rule = ruleFor(request, redirected);
  if (rule.expired()) co_return ask(call, request, {});

  const Fault fault = rule.lock()->fault;
  std::optional<ServedReply> prepared;
  // Asked before the wait, so that the service knows of the line while the head is held back. With
  // redirects to come, it is asked at the last hop instead.
  if (takesALine(request) && fault.redirects == 0) prepared = ask(call, request, fault);
  const Stopwatch waiting;
  while (!rule.expired() && (fault.silent || waiting.elapsed() < fault.delay)) {
    if (!co_await call.wait(glance)) co_return {};
  }
  if (fault.hangUp) {
    call.cut();
    co_return {};
  }
  // This is the first hop: 3 redirects lead to hops=2, then hops=1, then the plain target, which
  // is answered.
  if (fault.redirects > 0) {
    auto reply = redirect(request, fault.redirects - 1);
    if (fault.toAnotherHost)
      for (auto& [name, value] : reply.headers) value.replace("//127.0.0.1:", "//localhost:");
    co_return reply;
  }

  auto reply = prepared ? *prepared : ask(call, request, fault);
  if (!reply.body) co_return reply;
  if (fault.gzip || fault.charset != Fault::Charset::Unchanged) {
    reply = co_await recoded(call, reply, fault);
  }
  if (fault.noLength) reply.length.reset();
  if (reply.length && reply.status == 200) *reply.length += fault.excess;
  // Wrapped last, so stallAfter and cutAfter count the bytes after any change of charset or
  // compression.
  reply.body = std::make_shared<TroubledBody>(reply.body, fault, rule);
  co_return reply;
}

QCoro::Task<ServedReply> FrontDoor::followRedirect(HttpCall& call) {
  ServedRequest request = call.request();
  if (request.target.startsWith(linkRoot)) {
    // take() removes the link, so a second use finds nothing and gets 403.
    request.target = _links.take(request.target);
    if (request.target.isEmpty()) co_return ServedReply::empty(403);
    co_return co_await answer(call, request, true);
  }
  _log.add(request);
  const int hopsLeft = request.query("hops").toInt();
  if (hopsLeft == 0) co_return co_await answer(call, request, true);
  co_return redirect(request, hopsLeft - 1);
}

std::shared_ptr<FrontDoor::Rule> FrontDoor::ruleFor(const ServedRequest& request, bool redirected) {
  for (const auto& rule : _rules) {
    const auto& fault = rule->fault;
    if (!matches(request, rule->match) || (redirected && fault.redirects > 0)) continue;
    if (!fault.spares.isEmpty() && request.header("User-Agent").startsWith(fault.spares)) continue;
    // With after = 5 and times = 2, the sixth and seventh requests give strikes 1 and 2 and are
    // hit; the eighth gives 3 and goes on to older rules. Spared programs and requests that a
    // newer rule has struck aren't counted.
    const int strike = ++rule->seen - fault.after;
    if (strike > 0 && (fault.times == 0 || strike <= fault.times)) return rule;
  }
  return nullptr;
}

ServedReply FrontDoor::redirect(const ServedRequest& request, int hopsLeft) const {
  auto target = request.target;
  // hops is added last, so the cut takes it off together with its ? or &: /a?x=1&hops=2 becomes
  // /a?x=1.
  if (const auto counted = target.indexOf("hops="); counted > 0) target.truncate(counted - 1);
  if (hopsLeft > 0) {
    target += (target.contains('?') ? "&hops=" : "?hops=") + QByteArray::number(hopsLeft);
  }
  auto reply = ServedReply::empty(302);
  reply.setHeader("Location", _elsewhere.address().toUtf8() + target);
  return reply;
}

ServedReply FrontDoor::ask(HttpCall& call, ServedRequest request, const Fault& fault) {
  // A given body goes before a status, and a status before the services, which then don't see the
  // request.
  if (fault.body) {
    auto reply = ServedReply::of(fault.type, *fault.body, fault.status ? fault.status : 200);
    if (!fault.encoding.isEmpty()) reply.setHeader("Content-Encoding", fault.encoding);
    return reply;
  }
  if (fault.status) return ServedReply::empty(fault.status);
  if (fault.ignoreRange) {
    // `request` is this method's own copy, so the log and the caller keep the header.
    request.headers.removeIf([](const auto& header) { return header.first.toLower() == "range"; });
  }
  for (auto* service : _services) {
    auto reply = service->answer(request, call);
    if (!reply) continue;
    if (fault.ignoreRange && !fault.promisesRanges)
      reply->headers.removeIf([](const auto& header) { return header.first == "Accept-Ranges"; });
    return *reply;
  }
  return ServedReply::empty(404);
}
