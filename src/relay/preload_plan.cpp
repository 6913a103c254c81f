#include "relay/preload_plan.h"

#include "base/address.h"
#include "relay/no_pause.h"

#include <QUrl>

namespace {

/// A position up to here lies within what is fetched for the start.
constexpr qint64 nearTheStart = 20;
constexpr qint64 headBytes = 2 * MiB;

} // namespace

bool PreloadPlan::isFile(const QString& url) {
  const QString lower = url.toLower();
  if (!Address::isHttp(lower) || lower.contains(u"127.0.0.1") || lower.contains(u"localhost"))
    return false;
  const QString path = QUrl(Address::bare(lower)).path();
  if (path.endsWith(u".m3u8") || path.contains(u"/live/")) return false;
  return path.contains(u"/movie/") || path.contains(u"/series/") || !path.endsWith(u".ts");
}

QList<ByteSpan> PreloadPlan::spans(const PreloadTarget& target, qint64 budget,
                                   std::optional<qint64> total) {
  const bool resumed = target.posSec > nearTheStart && target.posSec < target.durSec;
  const qint64 head = resumed ? headBytes : budget;
  if (!total) return {{0, head}};

  QList<ByteSpan> spans{{0, std::min(head, *total)},
                        {*total - std::min(*total / 100, 8 * MiB), *total}};
  if (resumed) {
    // The byte of a position is a guess, since a title's rate varies.
    const qint64 start = *startByte(target.durSec, target.posSec, *total);
    const qint64 back = std::min(std::max(*total / 20, 24 * MiB), budget / 2);
    spans.append({start, std::min(start + budget, *total)});
    spans.append({std::max<qint64>(start - back, 0), start});
  }
  spans.removeIf([](const ByteSpan& span) { return span.length() <= 0; });
  return spans;
}

std::optional<qint64> PreloadPlan::startByte(qint64 duration, qint64 position, qint64 total) {
  if (position <= nearTheStart) return 0;
  if (position >= duration) return std::nullopt;
  return qRound64(double(position) * double(total) / double(duration));
}

qint64 PreloadPlan::leadBytes(const PreloadTarget& target, const QString& sourceId,
                              std::optional<qint64> total) {
  const auto memory = NoPauseMemory::stored();
  auto [rate, duration] = memory.seriesOf(sourceId, target.seriesId);
  if (target.durSec > 0) duration = double(target.durSec);
  if (rate <= 0 && total && target.durSec > 0) rate = double(*total) / duration;
  const double remaining = duration > 0 ? duration - double(target.posSec) : 0;
  return NoPause::leadBytes(rate, remaining, memory.speedOf(sourceId));
}
