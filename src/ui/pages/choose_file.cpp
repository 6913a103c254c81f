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
  QString above; ///< empty at the top
  QFileInfoList folders;
  QFileInfoList files; ///< the newest first
};

/// Blocks.
FolderContent contentOf(const QString& path, const QStringList& patterns) {
  QDir folder(path);
  FolderContent content{
      .folders = folder.entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot | QDir::Readable,
                                      QDir::Name | QDir::IgnoreCase | QDir::LocaleAware),
      .files = folder.entryInfoList(patterns, QDir::Files | QDir::Readable, QDir::Time)};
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
  FileChoice(FileQuestion question, QString folder)
      : _question(std::move(question)), _path(std::move(folder)) {
    detach(enter(_path));
  }

  Menu menu();
  /// Its path; empty until then.
  const QString& chosen() const { return _chosen; }

private:
  QCoro::Task<> enter(QString path);
  void show(QString path, std::optional<FolderContent> content);
  MenuRow folderRow(const QString& path, const QString& icon, const QString& name);

  const FileQuestion _question;
  QString _path;
  std::optional<FolderContent> _content; ///< none while it is read
  QString _chosen;
  Turn _reading;
};

QCoro::Task<> FileChoice::enter(QString path) {
  const auto wanted = _reading.next();
  const Pending<FolderContent> reading;
  whenDone(
      inBackground([path, patterns = _question.patterns] { return contentOf(path, patterns); }),
      [reading](const FolderContent& content) { reading.resolve(content); });
  // The folder before stays that long, so that nothing flickers.
  const bool isSlow = !co_await withTimeout(reading, 150ms);
  if (isSlow && wanted()) show(path, std::nullopt);
  const FolderContent content = co_await reading;
  if (wanted()) show(path, content);
}

void FileChoice::show(QString path, std::optional<FolderContent> content) {
  _path = std::move(path);
  _content = std::move(content);
  refreshMenus();
}

MenuRow FileChoice::folderRow(const QString& path, const QString& icon, const QString& name) {
  const SheetRow look{.code = path, .icon = icon, .text = name, .opens = true, .stays = true};
  return {look, [=, this] { return enter(path); }};
}

Menu FileChoice::menu() {
  Menu menu{.title = _question.title, .subtitle = QDir::toNativeSeparators(_path)};
  if (!_content) {
    menu.rows.push_back({{.text = I18n::l("Chargement…", "Loading…"), .info = true}});
    return menu;
  }
  if (!_content->above.isEmpty())
    menu.rows.push_back(
        folderRow(_content->above, "arrow_upward", I18n::l("Dossier parent", "Parent folder")));
  const size_t ahead = menu.rows.size();
  for (const QFileInfo& folder : _content->folders) {
    const QString path = folder.filePath();
    const QString name = folder.fileName();
    menu.rows.push_back(
        folderRow(path, "folder", name.isEmpty() ? QDir::toNativeSeparators(path) : name));
  }
  const size_t firstFile = menu.rows.size();
  for (const QFileInfo& file : _content->files)
    menu.rows.push_back(
        {{.code = file.filePath(),
          .icon = _question.icon,
          .text = file.fileName(),
          .subtitle = Format::day(file.lastModified()) + u"  ·  "_qs + Format::size(file.size())},
         [=, this] { _chosen = file.filePath(); }});
  if (const size_t start = _content->files.isEmpty() ? ahead : firstFile; start < menu.rows.size())
    menu.rows[start].takesFocus = true;
  if (_content->files.isEmpty())
    menu.rows.push_back(
        {{.text = I18n::l("Aucun fichier %1 dans ce dossier", "No %1 file in this folder")
                      .arg(QStringList(_question.patterns)
                               .replaceInStrings("*.", "")
                               .join(u", ")
                               .toUpper()),
          .info = true}});
  return menu;
}

QString firstFolder(QStandardPaths::StandardLocation place) {
  const QString wished = QStandardPaths::writableLocation(place);
  return QFileInfo(wished).isDir() ? wished : QDir::homePath();
}

} // namespace

QCoro::Task<QString> chooseFile(FileQuestion question) {
  const QString folder = firstFolder(question.place);
  FileChoice choice(std::move(question), folder);
  co_await openMenu([&choice] { return choice.menu(); });
  co_return QString(choice.chosen());
}
