/*
 * Gives each account its fixed login, finds the account that belongs to a login, and writes a
 * login as a part of addresses.
 */
#include "peers/logins.h"

#include <QUrl>

Login Login::of(Account account) {
  switch (account) {
  case Account::Good: return {"anna.morel", "Tilleul-4821"};
  case Account::Expired: return {"bruno.hale", "Hawthorn-1907"};
  case Account::Empty: return {"chloe.vance", "Sureau-5530"};
  case Account::OneConnection: return {"denis.roche", "Juniper%417364"}; // its "%41" is no "A"
  case Account::Playlist: return {"elise.marsh", "Noisetier-2958"};
  case Account::Portal: break; // known by its MAC address
  }
  return {};
}

std::optional<Account> Login::account() const {
  using enum Account;
  // `Portal` is left out because `of()` has no login for it: a login with both fields empty would
  // otherwise count as that account.
  for (const auto known : {Good, Expired, Empty, OneConnection, Playlist}) {
    const auto login = of(known);
    if (login.user == user && login.password == password) return known;
  }
  return std::nullopt;
}

// Encoding turns a "%" in the password into "%25", so that decoding the path gives back the same
// password.
QString Login::inPath() const { return user + u'/' + QUrl::toPercentEncoding(password); }

QString Login::inQuery() const {
  return "username=" + user + "&password=" + QUrl::toPercentEncoding(password);
}
