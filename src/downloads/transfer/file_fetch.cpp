#include "downloads/transfer/file_fetch.h"

#include "base/files.h"
#include "base/pattern.h"
#include "base/program_name.h"
#include "base/worker.h"
#include "ui/texts/i18n.h"

#include <QDir>
#include <QFile>

namespace {

constexpr Millis silenceLimit = 30s;
constexpr qint64 transportPacket = 188;
/// In place of a channel, some providers send a few seconds of video that say that the account's
/// lines are taken. By then they have arrived.
constexpr Millis refusalArrives = 2s;

Worker& fetchWorker() {
  // Never destroyed: a transfer may run while the process ends.
  static auto* const worker = new Worker(u"downloads"_qs);
  return *worker;
}

HttpRequest fileRequest(const QString& url, qint64 offset) {
  HttpRequest request{
      .url = url,
      .headers = {{"User-Agent", ProgramName::wellKnown}, {"Accept-Encoding", "identity"}},
      .timeout = 0ms,
      .headTimeout = silenceLimit,
      .gapTimeout = silenceLimit};
  if (offset > 0) request.headers.append({"Range", "bytes=" + QByteArray::number(offset) + '-'});
  return request;
}

/// Where the body begins and how long the whole is; none when it isn't the rest of our file.
std::optional<FileFetch::Progress> placeOf(const HttpHead& head, qint64 offset, qint64 knownTotal) {
  static const Pattern range(uR"(bytes\s+(\d+)-(\d+)/(\d+|\*))");
  const qint64 length = std::max<qint64>(head.header("Content-Length").toLongLong(), 0);
  if (head.status != 206) return FileFetch::Progress{0, length};

  qint64 total = length > 0 ? offset + length : knownTotal;
  const QString told = QString::fromLatin1(head.header("Content-Range"));
  if (const Match match = range.match(told)) {
    const qint64 span = match.text(2).toLongLong() + 1 - offset;
    if (match.text(1).toLongLong() != offset || (length > 0 && length != span)) return std::nullopt;
    if (match.view(3) != u"*") total = match.text(3).toLongLong();
  }
  if (offset > 0 && knownTotal > 0 && total != knownTotal) return std::nullopt;
  return FileFetch::Progress{offset, total};
}

/// What a panel says with status 200 when it is busy. Films come under every content type.
bool isMessage(const QByteArray& start) {
  const QByteArray text = start.left(64).trimmed().toLower();
  return text.startsWith("<!doctype") || text.startsWith("<html") || text.startsWith("{\"");
}

bool openAt(QFile& file, qint64 offset) {
  QDir().mkpath(QFileInfo(file).path());
  return file.open(QFile::Append | QFile::Unbuffered) &&
         (file.size() == offset || file.resize(offset));
}

FetchEnd diskTrouble(const QFile& file) {
  return {file.error() == QFile::ResourceError ? FetchEnd::DiskFull : FetchEnd::Unwritable};
}

} // namespace

QString FetchEnd::text() const {
  switch (kind) {
  case Whole:
  case Cancelled: return {};
  case Truncated:
  case Empty:
  case RangeMismatch:
    return I18n::l(
        "Transfert interrompu par la source — réessaie pour reprendre là où il s’est arrêté.",
        "Transfer interrupted by the source — retry to resume where it stopped.");
  case Unreachable: return I18n::l("erreur réseau", "network error");
  case NoLink:
    return I18n::l("La source ne donne pas de lien pour ce titre.",
                   "The source gives no link for this title.");
  case Playlist:
    return I18n::l("Ce flux (HLS) peut être regardé, mais pas enregistré.",
                   "This stream (HLS) can be watched, but not saved.");
  case DiskFull:
    return I18n::l("Le disque est plein — libère de la place, puis réessaie.",
                   "The disk is full — free some space, then retry.");
  case Unwritable:
    return I18n::l("Le fichier ou son dossier a disparu, ou ne peut pas être écrit.",
                   "The file or its folder is gone, or can't be written.");
  case Status: break;
  }
  switch (status) {
  case 404:
    return I18n::l(
        "Fichier introuvable chez le fournisseur (404) — cette source ne propose pas ce titre en téléchargement direct.",
        "File not found at the provider (404) — this source does not offer this title as a direct download.");
  case 403:
    return I18n::l(
        "Téléchargement refusé par la source (403) — le fournisseur bloque le téléchargement direct.",
        "Download refused by the source (403) — the provider blocks direct downloads.");
  case 429:
    return I18n::l("Trop de connexions vers la source — réessaie dans un moment.",
                   "Too many connections to the source — try again in a moment.");
  default: return u"HTTP %1"_qs.arg(status);
  }
}

std::shared_ptr<FileFetch> FileFetch::start(Order order, std::function<void()> onServed) {
  const std::shared_ptr<FileFetch> fetch(new FileFetch(std::move(order), std::move(onServed)));
  fetchWorker().post([fetch] {
    whenDone(fetch->run(),
             [fetch](FetchEnd end) { onMainThread([fetch, end] { fetch->_ended.resolve(end); }); });
  });
  return fetch;
}

void FileFetch::discard(const QString& path) {
  fetchWorker().post([path] { QFile::remove(path); });
}

void FileFetch::abort() {
  fetchWorker().post([self = shared_from_this()] {
    if (self->_stream) self->_stream->abort();
  });
}

QCoro::Task<FetchEnd> FileFetch::run() {
  const qint64 size = QFileInfo(_order.path).size();
  const qint64 offset = _order.mode == Mode::Resume ? size : 0;
  HttpStream stream(fileRequest(_order.url, offset));
  _stream = &stream;
  const auto closed = qScopeGuard([this] { _stream = nullptr; });

  const auto head = co_await stream.head();
  if (!head)
    co_return {head.failure().kind == Failure::Cancelled ? FetchEnd::Cancelled
                                                         : FetchEnd::Unreachable};
  if (head->status == 416 && offset > 0) {
    const QByteArray told = head->header("Content-Range");
    const qint64 total = told.isEmpty() ? _order.knownTotal : told.split('/').last().toLongLong();
    co_return total == offset ? FetchEnd{FetchEnd::Whole} : mismatch();
  }
  if (head->status >= 300) co_return {FetchEnd::Status, head->status};
  // Half a packet before the seam would cost the player the next ones too.
  if (_order.mode == Mode::Live)
    co_return co_await receive(stream, {size - size % transportPacket});
  const auto place = placeOf(*head, offset, _order.knownTotal);
  if (!place) co_return mismatch();
  co_return co_await receive(stream, *place);
}

QCoro::Task<FetchEnd> FileFetch::receive(HttpStream& stream, Progress from) {
  auto piece = co_await stream.read();
  if (!piece || piece->isEmpty() || isMessage(*piece)) co_return {FetchEnd::Empty};
  if (piece->left(16).contains("#EXTM3U")) co_return {FetchEnd::Playlist};

  QFile file(_order.path);
  if (!openAt(file, from.received)) co_return diskTrouble(file);
  _received = from.received;
  _total = from.total;
  bool isTold = false;
  const auto tellOnce = [&] {
    if (!std::exchange(isTold, true))
      onMainThread([self = shared_from_this()] { self->_onServed(); });
  };
  const bool isLive = _order.mode == Mode::Live;
  if (!isLive) tellOnce();

  // Where an open file can be deleted, writing to it goes on without a complaint.
  const auto isThere = [&] { return QFileInfo(_order.path).size() == _received; };
  const Millis beganAt = Clock::steady();
  Millis checkedAt = beganAt;
  for (; piece && !piece->isEmpty(); piece = co_await stream.read()) {
    const qint64 written = file.write(*piece);
    if (written < 0) co_return diskTrouble(file);
    _received += written;
    // A disk that fills up takes what fits, without a complaint.
    if (written < piece->size()) co_return {FetchEnd::DiskFull};
    if (Clock::steady() - beganAt >= refusalArrives) tellOnce();
    if (Clock::steady() - checkedAt < 1s) continue;
    if (!isThere()) co_return {FetchEnd::Unwritable};
    checkedAt = Clock::steady();
  }
  if (!isThere()) co_return {FetchEnd::Unwritable};
  if (isLive && piece && !isTold) {
    file.resize(_received = from.received);
    co_return {FetchEnd::Empty};
  }
  tellOnce();
  if (from.total > 0 && _received > from.total) {
    file.close();
    co_return mismatch();
  }
  const bool isWhole = from.total > 0 ? _received == from.total : piece.ok();
  if (!isWhole || isLive) co_return {FetchEnd::Truncated};
  // Elsewhere: it may take seconds, which a recording can't spare.
  const bool isSafe = co_await inBackground([&file] { return Files::flushToDisk(file).ok(); });
  co_return {isSafe ? FetchEnd::Whole : FetchEnd::Unwritable};
}

FetchEnd FileFetch::mismatch() const {
  QFile::remove(_order.path);
  return {FetchEnd::RangeMismatch};
}
