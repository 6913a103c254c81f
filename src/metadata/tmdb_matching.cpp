/*
 * Matches a title to its entry in the movie database. A call becomes a `Question`, whose key names
 * it in every store. `ask` goes through remembered failures and answers, and `resolve` then tries
 * the disk and at last the backend. Whatever comes back passes through `judged`, which refuses a
 * wrong film and keeps the ids up to date.
 */
#include "base/cache.h"
#include "base/endpoints.h"
#include "base/pattern.h"
#include "media/quality.h"
#include "metadata/artwork_lookup.h"
#include "metadata/movie_proxy.h"
#include "metadata/tmdb.h"
#include "metadata/tmdb_ids.h"
#include "store/store.h"

namespace {

struct Question {
  QString title;
  QString year;
  QString kind;
  Tmdb::MatchOptions options;

  static Question about(const MediaItem& item, bool persist) {
    // Only a value that begins with "tt" is taken for an IMDb id; another one is ignored.
    const QString imdb = item.raw.firstText({"imdb_id", "imdb"});
    return {Artwork::titleOf(item), Quality::yearOf(item), Artwork::kindOf(item),
            Tmdb::MatchOptions{imdb.startsWith(u"tt") ? imdb : QString(), persist}};
  }

  bool hasTitle() const { return !title.trimmed().isEmpty() && !Quality::isTagOnly(title); }
  bool canBeAsked() const { return Tmdb::isAvailable() && (hasTitle() || !options.imdb.isEmpty()); }

  // Heat of 1995 gives "movie|1995|heat". "tv" and "series" share keys, and the IMDb id enters
  // only when there is no usable title. The same key names entries on the disk and in the file of
  // ids, so changing its form orphans both.
  QString key() const {
    const bool isSeries = kind == u"series" || kind == u"tv";
    return (isSeries ? u"series|"_qs : u"movie|"_qs) + year + u'|' +
           (hasTitle() ? title.trimmed().toLower() : options.imdb);
  }
};

struct Memory {
  Cache<QString, Result<TmdbDetail>> details{600, Keep::results(Keep::always)};
  /// Apart, so that a night without a network pushes no answer out.
  Cache<QString, Failure> failures{500, Keep::all(failureMemory)};
  TmdbIds ids;
};

Memory& memory() {
  // Never destroyed, so that work still under way at exit doesn't meet caches that are gone.
  static auto& one = *new Memory;
  return one;
}

QSet<QString> shortNumbersIn(const QString& title) {
  static const Pattern digits(uR"(\d+)");
  QSet<QString> numbers;
  for (const Match& run : digits.matches(title))
    if (run.view().size() <= 2) numbers << run.text();
  return numbers;
}

/// A search answers with what comes closest, which may be a remake or another part.
bool isPlausible(const Question& question, const TmdbDetail& detail) {
  if (!question.options.imdb.isEmpty() && question.options.imdb == detail.imdb) return true;
  const auto asked = json::integer(question.year);
  const auto answered = json::integer(detail.year);
  // Checked only when both years are known. One year of difference is allowed, so 1980 matches
  // 1979 and 1981 doesn't. Subtracting as doubles can't overflow, whatever the numbers are.
  if (asked && answered && std::abs(double(*asked) - double(*answered)) > 1) return false;
  return detail.title.isEmpty() || shortNumbersIn(question.title) == shortNumbersIn(detail.title);
}

/// Learns from an answer, or throws it out.
TmdbDetail judged(const Question& question, const TmdbDetail& detail) {
  if (!detail.found) return detail;
  if (!isPlausible(question, detail)) {
    // Otherwise the next question would send the refused id along again.
    memory().ids.forget(question.key());
    return TmdbDetail::notFound;
  }
  memory().ids.learn(question.key(), detail.tmdbId);
  return detail;
}

Address::Query queryFor(const Question& question) {
  Address::Query query{{"title", question.title}};
  if (!question.year.isEmpty()) query.append({"year", question.year});
  query.append({"kind", question.kind});
  if (!question.options.imdb.isEmpty()) query.append({"imdb", question.options.imdb});
  if (const int id = memory().ids.of(question.key()); id > 0)
    query.append({"id", QString::number(id)});
  return query;
}

QCoro::Task<Result<TmdbDetail>> resolve(Question question) {
  // Has to come first, since both `judged` and `queryFor` use the ids.
  co_await memory().ids.load();
  const QString entry = u"tmdbfiche3_"_qs + question.key();
  const auto stored = co_await Store::get().cache().readMap(entry, std::chrono::days(30));
  // A stored answer serves every question, not just those with `persist`. It is judged anew, and a
  // refusal ends here without a request.
  if (const auto detail = stored ? TmdbDetail::fromJson(*stored) : std::nullopt;
      detail && detail->found)
    co_return judged(question, *detail);

  const auto reply = co_await askMovieProxy("/tmdb/match", queryFor(question), 12s);
  // A reply without a body is read as empty JSON.
  const auto read = reply ? TmdbDetail::fromJson(reply->value_or(Json())) : std::nullopt;
  if (!read) {
    const Failure failure = reply ? Failure(Failure::Unreadable) : reply.failure();
    memory().failures.put(question.key(), failure);
    co_return failure;
  }
  const TmdbDetail detail = judged(question, *read);
  // `found` can only come from a body, so `reply` holds one here. The raw reply is stored, and
  // only after it has passed `judged`.
  if (detail.found && question.options.persist) detach(Store::get().cache().write(entry, **reply));
  co_return detail;
}

QCoro::Task<Result<TmdbDetail>> ask(Question question) {
  if (!question.canBeAsked()) co_return TmdbDetail::notFound;
  const QString key = question.key();
  const Failure* failure = memory().failures.find(key);
  // A failure holds the question back unless the user has opened the title or an answer has
  // arrived since, which then wins over the older failure.
  if (failure && !question.options.persist && !memory().details.find(key)) co_return *failure;
  co_return co_await memory().details.get(key, [&] { return resolve(question); });
}

QCoro::Task<TmdbDetail> askOrShrug(Question question) {
  co_return (co_await ask(std::move(question))).valueOr(TmdbDetail::notFound);
}

} // namespace

bool Tmdb::isAvailable() { return Endpoints::get().hasBackend(); }

QCoro::Task<TmdbDetail> Tmdb::match(QString title, QString year, QString kind,
                                    MatchOptions options) {
  return askOrShrug({title, year, kind, options});
}

QCoro::Task<TmdbDetail> Tmdb::matchItem(MediaItem item, bool persist) {
  return askOrShrug(Question::about(item, persist));
}

QCoro::Task<Result<TmdbDetail>> Tmdb::tryMatchItem(MediaItem item, bool persist) {
  return ask(Question::about(item, persist));
}

std::optional<TmdbDetail> Tmdb::known(const MediaItem& item) {
  const Question question = Question::about(item, false);
  // "Not found" is final here, as nothing would be asked. None, by contrast, means that memory has
  // no answer yet; the disk isn't consulted.
  if (!question.canBeAsked()) return TmdbDetail::notFound;
  const auto* kept = memory().details.find(question.key());
  return kept ? std::optional(**kept) : std::nullopt;
}
