/*
 * Leads the user through saving a backup to a folder and loading one from it. Reading, writing and
 * listing files run in the background, while the store is read and changed outside those calls. An
 * export builds the document, then writes it under a name made of a fixed stem and the time. An
 * import lists the files that carry this stem, and the chosen one is read, parsed and handed to
 * `importInto`, whose refusal is explained by looking at the content again.
 */
#include "account/backup/backup_files.h"

#include "account/backup/backup.h"
#include "base/files.h"
#include "base/worker.h"
#include "pins/pin_question.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/menu.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"

#include <QDir>
#include <QStandardPaths>

namespace {

// The export begins the file's name with it and the import searches for it, so another stem would
// hide the backups already saved.
const QString fileStem = u"tavlo-sauvegarde"_qs;

QString exportTitle() { return I18n::l("Exporter une sauvegarde", "Export a backup"); }
QString importTitle() { return I18n::l("Importer une sauvegarde", "Import a backup"); }

// The texts are taken by value, so they live in the coroutine's own frame while the dialog is
// open.
QCoro::Task<> tell(QString title, QString text) {
  co_await confirm({.title = title, .text = text, .onlyYes = true});
}

// The outer result fails when the file can't be read, and the inner optional is empty when its
// bytes aren't JSON. It is meant for content that was refused: a good document would get the last
// sentence too.
QString refusalOf(const Result<std::optional<Json>>& content) {
  if (!content) return I18n::l("Ce fichier ne peut pas être lu.", "This file can't be read.");
  if (!*content)
    return I18n::l("Ce fichier est incomplet ou abîmé.", "This file is incomplete or damaged.");
  if (Backup::judge(**content) == Backup::Verdict::Newer)
    return I18n::l("Cette sauvegarde vient d'une version plus récente de Tavlo.",
                   "This backup comes from a newer version of Tavlo.");
  return I18n::l("Ce fichier n'est pas une sauvegarde Tavlo.", "This file isn't a Tavlo backup.");
}

QCoro::Task<> importFile(QString path) {
  const auto content = co_await inBackground([path]() -> Result<std::optional<Json>> {
    const auto bytes = Files::read(path);
    if (!bytes) return bytes.failure();
    return json::parse(*bytes);
  });
  // The tests run from left to right, so `importInto` only gets content that was read and parsed.
  // It runs after the wait, not in the background.
  if (!content || !*content || !Backup::importInto(Store::get(), **content))
    co_await tell(I18n::l("Rien n'a été importé", "Nothing was imported"), refusalOf(content));
  else if (co_await Store::get().flush()) // a disk that refuses is told of by the store
    showToast(I18n::l("Sauvegarde importée.", "Backup imported."));
}

} // namespace

QString Backup::folder() {
  // With redirected paths the backups go to the data directory instead of the user's own folders.
  if (Paths::isRedirected()) return Paths::data("backups");
  const QString downloads = QStandardPaths::writableLocation(QStandardPaths::DownloadLocation);
  return QFileInfo(downloads).isDir()
             ? downloads
             : QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
}

QCoro::Task<> Backup::askToExport() {
  if (!co_await confirm(
          {.title = exportTitle(),
           .text = I18n::l("Le fichier contiendra les mots de passe de tes sources : ne le "
                           "partage avec personne.",
                           "The file will hold your sources' passwords: share it with nobody."),
           .yes = I18n::l("Exporter", "Export")}))
    co_return;

  // The name goes down to the minute, so two exports within the same minute get the same path.
  const QString path =
      folder() + u'/' + fileStem + Clock::now().toString(u"-yyyy-MM-dd-HHmm") + ".json";
  // `exportFrom` runs while the capture is made, before the background work begins, so the worker
  // has a finished document and never touches the store.
  const auto written = co_await inBackground([path, document = exportFrom(Store::get())] {
    // Text that isn't valid UTF-8 is replaced, where the default handler would throw.
    const std::string text = document.dump(2, ' ', false, Json::error_handler_t::replace);
    return Files::writeAtomic(path, text, Files::Access::OwnerOnly).ok();
  });
  if (written)
    co_await tell(I18n::l("Sauvegarde enregistrée", "Backup saved"),
                  QDir::toNativeSeparators(path));
  else
    co_await tell(exportTitle(), I18n::l("La sauvegarde n'a pas pu être écrite dans %1.",
                                         "The backup couldn't be written to %1.")
                                     .arg(QDir::toNativeSeparators(folder())));
}

QCoro::Task<> Backup::askToImport() {
  if (!co_await askAnAdult(PinQuestion::toTakeAHousehold())) co_return;

  const QFileInfoList found = co_await inBackground([folder = folder()] {
    // The asterisks also find renamed copies, such as one with "old-" before the stem or " (1)"
    // before the ending.
    return QDir(folder).entryInfoList({u'*' + fileStem + "*.json"}, QDir::Files, QDir::Time);
  });
  const QString place = QDir::toNativeSeparators(folder());
  if (found.isEmpty())
    co_return co_await tell(importTitle(),
                            I18n::l("Aucune sauvegarde dans %1. Copie le fichier à cet endroit.",
                                    "No backup in %1. Copy the file there.")
                                .arg(place));

  Menu menu{.title = importTitle(), .subtitle = place};
  // Nothing is read yet: each row carries a copy of its file's path, and only the chosen one
  // starts an import.
  for (const QFileInfo& file : found)
    menu.rows.push_back(
        {{.icon = "save", .text = file.fileName(), .subtitle = Format::size(file.size())},
         [path = file.filePath()] { return importFile(path); }});
  co_await openMenu(menu);
}
