/*
 * Holds the dialogs that rename, decorate, delete and import personal lists. The menu's rows each
 * start a coroutine that asks, writes to the store and reports a failed write itself. An import
 * runs in steps: choose a file, read and parse it in the background, match its rows under a
 * progress dialog, then report the result. An empty result from reading means that the file is no
 * export, while a failure means that it can't be read.
 */
#include "library/lists/list_dialogs.h"

#include "base/charset.h"
#include "base/files.h"
#include "base/worker.h"
#include "library/lists/list_import.h"
#include "lists/add_to_list.h"
#include "store/store.h"
#include "ui/pages/choose_file.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

#include <QFileInfo>

namespace {

// The list is taken by value, as in the coroutines below, because a reference to the menu's copy
// might not last through the waits.
QCoro::Task<> renameList(MediaList list) {
  const auto name = co_await promptText({.title = I18n::l("Renommer", "Rename"),
                                         .value = listName(list),
                                         .hint = I18n::l("Nom de la liste", "Name of the list"),
                                         .maxLength = 40});
  // A dismissed dialog and a name of nothing but spaces both leave the list as it is.
  if (!name || name->trimmed().isEmpty()) co_return;
  if (!co_await Store::get().lists().rename(list.id, name->trimmed())) tellListUnsaved();
}

QCoro::Task<> setEmoji(MediaList list, QString emoji) {
  // The name is passed along unchanged, as rename() takes it ahead of the emoji.
  if (!co_await Store::get().lists().rename(list.id, listName(list), emoji)) tellListUnsaved();
}

QCoro::Task<> chooseEmoji(MediaList list) {
  Menu menu{.title = I18n::l("Changer l’emoji", "Change the emoji")};
  // The emojis are parted by single spaces, so a doubled space would add an empty choice.
  for (const QString& emoji : u"🍿 🎬 ⭐ 😂 😱 🚀 🔍 🎃 🎄 🧸 🏠 📥"_qs.split(u' '))
    menu.rows.push_back(choiceRow(emoji + u"  "_qs + listName(list), emoji == list.emoji,
                                  [=] { return setEmoji(list, emoji); }));
  return openMenu(menu);
}

QCoro::Task<> deleteList(MediaList list) {
  if (!co_await confirm({.title = I18n::l("Supprimer la liste ?", "Delete the list?"),
                         .text = listTitle(list),
                         .yes = I18n::l("Supprimer", "Delete"),
                         .danger = true}))
    co_return;
  if (!co_await Store::get().lists().remove(list.id)) tellListUnsaved();
}

/// Blocks. A file that is far too large for an export is none.
Result<QList<ListImport::Row>> readExport(const QString& path) {
  // 32 MiB, checked before reading so that a huge file is never loaded. It ends as an empty
  // result, and the user is told that it is no list export.
  constexpr qint64 largest = 32 * 1024 * 1024;
  if (QFileInfo(path).size() > largest) return QList<ListImport::Row>();
  const auto bytes = Files::read(path);
  if (!bytes) return bytes.failure();
  return ListImport::parse(decodedText(*bytes));
}

QCoro::Task<Result<ListImport::Outcome>> importWithProgress(QList<ListImport::Row> rows,
                                                            QString name) {
  // Lives in this coroutine until the import has ended. The callback refers to it and to `rows`,
  // which is why the import is awaited here and not just returned.
  BusyDialog dialog;
  co_return co_await ListImport::importInto(
      Store::get().sources().currentId(), rows, name, [&](qsizetype done) {
        // The label changes at 1, 11, 21 and so on: the first row sets it at once, and the others
        // don't each cause an update.
        if (done % 10 == 1)
          dialog.setLabel(
              I18n::l("Import : %1 sur %2", "Importing: %1 of %2").arg(done).arg(rows.size()));
        // False makes the import stop with Failure::Cancelled.
        return !dialog.wasDismissed();
      });
}

QString unmatchedText(const QStringList& titles) {
  // Limits the names, not the count: with 501 titles the text says 501, names 500 and ends in an
  // ellipsis.
  constexpr qsizetype mostNamed = 500;
  if (titles.isEmpty()) return {};
  return I18n::l("Introuvables dans ton catalogue : %1", "Not found in your catalog: %1")
             .arg(titles.size()) +
         u"\n\n"_qs + titles.mid(0, mostNamed).join(u'\n') +
         (titles.size() > mostNamed ? u"\n…"_qs : QString());
}

} // namespace

QCoro::Task<> showListMenu(MediaList list) {
  Menu menu{.title = listTitle(list),
            .rows = {{{.icon = "edit", .text = I18n::l("Renommer", "Rename")},
                      [list] { return renameList(list); }},
                     {{.icon = "star", .text = I18n::l("Changer l’emoji", "Change the emoji")},
                      [list] { return chooseEmoji(list); }}}};
  // The shared list can be renamed but gets no row to delete it.
  if (list.id != MediaList::sharedId)
    menu.rows.push_back({{.icon = "delete", .text = I18n::l("Supprimer", "Delete"), .danger = true},
                         [list] { return deleteList(list); }});
  return openMenu(menu);
}

QCoro::Task<> importListFile() {
  const QString path = co_await chooseFile(
      {.title = I18n::l("Importer un CSV", "Import CSV"), .icon = "list", .patterns = {"*.csv"}});
  if (path.isEmpty()) co_return;
  // Reading and parsing block, so they are kept off the interface's thread.
  const auto rows = co_await inBackground([path] { return readExport(path); });
  if (!rows) co_return showToast(I18n::l("Ce fichier est illisible.", "This file can't be read."));
  if (rows->isEmpty())
    co_return showToast(I18n::l("Ce fichier n’est pas un export de liste Letterboxd ou IMDb.",
                                "This file is not a Letterboxd or IMDb list export."));

  // Only the file's name is searched, so a folder called "watchlist" has no effect.
  const bool isWatchlist = QFileInfo(path).fileName().contains(u"watchlist", Qt::CaseInsensitive);
  const auto outcome = co_await importWithProgress(
      *rows, isWatchlist ? I18n::l("À voir (importée)", "Watchlist (imported)")
                         : I18n::l("Liste importée", "Imported list"));
  if (!outcome) {
    // Whoever dismissed the progress dialog knows that it stopped and is told nothing more.
    if (outcome.failure().kind != Failure::Cancelled) tellListUnsaved();
    co_return;
  }
  // The count covers distinct titles added, so with the unmatched ones it may come to less than
  // the rows of the file.
  co_await confirm({.title = I18n::l("Titres ajoutés : %1", "Titles added: %1").arg(outcome->added),
                    .text = unmatchedText(outcome->unmatched),
                    .onlyYes = true});
}
