#include "sources/provider_wire.h"

#include "base/program_name.h"
#include "base/worker.h"
#include "store/store.h"

#include <QUrl>

QString formQuery(const Address::Query& parameters) {
  QByteArrayList pairs;
  for (const auto& [name, value] : parameters) {
    const QByteArray encoded = QUrl::toPercentEncoding(value, " ").replace(' ', '+');
    pairs += value.isEmpty() ? name.toLatin1() : name.toLatin1() + '=' + encoded;
  }
  return QString::fromLatin1(pairs.join('&'));
}

bool isExcuse(const Json& reply) {
  const auto has = [&](const char* member) { return !json::at(reply, member).is_null(); };
  return has("error") &&
         std::ranges::none_of(std::array{"js", "user_info", "info", "episodes"}, has);
}

Failure tooManyRows() { return {Failure::Unreadable, u"more rows than a list may have"_qs}; }

Failure excused() { return {Failure::Server, u"an error with status 200"_qs}; }

QCoro::Task<Result<Json>> decodeBody(HttpResponse response) {
  constexpr qsizetype decodedAtOnce = 64 * 1024;
  const auto decode = [response]() -> Result<Json> {
    auto value = response.json();
    if (!value) return Failure(Failure::Unreadable);
    return std::move(*value);
  };
  if (response.body.size() <= decodedAtOnce) co_return decode();
  co_return co_await inBackground(decode);
}

void rememberProgramNames() {
  QStringList servers;
  for (const Json& server : json::array(Store::get().settings().get(setting::wellKnownNameServers)))
    servers << json::text(server);
  ProgramName::restore(servers);
  ProgramName::whenLearnt([](const QStringList& known) {
    Json list = Json::array();
    for (const QString& server : known) list.push_back(server);
    Store::get().settings().set(setting::wellKnownNameServers, list);
  });
}

Failure failureOf(const HttpResponse& response) {
  const Failure failure = Failure::ofStatus(response.status);
  if (failure.kind != Failure::Refused) return failure;
  const QByteArray words = response.body.left(2000).toLower();
  const bool saysSo = words.contains("user_info") || words.contains("authorization failed");
  const bool isWebServers =
      words.contains("<html") || !response.header("WWW-Authenticate").isEmpty();
  return saysSo || (response.status == 401 && !isWebServers)
             ? Failure(Failure::Refused, failure.detail)
             : failure;
}
