#include "base/result.h"

#include "base/app_log.h"

namespace {

QString wordsFor(Failure::Kind kind) {
  switch (kind) {
  case Failure::Refused: return u"unauthorized"_qs;
  case Failure::Expired: return u"subscription expired"_qs;
  case Failure::Moved: return u"moved"_qs;
  case Failure::NotFound: return u"not found"_qs;
  case Failure::Limited: return u"too many requests"_qs;
  case Failure::Server: return u"internal server error"_qs;
  case Failure::Unreachable: return u"network is unreachable"_qs;
  case Failure::Untrusted: return u"certificate not trusted"_qs;
  case Failure::Timeout: return u"timed out"_qs;
  case Failure::Unreadable: return u"unreadable answer"_qs;
  case Failure::Storage: return u"storage failed"_qs;
  case Failure::Cancelled: return u"cancelled"_qs;
  case Failure::Other: break;
  }
  return u"failed"_qs;
}

Failure::Kind kindOf(int status) {
  switch (status) {
  case 401:
  case 403: return Failure::Refused;
  case 404:
  case 410: return Failure::NotFound;
  case 429: return Failure::Limited;
  default: return status / 100 == 5 ? Failure::Server : Failure::Other;
  }
}

} // namespace

Failure::Failure(Kind kind, const QString& detail)
    : kind(kind), detail(detail.isEmpty() ? wordsFor(kind) : AppLog::scrub(detail)) {}

Failure Failure::ofStatus(int status) {
  Failure failure(kindOf(status), u"HTTP %1"_qs.arg(status));
  failure.status = status;
  return failure;
}
