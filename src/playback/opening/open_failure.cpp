/*
 * Classifies failed opens from the engine's texts and, where a line is to spare, from a small
 * request of its own. The policy object counts within a title: newAttempt clears what concerns
 * empty replies but leaves the decoder's single retry spent, which only reset gives back. sniff
 * asks the server directly and has describeReply put the answer into a few words.
 */
#include "playback/opening/open_failure.h"

#include "base/http.h"
#include "base/pattern.h"
#include "base/secrets.h"
#include "sources/lines/provider_lines.h"

#include <QUrl>

namespace {

// The emptiness check comes first, then the text is trimmed and lowered, so blank lines or
// "<!DOCTYPE" in capitals don't hide a page. With status 200, 512 bytes of video give "data
// http200 512B".
QString describeReply(int status, const QByteArray& chunk) {
  const auto http = u"http%1"_qs.arg(status);
  if (chunk.isEmpty()) return u"empty "_qs + http;
  const auto text = QString::fromLatin1(chunk.left(200)).trimmed().toLower();
  if (text.startsWith(u"<!doctype") || text.startsWith(u"<html") || text.contains(u"<head"))
    return u"html "_qs + http;
  if (text.startsWith(u'{') || text.startsWith(u'[')) return u"json "_qs + http;
  return u"data %1 %2B"_qs.arg(http).arg(chunk.size());
}

} // namespace

void OpenFailurePolicy::newAttempt() {
  _emptyCount = 0;
  _emptyFired = false;
}

void OpenFailurePolicy::reset() { *this = {}; }

bool OpenFailurePolicy::retrySameOnError(const QString& text) {
  if (_decoderRetried) return false;
  const auto has = [&](QStringView sign) { return text.contains(sign, Qt::CaseInsensitive); };
  // Only a matching error sets the flag, so other errors before it don't use up the retry.
  _decoderRetried = has(u"could not open codec") || (has(u"mediacodec") && has(u"failed to start"));
  return _decoderRetried;
}

bool OpenFailurePolicy::emptyReplyFails(const QString& logLine, Millis sinceOpen) {
  if (!logLine.contains(u"Stream ends prematurely at 0,")) return false;
  // Replies in the first 8 s count too: three by second 5 fire nothing, but a fourth at second 9
  // does.
  if (++_emptyCount < 3 || sinceOpen < 8s) return false;
  return !std::exchange(_emptyFired, true);
}

QString sanitized(const QString& text) {
  static const Pattern anyAddress(uR"([A-Za-z][A-Za-z0-9+.-]*://\S+)");
  return anyAddress.replaced(Secrets::masked(text), u"…").trimmed();
}

bool refusesCertificate(const QString& logLine) {
  // GnuTLS and OpenSSL use words, Windows its codes for an untrusted, expired or misnamed one.
  static const Pattern refusal(uR"(^tls: .*(certificate|0x8009032[258]))", Pattern::IgnoreCase);
  return refusal.test(logLine);
}

Json PlayFailKey::of(const QString& url, const QString& title) {
  Json key = Json::object();
  if (const auto host = QUrl(url).host().toLower(); !host.isEmpty()) key["host"] = host;
  if (const auto name = title.trimmed().left(80); !name.isEmpty()) key["title"] = name;
  return key;
}

QCoro::Task<QString> sniff(ProviderLink link, LineAccount account) {
  if (!ProviderLines::get().hasLineToSpare(account)) co_return u"no line"_qs;
  const QString url = co_await link.take();
  std::optional<HttpStream> stream;
  // While the line is still awaited, giving way drops the lease; once the request exists it is
  // aborted instead, which shows below as a Cancelled head.
  LineLease lease = ProviderLines::get().request({account, LineUse::Prefetch, url}, [&] {
    if (stream)
      stream->abort();
    else
      lease.reset();
  });
  // The result can be ignored because isHeld covers both a wait that ran out and a lease that was
  // dropped.
  std::ignore = co_await withTimeout(lease.granted(), 2s);
  if (!lease.isHeld()) co_return u"no line"_qs;

  lease.noteAsked();
  stream.emplace(HttpRequest{.url = url,
                             .headers = {{"Range", "bytes=0-511"}},
                             .timeout = 0s,
                             .headTimeout = 4s,
                             .gapTimeout = 3s});
  const auto head = co_await stream->head();
  // Kept apart from a network failure, since a request that gave way says nothing about the
  // server.
  const bool gaveWay = !head && head.failure().kind == Failure::Cancelled;
  if (head && head->status >= 400) lease.noteRefused();
  if (gaveWay) co_return u"no line"_qs;
  if (!head)
    co_return head.failure().kind == Failure::Timeout ? u"net timeout"_qs : u"net unreachable"_qs;
  // A failed read counts as an empty chunk, so the status is still told, as in "empty http200".
  co_return describeReply(head->status, (co_await stream->read()).valueOr({}));
}
