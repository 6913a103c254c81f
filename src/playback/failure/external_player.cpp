/*
 * Hands a stream to VLC through a playlist file. The constructor takes a hold on Preload and asks
 * for the account's line, lineFreed() waits for that line, and open() writes the file, starts the
 * program and leaves the object to delete itself when the process finishes. The file goes after 30
 * s, at shutdown or through removeLeftover().
 */
#include "playback/failure/external_player.h"

#include "base/address.h"
#include "base/app_shutdown.h"
#include "base/files.h"
#include "playback/ahead/preload.h"

#include <QDir>
#include <QFileInfo>
#include <QStandardPaths>
#ifndef Q_OS_WIN
#include <unistd.h>
#endif

namespace {

constexpr Millis timeToReadPlaylist = 30s;

QString playlistPath() { return Paths::data(u"other_player.m3u8"_qs); }

QByteArray playlistOf(const QString& address, double start, const QString& title) {
  // simplified() turns line breaks into spaces, so a title can't begin a playlist line of its own.
  QStringList lines{u"#EXTM3U"_qs, u"#EXTINF:-1,"_qs + title.simplified()};
  // Whole seconds only: 83.7 is written as 83, and 0.9 gives no line at all.
  if (int(start) > 0) lines << u"#EXTVLCOPT:start-time=%1"_qs.arg(int(start));
  // Those that VLC can send.
  for (const auto& [name, value] : Address::headersOf(address)) {
    const QString text = QString::fromUtf8(value);
    if (name.compare("User-Agent", Qt::CaseInsensitive) == 0)
      lines << u"#EXTVLCOPT:http-user-agent="_qs + text;
    if (name.compare("Referer", Qt::CaseInsensitive) == 0)
      lines << u"#EXTVLCOPT:http-referrer="_qs + text;
  }
  lines << Address::bare(address).remove(u'\r').remove(u'\n');
  return lines.join(u'\n').toUtf8() + '\n';
}

QCoro::Task<> removePlaylist() {
  QFile::remove(playlistPath());
  co_return;
}

void removePlaylistLater() {
  // Set up on the first call, so the shutdown hook is registered once and later calls reuse the
  // same timer.
  static auto* const timer = [] {
    std::ignore = AppShutdown::registerHook(removePlaylist);
    return new Timer;
  }();
  timer->once(timeToReadPlaylist, [] { detach(removePlaylist()); });
}

} // namespace

QString ExternalPlayer::find() {
#ifdef Q_OS_WIN
  for (const char* variable : {"ProgramFiles", "ProgramFiles(x86)"}) {
    const auto folder = qEnvironmentVariable(variable);
    const auto path = QDir(folder).filePath(u"VideoLAN/VLC/vlc.exe"_qs);
    // With an unset variable the path would be relative to the current folder, hence the check on
    // the folder.
    if (!folder.isEmpty() && QFileInfo(path).isFile()) return path;
  }
  return {};
#else
  return QStandardPaths::findExecutable(u"vlc"_qs);
#endif
}

void ExternalPlayer::removeLeftover() { QFile::remove(playlistPath()); }

ExternalPlayer::ExternalPlayer(const LineClaim& claim) {
  ProviderLines& lines = ProviderLines::get();
  // While others block the line none is requested and _line stays as constructed. The callback
  // given with the request ends VLC.
  if (lines.blockers(claim.account, claim.use).isEmpty())
    _line = lines.request(claim, [this] { terminate(); });
  Preload::get().hold(this);
}

ExternalPlayer::~ExternalPlayer() { Preload::get().release(this); }

QCoro::Task<> ExternalPlayer::lineFreed() {
  std::ignore = co_await withTimeout(_line.granted(), LineEcho::longest);
}

bool ExternalPlayer::open(std::unique_ptr<ExternalPlayer> player, const QString& url, double start,
                          const QString& title) {
  const auto program = find();
  // On each early return the unique_ptr still owns the player, so its destructor gives up the hold
  // on Preload.
  if (program.isEmpty() || !Address::isHttp(url) ||
      !Files::writeAtomic(playlistPath(), playlistOf(url, start, title), Files::Access::OwnerOnly))
    return false;
  // Arranged before the start, so that the file also goes when VLC doesn't come up.
  removePlaylistLater();
  player->setStandardOutputFile(nullDevice());
  player->setStandardErrorFile(nullDevice());
#ifndef Q_OS_WIN
  // In a session of its own, VLC isn't reached by signals meant for this program's terminal.
  player->setChildProcessModifier([] { setsid(); });
#endif
  player->start(program, {QDir::toNativeSeparators(playlistPath())});
  if (!player->waitForStarted()) return false;
  player->_line.noteAsked();
  // From the release on, this connection is the only thing that deletes the object. A QProcess
  // kills its process when destroyed, so it must not be deleted while VLC runs.
  connect(player.get(), &QProcess::finished, player.get(), &QObject::deleteLater);
  std::ignore = player.release();
  return true;
}
