#include "base/app_log.h"

#include "base/clock.h"
#include "base/files.h"
#include "base/pattern.h"
#include "base/secrets.h"

#include <QDir>
#include <condition_variable>
#include <mutex>
#include <thread>

namespace {

constexpr qsizetype ringLines = 600;
constexpr qsizetype queuedLines = 1200;
constexpr qsizetype lineLength = 400;
constexpr qsizetype fileCharacters = 4 * 1024 * 1024;

QString sessionFile() { return Paths::data("logs/session.log"); }
QString previousFile() { return Paths::data("logs/session_prev.log"); }

void push(QStringList& lines, const QString& line, qsizetype most) {
  lines << line;
  if (lines.size() > most) lines.removeFirst();
}

/// Writes on a thread of its own, so that the lines of a frozen interface still reach the disk.
class Journal {
public:
  /// Never destroyed: threads log until the process ends.
  static Journal& get() {
    static auto* const journal = new Journal;
    return *journal;
  }

  void open() {
    const std::scoped_lock lock(_writing);
    if (_file.isOpen()) return;
    QDir().mkpath(Paths::data("logs"));
    // When the old file can't be moved, this run is appended to it.
    (void)Files::replace(sessionFile(), previousFile());
    _file.setFileName(sessionFile());
    if (_file.open(QIODevice::Append)) std::thread([this] { writeWhenDue(); }).detach();
  }

  void add(const QString& line, Millis within) {
    const std::scoped_lock lock(_mutex);
    push(_ring, line, ringLines);
    push(_queue, line, queuedLines);
    const auto due = std::chrono::steady_clock::now() + within;
    if (_due && *_due <= due) return;
    _due = due;
    _dueChanged.notify_one();
  }

  QStringList tail(int count) {
    const std::scoped_lock lock(_mutex);
    return _ring.mid(std::max<qsizetype>(_ring.size() - count, 0));
  }

  void flush() {
    const std::scoped_lock lock(_writing);
    if (!_file.isOpen()) return;
    const QStringList lines = takeQueue();
    if (lines.isEmpty() || _capped) return;
    QString chunk = lines.join(u'\n') + u'\n';
    _written += chunk.size();
    _capped = _written > fileCharacters;
    if (_capped) chunk += "=== journal capped at 4 MB ===\n";
    if (_file.write(chunk.toUtf8()) < 0 || !_file.flush()) _capped = true;
  }

private:
  QStringList takeQueue() {
    const std::scoped_lock lock(_mutex);
    _due.reset();
    return std::exchange(_queue, {});
  }

  [[noreturn]] void writeWhenDue() {
    for (;; flush()) {
      std::unique_lock lock(_mutex);
      while (!_due || std::chrono::steady_clock::now() < *_due) {
        if (const auto due = _due)
          _dueChanged.wait_until(lock, *due);
        else
          _dueChanged.wait(lock);
      }
    }
  }

  std::mutex _mutex;
  QStringList _ring;
  QStringList _queue;
  std::optional<std::chrono::steady_clock::time_point> _due;
  std::condition_variable _dueChanged;

  std::mutex _writing;
  QFile _file;
  qsizetype _written = 0;
  bool _capped = false;
};

} // namespace

void AppLog::init() { Journal::get().open(); }

void AppLog::add(const QString& tag, const QString& text) {
  const bool urgent = tag == u"err" || tag == u"report" || tag == u"freeze";
  const QString time = Clock::now().time().toString(u"HH:mm:ss.zzz");
  Journal::get().add(time + " [" + tag + "] " + scrub(text).left(lineLength), urgent ? 120ms : 2s);
}

void AppLog::flushNow() { Journal::get().flush(); }

QString AppLog::scrub(const QString& text) {
  if (!text.contains(u'=') && !text.contains(u"://")) return Secrets::masked(text);
  static const Pattern parameter(
      uR"((username|user|login|password|pass|pwd|token|apikey|api_key|[?&]t)=[^&\s"]+)",
      Pattern::IgnoreCase);
  static const Pattern panelPath(
      uR"((/(?:live|movie|movies|series|vod|timeshift|streaming|play)/)[^/\s]+/[^/\s]+/)");
  static const Pattern shortPath(uR"((://[^/\s]+/)[^/\s]+/[^/\s]+/(?=\d+(\.\w{2,4})?([?\s"]|$)))");
  static const Pattern basicAuth(uR"(://[^/@:\s]+:[^/@\s]+@)");
  static const Pattern mac(u"(mac=)[0-9A-Fa-f%3Aa:]{10,}");
  QString masked = parameter.replaced(Secrets::masked(text), u"$1=***");
  masked = panelPath.replaced(masked, u"$1***/***/");
  masked = shortPath.replaced(masked, u"$1***/***/");
  masked = basicAuth.replaced(masked, u"://***@");
  return mac.replaced(masked, u"$1***");
}

QStringList AppLog::tail(int count) { return Journal::get().tail(count); }

QString AppLog::dump(int count) { return tail(count).join(u'\n'); }

QString AppLog::todayJournal() {
  flushNow();
  QStringList parts;
  const auto addFile = [&](const QString& heading, const QString& path) {
    if (const auto content = Files::read(path)) parts << heading << QString::fromUtf8(*content);
  };
  if (QFileInfo(previousFile()).lastModified().date() == Clock::now().date())
    addFile("=== previous session ===", previousFile());
  addFile("=== this session ===", sessionFile());
  return (parts.isEmpty() ? dump(ringLines) : parts.join(u'\n')).right(400'000);
}

QString AppLog::previousSessionTail() {
  constexpr qint64 tailBytes = 12'000;
  QFile file(previousFile());
  if (!file.open(QIODevice::ReadOnly)) return {};
  const qint64 from = std::max<qint64>(file.size() - tailBytes, 0);
  file.seek(from);
  const QString text = QString::fromUtf8(file.readAll());
  const qsizetype secondLine = text.indexOf(u'\n') + 1;
  return from > 0 && secondLine < text.size() ? text.mid(secondLine) : text;
}

void AppLog::uncaught(const std::exception& error) {
  const QString message = scrub(QString::fromUtf8(error.what()));
  if (onUncaught)
    onUncaught(message);
  else
    add("err", message);
}
