/*
 * Lets the user walk through folders in a menu and gives back the path of one file. Entering a
 * folder reads it in the background, stores the result in `_folder` and has the menus refreshed;
 * `menu` builds all rows from that one state. Folder rows lead back into `enter`, file rows set
 * `_chosen`, and `chooseFile` returns that once the menu is done.
 */
#include "ui/pages/choose_file.h"

#include "base/turn.h"
#include "base/worker.h"
#include "ui/pages/menu.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"

#include <QDir>
#include <algorithm>

namespace {

struct FolderContent {
  QString path;
  bool isRead = false;
  QString above; ///< empty at the top
  QFileInfoList folders;
  QFileInfoList files; ///< the newest first
};

/// Blocks. Gives the home in place of a folder that isn't there.
FolderContent contentOf(const QString& path, const QStringList& patterns) {
  QDir folder(path);
  if (!folder.exists()) folder = QDir::home();
  FolderContent content{
      .path = folder.path(),
      .isRead = true,
      .folders = folder.entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot | QDir::Readable,
                                      QDir::Name | QDir::IgnoreCase | QDir::LocaleAware),
      .files = folder.entryInfoList(patterns, QDir::Files | QDir::Readable, QDir::Time)};
  // Only after both lists are read, since `cdUp` changes `folder` itself. When it fails, the
  // folder stays the root, which is then taken out of the drives: at `C:/` the others remain, and
  // at `/` none.
  if (folder.cdUp()) {
    content.above = folder.path();
  } else { // another disk, where each has a letter
    content.folders += QDir::drives();
    content.folders.removeOne(QFileInfo(folder.path()));
  }
  return content;
}

/// Goes from folder to folder until a file is chosen.
class FileChoice {
public:
  explicit FileChoice(FileQuestion question) : _question(std::move(question)) {
    detach(enter(QStandardPaths::writableLocation(_question.place)));
  }

  Menu menu();
  /// Its path; empty until then.
  const QString& chosen() const { return _chosen; }

private:
  // Takes the path by value, since the coroutine still needs it after its caller has gone on.
  QCoro::Task<> enter(QString path);
  void show(FolderContent folder);
  MenuRow folderRow(const QString& path, const QString& icon, const QString& name);

  const FileQuestion _question;
  // Not read at first, so the menu opens with the loading row.
  FolderContent _folder;
  QString _chosen;
  Turn _reading;
};

QCoro::Task<> FileChoice::enter(QString path) {
  // Asked again after the waits: the user may have entered another folder meanwhile, and a late
  // answer must not replace the newer one.
  const auto wanted = _reading.next();
  // Awaited twice below, first for a limited time and then until the content is there.
  const Pending<FolderContent> reading;
  whenDone(
      inBackground([path, patterns = _question.patterns] { return contentOf(path, patterns); }),
      [reading](const FolderContent& content) { reading.resolve(content); });
  // The folder before stays that long, so that nothing flickers.
  const bool isSlow = !co_await withTimeout(reading, 150ms);
  // A folder with nothing but its path counts as unread, which makes `menu` show the loading row.
  if (isSlow && wanted()) show({.path = path});
  const FolderContent folder = co_await reading;
  if (wanted()) show(folder);
}

void FileChoice::show(FolderContent folder) {
  _folder = std::move(folder);
  refreshMenus();
}

MenuRow FileChoice::folderRow(const QString& path, const QString& icon, const QString& name) {
  const SheetRow look{.code = path, .icon = icon, .text = name, .opens = true, .stays = true};
  // Holds a copy of the path but only the address of this object, which must therefore outlive the
  // rows.
  return {look, [=, this] { return enter(path); }};
}

Menu FileChoice::menu() {
  Menu menu{.title = _question.title, .subtitle = QDir::toNativeSeparators(_folder.path)};
  if (!_folder.isRead) {
    menu.rows.push_back({{.text = I18n::l("Chargement…", "Loading…"), .info = true}});
    return menu;
  }
  if (!_folder.above.isEmpty())
    menu.rows.push_back(
        folderRow(_folder.above, "arrow_upward", I18n::l("Dossier parent", "Parent folder")));
  const size_t ahead = menu.rows.size();
  for (const QFileInfo& folder : _folder.folders) {
    const QString path = folder.filePath();
    // The root of a drive has no name, so its path stands in.
    const QString name = folder.fileName();
    menu.rows.push_back(
        folderRow(path, "folder", name.isEmpty() ? QDir::toNativeSeparators(path) : name));
  }
  const size_t firstFile = menu.rows.size();
  for (const QFileInfo& file : _folder.files)
    menu.rows.push_back(
        {{.code = file.filePath(),
          .icon = _question.icon,
          .text = file.fileName(),
          .subtitle = Format::day(file.lastModified()) + u"  ·  "_qs + Format::size(file.size())},
         [=, this] { _chosen = file.filePath(); }});
  // The focus starts on the first file, else on the first folder, past the parent's row. With a
  // parent, 2 folders and 3 files that is row 3; without the files, row 1. This has to precede the
  // note below, which would otherwise take the focus in an empty folder.
  if (const size_t start = _folder.files.isEmpty() ? ahead : firstFile; start < menu.rows.size())
    menu.rows[start].takesFocus = true;
  if (_folder.files.isEmpty())
    menu.rows.push_back(
        {{.text = I18n::l("Aucun fichier %1 dans ce dossier", "No %1 file in this folder")
                      .arg(QStringList(_question.patterns)
                               .replaceInStrings("*.", "")
                               .join(u", ")
                               .toUpper()),
          .info = true}});
  return menu;
}

} // namespace

QCoro::Task<QString> chooseFile(FileQuestion question) {
  // Stays in the coroutine's frame while the menu is open, because the closure refers to it.
  FileChoice choice(std::move(question));
  co_await openMenu([&choice] { return choice.menu(); });
  // Empty if the menu ended without a choice.
  co_return QString(choice.chosen());
}
