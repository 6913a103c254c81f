#include "base/program_name.h"

#include "base/worker.h"

#include <QSet>
#include <QUrl>
#include <algorithm>
#include <mutex>

namespace {

struct KnownServers {
  std::mutex mutex;
  QSet<QString> wantWellKnown;
  /// By name, for this run.
  QHash<QByteArray, QSet<QString>> accepted;
  std::function<void(const QStringList&)> keep;
};

/// Never destroyed: threads ask until the process ends.
KnownServers& knownServers() {
  static auto* const known = new KnownServers;
  return *known;
}

QString serverOf(const QString& url) {
  return QUrl(url).authority(QUrl::FullyEncoded).section(u'@', -1);
}

} // namespace

bool ProgramName::isIn(const Address::Headers& headers) {
  return std::ranges::any_of(headers, [](const auto& header) {
    return header.first.compare("User-Agent", Qt::CaseInsensitive) == 0;
  });
}

QByteArray ProgramName::at(const QString& url, const QByteArray& own) {
  KnownServers& known = knownServers();
  const std::scoped_lock lock(known.mutex);
  const bool isWanted =
      !known.wantWellKnown.isEmpty() && known.wantWellKnown.contains(serverOf(url));
  return isWanted ? QByteArray(wellKnown) : own;
}

bool ProgramName::mayBeRefused(const QString& url, const QByteArray& name, int status) {
  if ((status != 401 && status != 403) || name == wellKnown) return false;
  KnownServers& known = knownServers();
  const std::scoped_lock lock(known.mutex);
  return !known.accepted.value(name).contains(serverOf(url));
}

void ProgramName::noteAccepted(const QString& url, const QByteArray& name) {
  KnownServers& known = knownServers();
  const std::scoped_lock lock(known.mutex);
  if (name != wellKnown) {
    known.accepted[name] << serverOf(url);
    return;
  }
  const auto before = known.wantWellKnown.size();
  known.wantWellKnown << serverOf(url);
  if (known.wantWellKnown.size() > before && known.keep)
    onMainThread([keep = known.keep, servers = known.wantWellKnown.values()] { keep(servers); });
}

void ProgramName::restore(const QStringList& servers) {
  KnownServers& known = knownServers();
  const std::scoped_lock lock(known.mutex);
  known.wantWellKnown = QSet<QString>(servers.begin(), servers.end());
}

void ProgramName::whenLearnt(std::function<void(const QStringList&)> keep) {
  KnownServers& known = knownServers();
  const std::scoped_lock lock(known.mutex);
  known.keep = std::move(keep);
}
