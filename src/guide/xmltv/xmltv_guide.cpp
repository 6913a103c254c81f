#include "guide/xmltv/xmltv_guide.h"

#include "base/address.h"
#include "base/app_log.h"
#include "base/files.h"
#include "base/http.h"
#include "guide/xmltv/guide_builder.h"
#include "store/credential_marks.h"

#include <QCryptographicHash>
#include <QDir>
#include <algorithm>
#include <bit>

namespace {

QString digestOf(const QString& text) {
  return QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Sha256).toHex();
}

/// What the guide file says of its address. It only serves to recognise the address, so a digest
/// stands in for one that is long, or has a login of its own.
QString addressToStore(const XmltvGuide::Refresh& request) {
  constexpr qsizetype longest = 1000; // the head of a guide file is short
  const QString marked = CredentialMarks(request.source).hide(request.url);
  if (!CredentialMarks::showsLogin(marked) && marked.size() <= longest) return marked;
  return "sha256:" + digestOf(request.source.id + marked);
}

struct GuidePaths {
  explicit GuidePaths(const QString& sourceId)
      : stem(XmltvGuide::dir() + u'/' + Files::safeName(sourceId)) {}

  QString guide() const { return stem + ".json"; }
  QString built() const { return guide() + ".tmp"; }
  QString download() const { return stem + ".download"; }
  /// What came from one address of several.
  QString part(const XmltvGuide::Refresh& request) const {
    return stem + u'.' + digestOf(addressToStore(request)).left(16) + ".part";
  }

  /// Leaves the guide, and those `parts` that it is made of.
  void tidy(const QStringList& parts = {}) const {
    const QFileInfo file(stem);
    for (const QFileInfo& found : file.dir().entryInfoList({file.fileName() + ".*"}, QDir::Files))
      if (const QString path = found.filePath(); path != guide() && !parts.contains(path))
        QFile::remove(path);
  }

  QString stem;
};

bool isFresh(const std::optional<XmltvStatus>& stored) {
  return stored && Millis(stored->at.msecsTo(Clock::now())) < 12h;
}

/// The time of a part's file tells when its address was asked last. One that never answered has an
/// empty file.
void noteTry(const QString& path, const QDateTime& at) {
  if (QFile file(path); file.open(QIODevice::Append))
    file.setFileTime(at, QFileDevice::FileModificationTime);
}

Failure superseded() { return {Failure::Cancelled, "guide no longer wanted"}; }

Failure storageFailure(const QFile& file) { return {Failure::Storage, file.errorString()}; }

} // namespace

/// First those that were never asked: whatever is dead, or so large that a viewer always comes
/// before its end, holds up no other.
QList<XmltvGuide::Part> XmltvGuide::byLastTry(QList<Part> parts) {
  std::ranges::stable_sort(parts, {}, [](const Part& part) {
    const QFileInfo file(part.path);
    return file.exists() ? file.lastModified().toMSecsSinceEpoch() : 0;
  });
  return parts;
}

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
    if (isFresh(stored) && stored->url == addressToStore(request)) co_return stored;
  }
  if (!wanted()) co_return superseded();
  const auto channels = co_await request.channels();
  if (!channels) co_return channels.failure();
  if (channels->isEmpty()) co_return Outcome();

  const GuidePaths paths(request.source.id);
  QList<Part> parts;
  if (const QStringList addresses = Address::listed(request.url); addresses.size() > 1)
    for (const QString& address : addresses) {
      Refresh one = request;
      one.url = address;
      parts << Part{one, paths.part(one)};
    }
  const Outcome outcome =
      parts.isEmpty() ? co_await fetch(request, {.channels = *channels}, paths.guide(), wanted)
                      : co_await fetchParts(request, *channels, parts, wanted);
  co_await _files.run([paths, parts, isWanted = wanted()] {
    QStringList kept;
    if (isWanted || QFile::exists(paths.guide())) // else the source may be gone
      for (const Part& part : parts) kept << part.path;
    paths.tidy(kept);
  });
  AppLog::add("guide", outcome ? u"%1 channels covered"_qs.arg((*outcome)->matched)
                               : "refresh failed: " + outcome.failure().detail);
  co_return outcome;
}

QCoro::Task<XmltvGuide::Outcome> XmltvGuide::fetchParts(Refresh request,
                                                        QList<GuideChannel> channels,
                                                        QList<Part> parts, Wanted wanted) {
  SourceState& state = _sources[request.source.id];
  GuideJoin whole{.before = GuidePaths(request.source.id).guide()};
  for (const Part& part : parts) whole.parts << part.path;
  parts = co_await _files.run([parts] { return byLastTry(parts); });

  int arrived = 0;
  Outcome joined;
  std::optional<Failure> missing;
  for (const Part& part : std::as_const(parts)) {
    if (!request.force && isFresh(co_await headOf(part.path))) continue;
    // The first can be seen at once, and a hundred cost no more than eight joins.
    if (!state.isJoined && std::has_single_bit(unsigned(arrived)))
      joined = co_await join(request, whole, wanted);
    const GuideBuild build{.channels = channels, .isPart = true};
    const auto fetched = co_await fetch(part.request, build, part.path, wanted);
    if (!wanted()) co_return superseded();
    co_await _files.run([path = part.path, at = Clock::now()] { noteTry(path, at); });
    if (fetched) {
      ++arrived;
      state.isJoined = false;
    } else if (missing = fetched.failure(); missing->kind == Failure::Cancelled) {
      break;
    }
  }
  if (!missing) whole.url = addressToStore(request);
  if (!missing || !state.isJoined) joined = co_await join(request, whole, wanted);
  if (missing && arrived == 0) co_return *missing;
  co_return joined;
}

QCoro::Task<XmltvGuide::Outcome> XmltvGuide::join(Refresh request, GuideJoin parts, Wanted wanted) {
  parts.at = Clock::now();
  const auto joined =
      co_await make(request.source.id, parts.before, wanted,
                    [parts](const QString& path) { return joinGuideFiles(parts, path); });
  _sources[request.source.id].isJoined = joined.ok();
  co_return joined;
}

QCoro::Task<XmltvGuide::Outcome> XmltvGuide::fetch(Refresh request, GuideBuild build, QString path,
                                                   Wanted wanted) {
  build.document = GuidePaths(request.source.id).download();
  build.url = addressToStore(request);
  const auto loaded = co_await download(request, build.document, wanted);
  if (!loaded) co_return loaded.failure();
  build.at = Clock::now();
  co_return co_await make(request.source.id, path, wanted,
                          [build](const QString& path) { return buildGuideFile(build, path); });
}

QCoro::Task<XmltvGuide::Outcome>
XmltvGuide::make(QString sourceId, QString path, Wanted wanted,
                 std::function<Result<XmltvStatus>(const QString&)> build) {
  const GuidePaths paths(sourceId);
  // Not on `_files`: the guide that is being replaced can be loaded meanwhile.
  const auto status = co_await inBackground([build, paths] { return build(paths.built()); });
  if (!status) co_return status.failure();
  if (!wanted()) co_return superseded();
  const auto replaced =
      co_await _files.run([paths, path] { return Files::replace(paths.built(), path); });
  if (!replaced) co_return replaced.failure();
  if (path == paths.guide()) unload(sourceId);
  co_return std::optional(*status);
}

QCoro::Task<Result<>> XmltvGuide::download(Refresh request, QString path, Wanted wanted) {
  const auto isStopped = [&request] { return request.keepGoing && !request.keepGoing(); };
  const Failure stopped(Failure::Cancelled, "stopped for playback");
  if (!wanted()) co_return superseded();
  if (isStopped()) co_return stopped;
  const auto stream = std::make_shared<HttpStream>(HttpRequest{.url = request.url,
                                                               .timeout = 0s,
                                                               .headTimeout = 30s,
                                                               .gapTimeout = 60s,
                                                               .toProvider = true});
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
    if (isStopped()) co_return stopped;
    if (co_await _files.run([file, bytes = *chunk] { return file->write(bytes) != bytes.size(); }))
      co_return storageFailure(*file);
  }
}

QCoro::Task<std::optional<XmltvStatus>> XmltvGuide::status(const QString& sourceId) {
  return headOf(GuidePaths(sourceId).guide());
}

QCoro::Task<std::optional<XmltvStatus>> XmltvGuide::headOf(const QString& path) {
  return _files.run([path] { return StoredGuide::readHead(path); });
}

QCoro::Task<> XmltvGuide::clear(QString sourceId) {
  SourceState& state = _sources[sourceId];
  cancelRefresh(state);
  auto removal = _files.run([paths = GuidePaths(sourceId), isIdle = !state.running] {
    QFile::remove(paths.guide());
    if (isIdle) paths.tidy();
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
