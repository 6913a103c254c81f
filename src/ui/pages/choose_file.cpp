#include "ui/pages/choose_file.h"

#include "base/worker.h"
#include "ui/pages/sheet.h"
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

Sheet sheetOf(const FileQuestion& question, const QString& path, const FolderContent& content) {
  Sheet sheet{.title = question.title, .subtitle = QDir::toNativeSeparators(path)};
  if (!content.above.isEmpty())
    sheet.rows.push_back({.code = content.above,
                          .icon = "arrow_upward",
                          .text = I18n::l("Dossier parent", "Parent folder")});
  for (const QFileInfo& folder : content.folders)
    sheet.rows.push_back({.code = folder.filePath(),
                          .icon = "folder",
                          .text = folder.fileName().isEmpty()
                                      ? QDir::toNativeSeparators(folder.filePath())
                                      : folder.fileName(),
                          .opens = true});
  for (const QFileInfo& file : content.files)
    sheet.rows.push_back(
        {.code = file.filePath(),
         .icon = question.icon,
         .text = file.fileName(),
         .subtitle = Format::day(file.lastModified()) + u"  ·  "_qs + Format::size(file.size())});
  if (content.files.isEmpty())
    sheet.rows.push_back(
        {.text = I18n::l("Aucun fichier %1 dans ce dossier", "No %1 file in this folder")
                     .arg(QStringList(question.patterns)
                              .replaceInStrings("*.", "")
                              .join(u", ")
                              .toUpper()),
         .info = true});
  const QFileInfoList& ahead = content.files.isEmpty() ? content.folders : content.files;
  if (!ahead.isEmpty()) sheet.focus = ahead.first().filePath();
  return sheet;
}

QString firstFolder(QStandardPaths::StandardLocation place) {
  const QString wished = QStandardPaths::writableLocation(place);
  return QFileInfo(wished).isDir() ? wished : QDir::homePath();
}

} // namespace

QCoro::Task<QString> chooseFile(FileQuestion question) {
  for (QString path = firstFolder(question.place);;) {
    const FolderContent content = co_await inBackground(
        [path, patterns = question.patterns] { return contentOf(path, patterns); });
    SheetPanel* const panel = openSheet(sheetOf(question, path, content));
    const QString chosen = panel ? co_await panel->answer() : QString();
    if (chosen.isEmpty() || std::ranges::count(content.files, chosen, &QFileInfo::filePath) > 0)
      co_return chosen;
    path = chosen;
  }
}
