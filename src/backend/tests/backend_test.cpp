/*
 * Checks what the backend's methods send and how they read replies, against a local peer. The
 * fixture points the endpoints at it; `answer` then fixes the status and body of the next replies,
 * and `told` turns an optional result into text, so that methods of different types fit into one
 * table. The last test does without the fixture.
 */
#include "backend/backend.h"
#include "base/endpoints.h"
#include "peers/peers.h"
#include "support/testing.h"

namespace {

struct BackendTest : testing::Test {
  BackendTest() {
    Endpoints::set({.backend = peers.backendAddress(), .token = Peers::backendToken()});
  }
  void answer(int status, const QByteArray& body) {
    peers.setFault("", {.status = status, .body = body});
  }
  Peers peers;
};

// "none" means an empty optional, not a failure: for `replyTicket` it is the good outcome.
template <class T> QString told(QCoro::Task<std::optional<T>> call) {
  const auto answer = wait(std::move(call));
  return answer ? json::text(Json(*answer)) : "none";
}

} // namespace

TEST_F(BackendTest, OnlyAccountCallsNameTheUser) {
  wait(Backend::accountLang("secret", "de"));
  // The empty token leaves the user header out, while the program's own token is still sent.
  wait(Backend::createTicket("s", "b", "bug", "1+1", {}));
  // `value(0)` gives an empty request when none came, so the check fails instead of reading past
  // the end.
  EXPECT_EQ(peers.requests("/account/lang").value(0).header("X-User"), "secret");
  EXPECT_EQ(peers.requests("/account/lang").value(0).body, R"({"lang":"de"})");
  EXPECT_EQ(peers.requests("/tickets").value(0).header("X-Token"), Peers::backendToken());
  EXPECT_EQ(peers.requests("/tickets").value(0).header("X-User"), "");
}

TEST_F(BackendTest, RepliesAreReadByStatusAndShape) {
  const auto pairNew = [] { return told(Backend::pairNew()); };
  const auto pairPoll = [] { return told(Backend::pairPoll("1")); };
  const auto ticket = [] { return told(Backend::createTicket("s", "b", "bug", "1+1", "t")); };
  const auto reply = [] { return told(Backend::replyTicket(1, "b", "t")); };
  const auto avatar = [] { return told(Backend::uploadAvatar("t", "png")); };
  const auto rating = [] { return told(Backend::submitRating("p", "dune", 5)); };
  // Status and data in one text, since this method always gives both: 500 with an HTML body is
  // told as "500{}".
  const auto login = [] {
    const AuthResult result = wait(Backend::authPost("login", Json::object()));
    return QString::number(result.status) + json::dump(result.data);
  };
  struct Case {
    std::function<QString()> call;
    int status;
    const char *body, *expected;
  };
  for (const auto& [call, status, body, expected] : std::initializer_list<Case>{
           {pairNew, 200, R"({"code":4711})", "4711"},
           {pairNew, 200, R"({"code":""})", "none"},
           {pairPoll, 200, R"({"ready":false})", "none"},
           {pairPoll, 200, R"({"ready":true})", R"({"ready":true})"},
           {pairPoll, 404, "", R"({"expired":true})"},
           {ticket, 200, R"({"id":12})", "12"},
           {ticket, 200, R"({"id":"12"})", "none"},
           {reply, 200, "", "none"},
           {reply, 429, "", "toomany"},
           {reply, 500, "", "error"},
           {avatar, 200, R"({"url":"http://h/a.png"})", "none"},
           {rating, 401, "", R"({"status":401})"},
           {login, 500, "<html>", "500{}"},
           {login, 403, R"({"why":"unverified"})", R"(403{"why":"unverified"})"},
       }) {
    // Must be set before `call`, which sends its request and waits for the reply at once.
    answer(status, body);
    EXPECT_EQ(call(), expected) << status << body;
  }
}

TEST(Backend, WithoutOneEveryCallFailsAtOnce) {
  auto call = Backend::authPost("login", Json::object());
  // Asked before anything waits: the task has to be finished without a turn of the event loop.
  EXPECT_TRUE(call.isReady());
  EXPECT_EQ(wait(std::move(call)).status, 0);
}
