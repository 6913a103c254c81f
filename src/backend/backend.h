#pragma once

#include "base/http.h"

/// What the backend said to a step of signing in.
struct AuthResult {
  int status = 0; ///< 0: no answer
  Json data = Json::object();
};

/// The program's own service. Nothing is retried and nothing throws: each call has its own plain
/// failure value. Without a configured backend every call fails at once.
namespace Backend {

/// A request for `path`, with the access token, the backend's trust and, when given, the account.
HttpRequest request(const QString& path, Millis timeout, const QString& user = {});
/// The same as a POST; a null body sends none.
HttpRequest post(const QString& path, const Json& body, Millis timeout, const QString& user = {});

// The account.
QCoro::Task<> accountLang(QString token, QString lang);
QCoro::Task<std::optional<Json>> me(QString token);
/// `action`: "login", "register", "verify", "resend", "request-reset" or "reset".
QCoro::Task<AuthResult> authPost(QString action, Json body);
QCoro::Task<std::optional<QString>> betaRequest(QString token);
/// The https address of the stored picture.
QCoro::Task<std::optional<QString>> uploadAvatar(QString token, QByteArray png);

// Entering a source from a phone.
QCoro::Task<std::optional<QString>> pairNew();
/// The source once it is ready, or {"expired": true}.
QCoro::Task<std::optional<Json>> pairPoll(QString code);

// Titles.
QCoro::Task<std::optional<Json>> stalkerCatalog(QString portal, QString mac, QString kind);
QCoro::Task<std::optional<QString>> trailer(QString query, QString lang, QString kind = "movie");
/// By title; empty on failure.
QCoro::Task<Json> ratings(QStringList titles);
/// The new average, or {"status": 401}.
QCoro::Task<std::optional<Json>> submitRating(QString profile, QString title, int stars);
QCoro::Task<std::optional<QString>> aiChat(Json messages, int maxTokens, double temperature = 0.7);

// Recommendations between users.
QCoro::Task<std::vector<Json>> recoInbox(QString token);
QCoro::Task<bool> recoSend(QString token, Json payload);
QCoro::Task<> recoDismiss(QString token, qint64 id);

// Support.
QCoro::Task<std::vector<Json>> myTickets(QString token);
/// The ticket's number. `token` may be empty.
QCoro::Task<std::optional<qint64>> createTicket(QString subject, QString body, QString kind,
                                                QString appVersion, QString token);
/// None when it was taken, else "toomany" or "error".
QCoro::Task<std::optional<QString>> replyTicket(qint64 id, QString body, QString token);
QCoro::Task<std::vector<Json>> changelog(QString lang);

} // namespace Backend
