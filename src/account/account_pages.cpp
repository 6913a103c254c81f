/*
 * Hooks the account into the application. Two screens are registered by name; at start, where
 * accounts are offered, the backend is told the language, a listener repeats that whenever the
 * setting changes, and a first cloud sync is launched.
 */
#include "account/account_pages.h"

#include "account/sync/cloud_sync.h"
#include "account/user_account.h"
#include "backend/backend.h"
#include "store/store.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

namespace {

// Without a signed-in account nothing is sent, as the call needs its token. The caller doesn't
// wait for the reply.
void reportLanguage() {
  const UserAccount& account = UserAccount::get();
  const AppLang lang = I18n::resolve(Store::get().settings().get(setting::lang));
  if (account.isSignedIn()) detach(Backend::accountLang(account.token(), I18n::code(lang)));
}

} // namespace

void addAccountPages(Pages& pages) {
  pages.add("account", "Tavlo.Account", "AccountScreen");
  pages.add("restore_session", "Tavlo.Account", "RestoreSessionScreen");
}

void startAccountServices() {
  if (!UserAccount::isOffered()) return;
  reportLanguage();
  QObject::connect(&Store::get(), &Store::settingChanged, [](const QString& key) {
    if (key == setting::lang) reportLanguage();
  });
  detach(CloudSync::get().sync());
}
