/*
 * Fetches the viewer's own standing and the leaderboard, and words both for QML. The getters work
 * out their texts from the last answers stored in `_me` and `_rows`, so `loaded` has to follow
 * each change of these. A load emits it twice: on entering `Loading`, and once its answers are
 * stored.
 */
#include "statistics/rank/rank_board.h"

#include "store/audience.h"
#include "store/store.h"
#include "ui/texts/i18n.h"

namespace {

QString boardName(const RankRow& row) {
  if (!row.me) return row.name.isEmpty() ? I18n::l("Anonyme", "Anonymous") : row.name;
  return I18n::l("%1 (moi)", "%1 (me)").arg(row.name.isEmpty() ? I18n::l("Moi", "Me") : row.name);
}

} // namespace

RankBoard::RankBoard(QObject* parent) : QObject(parent) {
  connect(&Store::get(), &Store::changed, this, &RankBoard::optInChanged);
  reload();
}

QCoro::Task<> RankBoard::load() {
  const auto wanted = _loading.next();
  _stage = Loading;
  emit loaded();
  // Not awaited yet: a QCoro task starts at once, so this request runs while the own standing is
  // awaited.
  auto askingRows = Rank::leaderboard(Store::get().device().id);
  const auto me = co_await Rank::me(Store::get().device().id);
  const auto rows = co_await std::move(askingRows);
  if (!wanted()) co_return;
  _me = me.value_or(RankMe());
  _rows = rows.value_or(QList<RankRow>());
  // One answer is enough to show the screen. The other is replaced by an empty value above, so a
  // getter has something to read in each stage.
  _stage = me || rows ? Shown : Failed;
  emit loaded();
}

bool RankBoard::isKids() { return Audience::current().isKids(); }

bool RankBoard::takesPart() { return Store::get().display().rankReporting(); }

void RankBoard::toggleOptIn() {
  // Turns round what `takesPart` reports, and writes nothing for a child.
  if (!isKids()) Store::get().settings().set(setting::rankOptIn, !takesPart());
}

QVariant RankBoard::level() const {
  const RankLevel level = Rank::levelFor(_me.points).level;
  const QString standing = I18n::l("%1 pts · rang #%2 / %3", "%1 pts · rank #%2 / %3")
                               .arg(_me.points)
                               .arg(_me.rank)
                               .arg(_me.total);
  return QVariant::fromValue(Figure{level.name, standing, level.emoji});
}

QString RankBoard::outlook() const {
  const auto next = Rank::levelFor(_me.points).next;
  if (!next) return I18n::l("Niveau maximum atteint — respect.", "Max level reached — respect.");
  return I18n::l("%1 pts avant %2", "%1 pts to %2")
      .arg(next->minPoints - _me.points)
      .arg(next->emoji + u' ' + next->name);
}

QVariantList RankBoard::counts() const {
  return asVariants<Figure>({
      {QString::number(_me.movies),
       I18n::plural(_me.movies, I18n::l("film terminé", "film finished"),
                    I18n::l("films terminés", "films finished")),
       "🎬"},
      {QString::number(_me.episodes),
       I18n::plural(_me.episodes, I18n::l("épisode terminé", "episode finished"),
                    I18n::l("épisodes terminés", "episodes finished")),
       "📺"},
  });
}

QVariantList RankBoard::lines() const {
  static const QStringList medals{"🥇", "🥈", "🥉"};
  QList<BoardLine> all;
  // The lines so far give the place: the first three get medals, and with three in the list the
  // fourth falls back to "4".
  for (const RankRow& row : _rows)
    all.append({medals.value(all.size(), QString::number(all.size() + 1)),
                Rank::levelFor(row.points).level.emoji, boardName(row), row.points, row.me});
  return asVariants(all);
}
