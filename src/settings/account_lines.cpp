/*
 * Makes the settings lines for the account and for backups. Both functions build their list afresh
 * from the state at the call, so a caller must ask again after a sign-in or a change of profile.
 */
#include "settings/account_lines.h"

#include "account/backup/backup_files.h"
#include "account/user_account.h"
#include "store/store.h"
#include "ui/texts/i18n.h"

SettingList accountLines() {
  if (!UserAccount::isOffered()) return {};
  SettingList lines{Setting::heading("account", I18n::l("Compte", "Account")),
                    Setting{{.key = "account", .kind = "account"}}};
  // Needs both: someone signed in, and a profile that isn't for kids.
  if (UserAccount::get().isSignedIn() && !Store::get().profiles().currentIsKids())
    lines << Setting{{.key = "beta", .kind = "beta"}};
  return lines;
}

// Depends on neither backend nor account, so these lines are there for everyone. The actions start
// their task detached, and a press returns at once.
SettingList backupLines() {
  return {
      Setting::heading("backup", I18n::l("Sauvegarde", "Backup")),
      Setting::action("export_backup",
                      {I18n::l("Exporter une sauvegarde", "Export a backup"),
                       I18n::l("Sources, profils, favoris, historique et réglages dans un fichier",
                               "Sources, profiles, favorites, history and settings in one file")},
                      [] { detach(Backup::askToExport()); }),
      Setting::action("import_backup",
                      {I18n::l("Importer une sauvegarde", "Import a backup"),
                       I18n::l("Ajoute ce qui manque ici et reprend ses réglages",
                               "Adds what is missing here, and takes its settings")},
                      [] { detach(Backup::askToImport()); }),
  };
}
