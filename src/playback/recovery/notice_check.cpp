#include "playback/recovery/notice_check.h"

#include "catalog/catalog.h"
#include "media/episode_item.h"
#include "media/media_meta.h"
#include "playback/recovery/stream_judge.h"

#include <set>

namespace {

constexpr Millis longestQuestion = 4s;

/// An account, and how many milliseconds the message lasts.
using Notice = std::pair<LineAccount, qint64>;

Notice noticeOf(const PlayRequest& request, double seconds) {
  return {request.lineAccount(), qRound64(seconds * 1000)};
}

/// What a provider has sent in one title's place it sends in the others', too. It tells them where
/// nobody knows how long the title should last.
std::set<Notice>& knownNotices() {
  static auto* const known = new std::set<Notice>;
  return *known;
}

/// How long the title lasts, by a panel's own word; 0 without one. What it says of a whole series
/// tells nothing of a single episode.
QCoro::Task<int> toldSeconds(PlayRequest request) {
  const auto source = request.source();
  if (!source || !source->describesTitles()) co_return 0;
  const Catalog catalog(*source);
  if (const auto id = EpisodeItem::split(request.item->id); id && request.is(MediaKind::series)) {
    const auto episodes = (co_await catalog.seriesEpisodes(id->series)).valueOr({});
    const auto episode = std::ranges::find(episodes, id->episode, &Episode::id);
    co_return episode == episodes.end() ? 0 : episode->seconds;
  }
  const Json reply = (co_await catalog.vodInfo(request.item->id)).valueOr({});
  co_return MediaMeta::fromInfo(json::at(reply, "info")).seconds;
}

} // namespace

QCoro::Task<bool> NoticeCheck::isNotice(double seconds) {
  const PlayRequest& request = _state.request;
  const bool mayBe = request.item && !request.isLive() && request.localFile.isEmpty() &&
                     seconds > 0 && seconds < StreamJudge::shortestTitle;
  if (!mayBe || _isTitle) co_return false;
  const Notice heard = noticeOf(request, seconds);
  const auto wanted = _state.attempt.now();
  const bool isOne = StreamJudge::isClip(seconds, _state.knownSeconds()) ||
                     co_await _asking.run([&] { return ask(seconds); });
  if (isOne) knownNotices().insert(heard);
  if (wanted()) _isTitle = !isOne;
  co_return isOne;
}

QCoro::Task<bool> NoticeCheck::ask(double seconds) {
  const PlayRequest request = _state.request;
  auto length = withTimeout(toldSeconds(request), longestQuestion);
  if (co_await _isLockedOut()) co_return true;
  const int told = std::max((co_await std::move(length)).value_or(0), request.lastSeconds());
  co_return told > 0 ? StreamJudge::isClip(seconds, told)
                     : knownNotices().contains(noticeOf(request, seconds));
}
