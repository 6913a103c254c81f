#include "downloads/views/download_offer.h"

#include "base/http.h"
#include "base/worker.h"
#include "downloads/downloads.h"
#include "sources/lines/provider_lines.h"
#include "ui/pages/pages.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"

namespace {

/// 0 when it can't be told. Some providers count the question as a stream.
QCoro::Task<qint64> probeDownloadSize(QString url) {
  ProviderLines& lines = ProviderLines::get();
  const LineClaim claim{
      .account = LineAccount::ofAddress(url), .use = LineUse::Prefetch, .stream = url};
  if (!lines.blockers(claim.account, claim.use).isEmpty()) co_return 0;
  std::optional<HttpStream> stream;
  LineLease line = lines.request(claim, [&] {
    if (stream)
      stream->abort();
    else
      line.reset();
  });
  std::ignore = co_await withTimeout(line.granted(), LineEcho::longest);
  if (!line.isHeld()) co_return 0;

  line.noteAsked();
  stream.emplace(HttpRequest{.url = url, .method = "HEAD", .timeout = 8s});
  const auto head = co_await stream->head();
  if (head && head->status >= 400) line.noteRefused();
  co_return head && head->status == 200 ? head->header("Content-Length").toLongLong() : 0;
}

} // namespace

QCoro::Task<> offerDownload(DownloadWish wish, QString added, std::function<bool()> wanted) {
  const QVariantMap question{{"name", wish.item.name}, {"url", wish.url}};
  if (!(co_await Pages::get().open("download_confirm", question)).toBool() || !wanted()) co_return;
  Downloads::get().start(wish);
  showDownloadSnack(added);
}

void showDownloadSnack(const QString& message) {
  whenDone(Pages::get().open("download_toast", {{"text", message}}), [](const QVariant& view) {
    if (view.toBool()) Pages::get().push("downloads");
  });
}

void DownloadEstimate::setUrl(const QString& url) {
  _url = url;
  detach(measure());
}

QCoro::Task<> DownloadEstimate::measure() {
  const auto wanted = _measuring.next();
  auto probing = probeDownloadSize(_url);
  const auto space = co_await inBackground([] { return SystemInfo::diskSpace(downloadsFolder()); });
  const qint64 size = co_await std::move(probing);
  if (wanted()) show(size, space);
}

void DownloadEstimate::show(qint64 size, std::optional<SystemInfo::DiskSpace> space) {
  _size = size;
  _space = space;
  _loading = false;
  emit changed();
}

QString DownloadEstimate::sizeText() const {
  return _size < 1 ? I18n::l("Inconnu", "Unknown") : Format::size(_size);
}

QString DownloadEstimate::freeText() const {
  return _space ? Format::size(_space->free) : QString();
}

QString DownloadEstimate::afterText() const {
  return _space && _size > 0 ? Format::size(std::max<qint64>(_space->free - _size, 0)) : QString();
}

bool DownloadEstimate::isAlmostFull() const {
  return _space && _size > 0 && _space->free - _size < megabytes(500);
}
