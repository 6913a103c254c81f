#include "guide/xmltv/xmltv_guide.h"

#include "base/address.h"
#include "base/app_log.h"
#include "base/files.h"
#include "base/http.h"
#include "guide/xmltv/guide_builder.h"
#include "store/credential_marks.h"

#include <QCryptographicHash>
#include <QDir>

namespace {

constexpr Millis freshFor = 12h;

struct GuidePaths {
  explicit GuidePaths(const QString& sourceId)
      : stem(XmltvGuide::dir() + u'/' + Files::safeName(sourceId)) {}

  QString guide() const { return stem + ".json"; }
  QString built() const { return guide() + ".tmp"; }
  QString download(qsizetype number) const {
    return stem + ".download" + (number > 0 ? QString::number(number) : QString());
  }

  void removeWorkFiles() const {
    const QFileInfo file(stem);
    for (const QString& name : file.dir().entryList({file.fileName() + ".download*"}))
      file.dir().remove(name);
    QFile::remove(built());
  }

  QString stem;
};

/// The head of a guide file is short.
constexpr qsizetype longestStored = 1000;

/// What the guide file says of its address. It only serves to recognise the address, so a digest
/// stands in for one that is long, or has a login of its own.
QString addressToStore(const XmltvGuide::Refresh& request) {
  const QString marked = CredentialMarks(request.source).hide(request.url);
  if (!CredentialMarks::showsLogin(marked) && marked.size() <= longestStored) return marked;
  const QByteArray salted = (request.source.id + marked).toUtf8();
  return "sha256:" + QCryptographicHash::hash(salted, QCryptographicHash::Sha256).toHex();
}

Failure superseded() { return {Failure::Cancelled, "guide no longer wanted"}; }

Failure storageFailure(const QFile& file) { return {Failure::Storage, file.errorString()}; }

} // namespace

XmltvGuide& XmltvGuide::instance() {
  static auto& guide = *new XmltvGuide;
  return guide;
}

QString XmltvGuide::dir() { return Paths::data(u"xmltv"_qs); }

QCoro::Task<XmltvGuide::Outcome> XmltvGuide::refresh(Refresh request) {
  SourceState& state = _sources[request.source.id];
  const std::optional<Running> before = state.running;
  if (before && before->url == request.url && !request.force) co_return co_await before->outcome;

  cancelRefresh(state);
  const auto wanted = state.refreshes.now();
  const Pending<Outcome> outcome;
  state.running = {request.url, outcome};
  if (before) (void)co_await before->outcome; // both use the same download file
  const Outcome result = co_await refreshUnlessFresh(request, wanted);
  outcome.resolve(result);
  if (state.running && state.running->outcome.isResolved()) state.running.reset();
  co_return result;
}

void XmltvGuide::cancelRefresh(SourceState& state) {
  state.refreshes.end();
  if (state.running) state.running->url.clear(); // nobody shall join it any more
  if (const auto download = state.download.lock()) download->abort();
}

QCoro::Task<XmltvGuide::Outcome> XmltvGuide::refreshUnlessFresh(Refresh request, Wanted wanted) {
  if (!request.force) {
    const auto stored = co_await status(request.source.id);
    if (stored && stored->url == addressToStore(request) &&
        Millis(stored->at.msecsTo(Clock::now())) < freshFor)
      co_return stored;
  }
  if (!wanted()) co_return superseded();
  const auto channels = co_await request.channels();
  if (!channels) co_return channels.failure();
  if (channels->isEmpty()) co_return Outcome();

  const Outcome outcome = co_await downloadAndBuild(request, *channels, wanted);
  co_await _files.run([paths = GuidePaths(request.source.id)] { paths.removeWorkFiles(); });
  AppLog::add("guide", outcome ? u"%1 channels covered"_qs.arg((*outcome)->matched)
                               : "refresh failed: " + outcome.failure().detail);
  co_return outcome;
}

QCoro::Task<XmltvGuide::Outcome>
XmltvGuide::downloadAndBuild(Refresh request, QList<GuideChannel> channels, Wanted wanted) {
  const GuidePaths paths(request.source.id);
  QStringList addresses = Address::listed(request.url);
  if (addresses.isEmpty()) addresses << request.url;
  GuideBuild build{.channels = channels, .url = addressToStore(request)};
  std::optional<Failure> missing;
  for (const QString& address : std::as_const(addresses)) {
    const QString path = paths.download(build.documents.size());
    const auto loaded = co_await download(request, address, path, wanted);
    if (loaded)
      build.documents << path;
    else if (missing = loaded.failure(); missing->kind == Failure::Cancelled)
      break;
  }
  if (missing && (build.documents.isEmpty() || missing->kind == Failure::Cancelled))
    co_return *missing;

  build.at = Clock::now();
  // Not on `_files`: the guide that is being replaced can be loaded meanwhile.
  const auto matched =
      co_await inBackground([build, paths] { return buildGuideFile(build, paths.built()); });
  if (!matched) co_return matched.failure();
  if (!wanted()) co_return superseded();
  const auto replaced =
      co_await _files.run([paths] { return Files::replace(paths.built(), paths.guide()); });
  if (!replaced) co_return replaced.failure();
  unload(request.source.id);
  co_return std::optional(XmltvStatus{build.at, *matched, build.url});
}

QCoro::Task<Result<>> XmltvGuide::download(Refresh request, QString url, QString path,
                                           Wanted wanted) {
  if (!wanted()) co_return superseded();
  const auto stream = std::make_shared<HttpStream>(HttpRequest{
      .url = url, .timeout = 0s, .headTimeout = 30s, .gapTimeout = 60s, .toProvider = true});
  _sources[request.source.id].download = stream;
  const auto head = co_await stream->head();
  if (!head) co_return head.failure();
  if (head->status != 200) co_return Failure::ofStatus(head->status);

  const auto file = std::make_shared<QFile>(path);
  const bool opened = co_await _files.run([file] {
    return QDir().mkpath(dir()) && file->open(QIODevice::WriteOnly | QIODevice::Unbuffered);
  });
  if (!opened) co_return storageFailure(*file);

  for (qint64 total = 0;;) {
    const auto chunk = co_await stream->read();
    if (!chunk) co_return chunk.failure();
    if (chunk->isEmpty()) co_return Result<>();
    total += chunk->size();
    if (total > request.mostBytes) co_return Failure(Failure::Unreadable, "guide too large");
    if (request.keepGoing && !request.keepGoing())
      co_return Failure(Failure::Cancelled, "stopped for playback");
    if (co_await _files.run([file, bytes = *chunk] { return file->write(bytes) != bytes.size(); }))
      co_return storageFailure(*file);
  }
}

QCoro::Task<std::optional<XmltvStatus>> XmltvGuide::status(const QString& sourceId) {
  return _files.run([path = GuidePaths(sourceId).guide()] { return StoredGuide::readHead(path); });
}

QCoro::Task<> XmltvGuide::clear(QString sourceId) {
  SourceState& state = _sources[sourceId];
  cancelRefresh(state);
  auto removal = _files.run([paths = GuidePaths(sourceId), isIdle = !state.running] {
    QFile::remove(paths.guide());
    if (isIdle) paths.removeWorkFiles(); // those of a run that was interrupted
  });
  unload(sourceId);
  co_await std::move(removal);
}

void XmltvGuide::unload(const QString& sourceId) {
  SourceState& state = _sources[sourceId];
  state.file.end();
  _files.post([old = std::move(state.guide)] {}); // letting go of a large one takes a while
  emit changed(sourceId);
}

QCoro::Task<> XmltvGuide::ensureLoaded(QString sourceId) {
  SourceState& state = _sources[sourceId];
  while (!state.guide) co_await state.load.run([&] { return load(sourceId); });
}

QCoro::Task<> XmltvGuide::load(QString sourceId) {
  SourceState& state = _sources[sourceId];
  const auto stillTheSameFile = state.file.now();
  auto guide = co_await _files.run([path = GuidePaths(sourceId).guide()] {
    return std::make_shared<const StoredGuide>(StoredGuide::read(path).valueOr({}));
  });
  if (stillTheSameFile()) state.guide = std::move(guide);
}

std::shared_ptr<const StoredGuide> XmltvGuide::loadedFor(const QString& sourceId) {
  if (const auto guide = _sources[sourceId].guide) return guide;
  detach(ensureLoaded(sourceId));
  return std::make_shared<const StoredGuide>();
}

QCoro::Task<QList<EpgProgram>> XmltvGuide::programsFor(QString sourceId, QString channelId,
                                                       int count) {
  return endingAfter(sourceId, channelId, Clock::nowMs(), count);
}

QCoro::Task<QList<EpgProgram>> XmltvGuide::allFor(QString sourceId, QString channelId) {
  return endingAfter(sourceId, channelId, std::numeric_limits<qint64>::min(),
                     std::numeric_limits<int>::max());
}

QCoro::Task<QList<EpgProgram>> XmltvGuide::endingAfter(QString sourceId, QString channelId,
                                                       qint64 time, int count) {
  co_await ensureLoaded(sourceId);
  const auto guide = loadedFor(sourceId);
  QList<EpgProgram> programs;
  if (const auto rows = guide->channels.find(channelId); rows != guide->channels.end())
    for (const StoredGuide::Row& row : *rows)
      if (row.stop > time && programs.size() < count) programs << row.program();
  co_return programs;
}
