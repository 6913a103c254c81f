#pragma once

#include "peers/services/backend.h"

/// The backend's accounts. An account's token is the same on all its devices until it is withdrawn;
/// five failed attempts in a row lock an address for a minute. No mail leaves: its code is printed,
/// and lies at "/desk/mail".
class Accounts final : public Service {
public:
  Accounts(QString address, Backend& backend) : _address(std::move(address)), _backend(backend) {}

  std::optional<ServedReply> answer(const ServedRequest& request, HttpCall& call) override;

private:
  struct User {
    QString email;
    QString password;
    QString token;
    QString code; ///< of the last mail, until it is used
    QString beta = "none";
    bool isVerified = false;
    int failures = 0;
    std::chrono::milliseconds lockedUntil{};
  };

  ServedReply ofSignedIn(const QString& path, const ServedRequest& request);
  [[nodiscard]] ServedReply signUp(const QString& email, const QString& password);
  ServedReply authenticate(const QString& action, const QJsonObject& body);
  ServedReply atTheDesk(const QString& path, const QString& email);
  static ServedReply attempt(User& user, bool isRight);
  void mail(User& user);

  QString _address;
  Backend& _backend;
  QHash<QString, User> _users; ///< by address, in lower case
  QStringList _withdrawnKeys;
  int _mails = 0;
};
