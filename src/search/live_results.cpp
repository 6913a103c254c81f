/*
 * Answers a query from two sides at once: the names in the current channel index, and the
 * programme guide limited to channels which that index holds. The index is built off the calling
 * thread, first from the cached list and then from the provider's answer, and the search is run
 * again after each. Two turns guard this, one for loading and one for finding, so a newer load or
 * query makes the older one stop before it touches the shown rows.
 */
#include "search/live_results.h"

#include "base/worker.h"
#include "guide/reminders/program_reminders.h"
#include "guide/search/epg_search.h"
#include "live/categories/category_key.h"
#include "live/channels/own_channels.h"
#include "store/store.h"

LiveResults::LiveResults(QObject* parent) : QObject(parent) {}

QCoro::Task<LiveResults::Index> LiveResults::indexOf(QList<MediaItem> channels) {
  // Who is restricted gets a list that was sifted by an audience that knew the categories.
  const Audience viewer = Audience::current();
  const LineupRules rules{Audience::unrestricted(), Store::get().arrangements().channelPrefs(),
                          viewer.hiddenCategoryIds(MediaKind::live)};
  // The closure owns the list and the rules, so the work in the background reads nothing from the
  // store.
  co_return co_await inBackground([channels = std::move(channels), rules]() mutable {
    return std::make_shared<const ChannelIndex>(std::move(channels), rules);
  });
}

QCoro::Task<> LiveResults::loadChannels() {
  const auto wanted = _loading.next();
  if (!Store::get().sources().current()) co_return;
  const Source source = *Store::get().sources().current();
  const Audience audience = Audience::current();
  detach(EpgSearch::prepare(source.id));
  _isLoading = true;
  _hasFailed = false;

  // What the household was last told serves until the provider answers. It isn't fit for everybody.
  QList<MediaItem> known;
  if (!audience.isRestricted()) known = co_await cachedChannels(source, CategoryKey::all);
  const bool knowsSome = !known.isEmpty();
  Index index = co_await indexOf(std::move(known));
  // The newer load has taken over _isLoading, so it is left as it stands.
  if (!wanted()) co_return;
  _index = index;
  // Detached, so that the provider is asked without waiting for this search to end.
  detach(find());

  auto fresh = co_await freshChannels(source, audience, CategoryKey::all);
  const bool isAnswered = bool(fresh);
  if (isAnswered) index = co_await indexOf(*std::move(fresh));
  if (!wanted()) co_return;
  _index = index;
  _isLoading = false;
  // A provider that fails goes unmentioned while a cached list is shown. A restricted viewer gets
  // no cached list, so for them no answer means failure.
  _hasFailed = !isAnswered && !knowsSome;
  co_await find();
}

void LiveResults::search(const QString& query) {
  _query = query;
  // After a failure a new query is also the retry. loadChannels() calls find() itself, and _query
  // is already set by then.
  detach(_hasFailed && !query.isEmpty() ? loadChannels() : find());
}

QCoro::Task<> LiveResults::find() {
  constexpr int mostChannels = 40;
  const auto wanted = _finding.next();
  // Holds on to one index through the waits, even if loadChannels() puts in another. The guide's
  // hits were checked against this same index, which is why byId() can be dereferenced below.
  const Index index = _index;
  _isSearching = true;
  // Started before the channel search and awaited after it, so that neither has to wait for the
  // other to begin.
  auto finding = EpgSearch::search(
      Store::get().sources().currentId(), _query,
      {.hasChannel = [index](const QString& id) { return index->byId(id) != nullptr; },
       .allows = [viewer =
                      Audience::current()](const QString& title) { return viewer.allows(title); },
       .shifts = Store::get().channels().epgShifts()});
  const auto found =
      co_await inBackground([index, query = _query] { return index->find(query, mostChannels); });
  const auto hits = co_await std::move(finding);
  // _isSearching stays true here, because the newer find() is still at work and will clear it.
  if (!wanted()) co_return;

  std::vector<TitleCard> channels;
  for (const MediaItem& channel : found)
    channels.push_back(
        TitleCard::of({channel, {channel}}, {}, Store::get().arrangements().channelName(channel)));
  _channels.show(std::move(channels));

  std::vector<ProgramRow> programs;
  for (const auto& [channelId, program] : hits)
    programs.push_back(ProgramRow::of(*index->byId(channelId), program));
  _programs.show(std::move(programs));
  _isSearching = false;
  emit changed();
}

void LiveResults::play(int row) {
  QList<MediaItem> all;
  for (const TitleCard& card : _channels.rows()) all << card.item();
  emit chosen();
  detach(watchChannel(all.at(row), all));
}

void LiveResults::chooseProgram(int row) {
  // Made anew, so that isComing is what ProgramRow::of says at the press and not what was stored
  // when the results were shown.
  const ProgramRow found = ProgramRow::of(_programs.at(row).channel, _programs.at(row).program);
  emit chosen();
  detach(found.isComing ? toggleProgramReminder(found.channel, found.program)
                        : watchChannel(found.channel));
}
