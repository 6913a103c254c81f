#include "playback/failure/external_player.h"

#include "base/address.h"

#include <QDir>
#include <QFileInfo>
#include <QProcess>
#include <QStandardPaths>

QString ExternalPlayer::find() {
#ifdef Q_OS_WIN
  for (const char* variable : {"ProgramFiles", "ProgramFiles(x86)"}) {
    const auto folder = qEnvironmentVariable(variable);
    const auto path = QDir(folder).filePath(u"VideoLAN/VLC/vlc.exe"_qs);
    if (!folder.isEmpty() && QFileInfo(path).isFile()) return path;
  }
  return {};
#else
  return QStandardPaths::findExecutable(u"vlc"_qs);
#endif
}

QStringList ExternalPlayer::arguments(const QString& url, double start, const QString& title) {
  QStringList arguments{url};
  if (int(start) > 0) arguments << u"--start-time=%1"_qs.arg(int(start));
  if (!title.isEmpty()) arguments << u"--meta-title="_qs + title;
  return arguments;
}

bool ExternalPlayer::open(const QString& url, double start, const QString& title) {
  const auto program = find();
  return !program.isEmpty() && address::isHttp(url) &&
         QProcess::startDetached(program, arguments(url, start, title));
}
