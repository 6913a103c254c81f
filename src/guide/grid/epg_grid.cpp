/*
 * Turns a list of channels and a cursor into three models of what is in view: time slots, channel
 * rows and programme blocks. `open` begins a view and clears the channels, then `setChannels`
 * fills it. Moves, scrolls, ticks of the clock and arriving guides change a few fields and end in
 * `show`, which tells the lanes which channels are wanted and builds the models again. The cursor
 * is a row and a moment `_x` in pixels of the current window. The selected block is worked out
 * from these when needed, so no pointer into a lane is kept between calls.
 */
#include "guide/grid/epg_grid.h"

#include "downloads/rec_scheduler.h"
#include "guide/channel_guide.h"
#include "guide/grid/program_sheet.h"
#include "guide/reminders/program_reminders.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"
#include "ui/theme/perf.h"
#include "ui/theme/ui.h"

namespace {

/// How far from the left edge a time stands when the grid opens or jumps there.
constexpr int lead = 15 * GuideWindow::pixelsPerMinute;
constexpr int slotMinutes = 30;
constexpr int slotWidth = slotMinutes * GuideWindow::pixelsPerMinute;
/// The part of the next row that shows below the cursor's, where the view fades out.
constexpr int clearBelow = 40;
/// Seconds for which a view stays as it was left, and those for which one of the past does: whoever
/// has replayed a film may look for the next there.
constexpr qint64 viewRests = 60 * 60, viewOfThePastRests = 3 * viewRests;

// Tonight is 21:00 today, but from 21:00 on it is that of the next day: at 20:59 the jump goes one
// minute ahead, at 21:05 almost a whole day.
QDateTime timeOf(EpgGrid::Jump target, const QDateTime& now) {
  switch (target) {
  case EpgGrid::Tonight: return {now.date().addDays(now.time().hour() >= 21 ? 1 : 0), {21, 0}};
  case EpgGrid::TomorrowNight: return {now.date().addDays(1), {20, 0}};
  case EpgGrid::Now: break;
  }
  return now;
}

/// The block at `x`, else the closest. Of blocks that overlap, the later is drawn on top: it is
/// what is on, see `NowAndNext::of`.
const PlacedProgram* closest(const GuideLanes::Lane& lane, int x) {
  // The distance is 0 inside a block, whose right edge no longer belongs to it. For x = 250 a
  // block from 100 to 200 is 51 away and one from 260 is 10 away, so the second wins. The negated
  // start settles ties for the later block.
  const auto found = std::ranges::min_element(lane, {}, [x](const PlacedProgram& block) {
    return std::pair(std::max({block.left - x, x - block.right + 1, 0}), -block.startMs);
  });
  return found == lane.end() ? nullptr : &*found;
}

} // namespace

EpgGrid::EpgGrid(QObject* parent, GuideLanes::Schedule schedule)
    : QObject(parent), _lanes(std::move(schedule)) {
  connect(&_lanes, &GuideLanes::arrived, this, &EpgGrid::show);
  connect(&RecScheduler::instance(), &RecScheduler::changed, this, &EpgGrid::show);
  connect(&ProgramReminders::instance(), &ProgramReminders::changed, this, &EpgGrid::show);
  connect(&I18n::get(), &I18n::changed, this, &EpgGrid::show);
  connect(&Ui::get(), &Ui::changed, this, &EpgGrid::show);
  // The old list has to go before `show`, which then finds the channel due and has it loaded
  // again.
  connect(&ChannelGuide::get(), &ChannelGuide::changed, this, [this](const QString& channelId) {
    _lanes.forget(channelId);
    show();
  });
  _glide.setEasingCurve(QEasingCurve::OutCubic);
  connect(&_glide, &QVariantAnimation::valueChanged, this, [this](const QVariant& x) {
    // Giving a stopped animation new start and end values can emit a value too, which must not
    // move the view.
    if (_glide.state() != QAbstractAnimation::Running) return;
    _scroll.setX(x.toInt());
    show();
  });
  // Gives the grid a valid window from the start. The empty key keeps this nameless view out of
  // `_positions`.
  open({});
}

// The position left behind is stored first, before the fields are overwritten, so opening the same
// key again returns to it. Ending the turn `_opened` keeps a replay question that is still waiting
// from acting on the new view.
void EpgGrid::open(const QString& key) {
  if (!_key.isEmpty()) _positions[_key] = {_window, _scroll, _row, _touchedAt};
  _key = key;
  _opened.end();
  _lanes.forget();

  const QDateTime now = Clock::now();
  Position position = _positions.value(key);
  if (!position.window.isFreshAt(now)) {
    position.window = GuideWindow::opening(now);
    position.scroll.setX(position.window.xOf(now) - lead);
    position.touchedAt = now;
  }
  setWindow(position.window);
  _scroll = position.scroll;
  _row = position.row;
  _touchedAt = position.touchedAt;
  _x.reset();
  _channels.clear();
  // While the view is hidden its width is unknown and `isOver` cannot judge the middle;
  // `setViewSize` then does this later.
  if (!_viewSize.isEmpty()) comeBack();
  show();
}

// The cursor's channel is looked up by id in the new list. If it is gone and the list is one
// shorter, the row number stays: with row 4 of 10 removed, row 4 of the remaining 9 is the channel
// that followed. Otherwise the cursor goes to the top. Right after `open` there is no channel to
// look for, and the stored row is kept.
void EpgGrid::setChannels(QList<MediaItem> channels) {
  const auto before = currentChannel();
  const bool oneWasHidden = channels.size() == count() - 1;
  _channels = std::move(channels);
  if (before) {
    const auto found = std::ranges::find(std::as_const(_channels), before->id, &MediaItem::id);
    if (found != _channels.cend())
      _row = int(found - _channels.cbegin());
    else if (!oneWasHidden)
      _row = 0;
  }
  // With no channels the row would become -1, which `currentChannel` would take for a valid one.
  if (count() > 0) {
    _row = std::min(_row, count() - 1);
    revealRow();
  }
  show();
}

std::optional<MediaItem> EpgGrid::currentChannel() const {
  return _row < count() ? std::optional(_channels.at(_row)) : std::nullopt;
}

int EpgGrid::rowHeight() { return qRound(64 * std::max<qreal>(1, Ui::textScale())); }

int EpgGrid::nowX() const {
  const QDateTime now = Clock::now();
  return now < _window.start || now > _window.end ? -1 : _window.xOf(now);
}

QString EpgGrid::cursorLabel() const {
  if (const PlacedProgram* block = selected()) return block->time + u' ' + block->program.title;
  const auto channel = currentChannel();
  return channel ? Store::get().arrangements().channelName(*channel) : QString();
}

// Scrolling

void EpgGrid::setViewSize(QSize size) {
  if (size == _viewSize) return;
  _viewSize = size;
  if (size.isEmpty()) {
    _clock.stop();
  } else {
    // Keeps the line of the present and the running programmes up to date, and brings a forgotten
    // view back to the present.
    _clock.every(20s, [this] { isOver() ? jump(Now) : show(); });
    comeBack();
    revealRow();
  }
  show();
}

/// Whether most of what is in view has passed while nobody touched it.
bool EpgGrid::isOver() const {
  const int minutes = (scroll().x() + _viewSize.width() / 2) / GuideWindow::pixelsPerMinute;
  const QDateTime middle = _window.start.addSecs(minutes * 60LL);
  // Touched at 20:00, a view whose middle is 22:00 is over at 22:00, one with its middle at 20:30
  // is over at 21:00, and one that looks back to 18:00 is over at 23:00.
  const QDateTime until = middle > _touchedAt ? std::max(middle, _touchedAt.addSecs(viewRests))
                                              : _touchedAt.addSecs(viewOfThePastRests);
  return until <= Clock::now();
}

void EpgGrid::comeBack() {
  // Judged by the old touch time: had that been renewed first, `isOver` could not be true.
  if (isOver() || !_window.isFreshAt(Clock::now())) jump(Now);
  _touchedAt = Clock::now();
}

QPoint EpgGrid::scroll() const {
  // The lower bound is applied last, so content smaller than the view, where `most` is negative,
  // stands at 0.
  const auto within = [](int offset, int most) { return std::max(0, std::min(offset, most)); };
  return {within(_scroll.x(), axisWidth() - _viewSize.width()),
          within(_scroll.y(), count() * rowHeight() - _viewSize.height())};
}

void EpgGrid::setScroll(QPoint scroll) {
  // A glide still running would overwrite the new offset with its next frame.
  _glide.stop();
  _scroll = scroll;
  _touchedAt = Clock::now();
  show();
}

void EpgGrid::jump(Jump target) {
  const QDateTime time = timeOf(target, Clock::now());
  const GuideWindow window = target == Now ? GuideWindow::opening(time) : GuideWindow::around(time);
  // Offsets count from the start of the window, so a glide makes sense only within the same one.
  // With a new window the view is placed at once.
  if (!_window.holdsHourFrom(time) || (target == Now && window.start != _window.start)) {
    setWindow(window);
    _scroll.setX(_window.xOf(time) - lead);
  } else {
    glideTo(_window.xOf(time) - lead);
  }
  // The old `_x` may belong to another window. A cursor on the channels stays there.
  if (_x) _x = _window.xOf(time);
  _followsNow = target == Now;
  _touchedAt = Clock::now();
  show();
}

void EpgGrid::setWindow(const GuideWindow& window) {
  _glide.stop();
  _window = window;
  _lanes.setWindow(window);
}

void EpgGrid::glideTo(int x) {
  _glide.stop();
  const int duration = Perf::anim(350);
  // Without animations the offset is set directly, and the caller's `show` draws it.
  if (duration <= 0) return _scroll.setX(x);
  _glide.setDuration(duration);
  _glide.setStartValue(scroll().x());
  // Capped at the furthest offset the view can reach, because `moveInTime` takes this value for
  // the coming left edge.
  _glide.setEndValue(std::min(x, axisWidth() - _viewSize.width()));
  _glide.start();
}

void EpgGrid::revealRow() {
  if (_viewSize.isEmpty() || count() == 0) return;
  const int top = _row * rowHeight();
  // With rows of 64 and a view of 400, row 9 begins at 576 and needs an offset of at least 280. An
  // offset between 280 and 576 is left alone. In a view too low for both bounds the row's top
  // wins.
  const int least = top + rowHeight() + clearBelow - _viewSize.height();
  _scroll.setY(std::min(std::max(scroll().y(), least), top));
}

/// A block that is wider than the view shows its beginning.
void EpgGrid::reveal(const PlacedProgram& block) {
  _glide.stop();
  const int least = block.right + lead - _viewSize.width();
  _scroll.setX(std::min(std::max(scroll().x(), least), block.left));
}

// The cursor

const GuideLanes::Lane* EpgGrid::laneOf(int row) const {
  return row < count() ? _lanes.of(_channels.at(row).id) : nullptr;
}

/// Null on the channels, and in a row that has no programmes: there its channel stands in.
const PlacedProgram* EpgGrid::selected() const {
  const auto* lane = laneOf(_row);
  if (!_x || !lane) return nullptr;
  // While the cursor follows the present, `_x` is left unused, so the selection passes to the next
  // programme as time goes on.
  return closest(*lane, _followsNow && nowX() >= 0 ? nowX() : *_x);
}

bool EpgGrid::move(int key) {
  const auto way = RemoteKeys::wayOf(key);
  if (!way || count() == 0) return false;
  if (isOver()) { // the first press after a night
    jump(Now);
    return true;
  }
  _touchedAt = Clock::now();
  const int step = way == Way::Up || way == Way::Left ? -1 : 1;
  const bool moved = way == Way::Up || way == Way::Down ? moveAcrossRows(step) : moveInTime(step);
  revealRow();
  show();
  return moved;
}

bool EpgGrid::moveAcrossRows(int step) {
  if (_row + step < 0 || _row + step >= count()) return false;
  _row += step;
  const PlacedProgram* block = selected();
  // During a glide the offset is not yet the final one, and `reveal` would stop it halfway.
  if (!block || _glide.state() == QAbstractAnimation::Running) return true;
  // The axis stands still while the user runs down a column, unless too little would be seen.
  const int seen = std::min(block->right, scroll().x() + _viewSize.width()) -
                   std::max(block->left, scroll().x());
  // At least half of `lead`, seven and a half minutes, must be seen, or the whole block if it is
  // shorter. `seen` is negative for a block out of view.
  if (seen < std::min(lead / 2, block->right - block->left)) reveal(*block);
  return true;
}

bool EpgGrid::moveInTime(int step) {
  const auto* lane = laneOf(_row);
  const PlacedProgram* block = selected();
  if (!block) {
    // `_x` may still be set here, in a row without programmes. Left then puts the cursor on the
    // channels and reports that it leads out; Right enters the programmes near the left edge.
    _x.reset();
    if (step < 0) return false;
    const int left =
        _glide.state() == QAbstractAnimation::Running ? _glide.endValue().toInt() : scroll().x();
    _x = left + lead;
    _followsNow = nowX() >= left && nowX() < left + _viewSize.width() / 2;
    // A step of 0 keeps the row and only reveals the block now selected.
    return moveAcrossRows(0);
  }
  // Both pointers come from the same lane, so their difference is the block's index. Before the
  // first block lie the channels; after the last the cursor stays, yet the key counts as used.
  const auto next = block - lane->data() + step;
  if (next < 0)
    _x.reset();
  else if (next < std::ssize(*lane))
    select(lane->at(next));
  return true;
}

void EpgGrid::select(const PlacedProgram& block) {
  // Must come before `isPresent`, which looks at the scroll offset. `seenFrom` is a place that no
  // later block covers, so `closest` finds this same block there again.
  reveal(block);
  _x = block.seenFrom;
  _followsNow = isPresent(block);
}

/// Whether a block of the cursor's row is what is on, and the present is in view. From there the
/// cursor follows the present; from any other it keeps its time.
bool EpgGrid::isPresent(const PlacedProgram& block) const {
  const int now = nowX();
  // Compares addresses: `block` must be an element of the cursor's lane and not a copy.
  return block.program.isNow() && now < scroll().x() + _viewSize.width() &&
         closest(*laneOf(_row), now) == &block;
}

void EpgGrid::pointAt(int row, int x) {
  if (row < 0 || row >= count()) return;
  _row = row;
  _x = x < 0 ? std::nullopt : std::optional(x);
  // Cleared first, or `selected` would look at the present and not at the `x` pointed at.
  _followsNow = false;
  if (const PlacedProgram* block = selected()) _followsNow = isPresent(*block);
  _touchedAt = Clock::now();
  show();
}

void EpgGrid::activate() {
  const auto channel = currentChannel();
  if (!channel) return;
  const PlacedProgram* block = selected();
  const EpgProgram program = block ? block->program : EpgProgram();
  if (!block || program.isNow())
    emit playRequested(*channel);
  else if (!program.isPast())
    detach(futureProgramSheet(*channel, program, _opened.now()));
  else
    detach(replay(*channel, program));
}

QCoro::Task<> EpgGrid::replay(MediaItem channel, EpgProgram program) {
  const auto isOpen = _opened.now();
  const bool mayBeThere = co_await _lanes.mayReplay(channel, program);
  // The answer may take seconds. If the grid was opened anew meanwhile, neither playback nor a
  // message should follow.
  if (!isOpen()) co_return;
  if (mayBeThere)
    emit timeshiftRequested(channel, program);
  else
    showToast(
        I18n::l("Replay indisponible pour ce programme.", "Replay not available for this program."),
        2s);
}

void EpgGrid::requestMenu() {
  if (const auto channel = currentChannel()) emit menuRequested(*channel);
}

// What is in view

void EpgGrid::show() {
  const int from = scroll().y() / rowHeight();
  // Rounded up, so a row partly in view counts: with rows of 64, an offset of 100 and a height of
  // 400, rows 1 to 7 are shown. A hidden view yields an empty range, and nothing is loaded.
  const int below = (scroll().y() + _viewSize.height() + rowHeight() - 1) / rowHeight();
  const int to = _viewSize.isEmpty() ? from : std::min(below, count());
  _lanes.want(std::span(_channels.constData() + from, to - from));
  showSlots();
  showRows(from, to);
  showBlocks(from, to);
  emit changed();
  emit scrolled();
}

void EpgGrid::showSlots() {
  const QDate tomorrow = Clock::now().date().addDays(1);
  const int end = std::min(axisWidth(), scroll().x() + _viewSize.width());
  // Rounded down, so the slot cut by the left edge is still drawn. With slots of 180 and an offset
  // of 200, this is 180 and `firstWhole` is 360.
  const int first = scroll().x() / slotWidth * slotWidth;
  // The day is named where it begins, or else at the first label that can be read.
  const int firstWhole = (scroll().x() + slotWidth - 1) / slotWidth * slotWidth;
  std::vector<GridSlot> shown;
  for (int x = first; x < end; x += slotWidth) {
    const QDateTime time = _window.start.addSecs(x / GuideWindow::pixelsPerMinute * 60LL);
    QString label = Format::clock(time);
    if (time.date() == tomorrow && (x == firstWhole || time.time() == QTime(0, 0)))
      label.prepend(I18n::l("Demain", "Tomorrow") + u' ');
    shown.push_back({x, label, time.time().minute() == 0});
  }
  _slots.show(std::move(shown));
}

void EpgGrid::showRows(int from, int to) {
  std::vector<GridChannel> shown;
  for (int row = from; row < to; ++row) {
    const MediaItem& channel = _channels.at(row);
    const auto* lane = laneOf(row);
    shown.push_back({.key = row,
                     .shownName = Store::get().arrangements().channelName(channel),
                     .name = channel.name,
                     .cover = channel.cover,
                     .loading = !lane,
                     .empty = lane && lane->empty(),
                     .selected = row == _row && !selected()});
  }
  _rows.showOnly(std::move(shown));
}

void EpgGrid::showBlocks(int from, int to) {
  const int left = scroll().x();
  const qint64 now = Clock::nowMs();
  // Blocks are compared with it by address, so the cursor's lane must not be placed anew before
  // the loop ends.
  const PlacedProgram* cursor = selected();
  std::vector<GridBlock> shown;
  for (int row = from; row < to; ++row) {
    const auto* lane = laneOf(row);
    if (!lane) continue;
    for (const PlacedProgram& block : *lane) {
      if (block.right <= left || block.left >= left + _viewSize.width()) continue;
      const bool ended = block.endMs < now;
      // Unique, since `GuideLanes::place` leaves one block for each start in a lane.
      shown.push_back({.key = {row, block.startMs},
                       .row = row,
                       .order = int(&block - lane->data()),
                       .position = block.left,
                       .length = block.right - block.left,
                       .time = block.time,
                       .title = block.program.title,
                       .onAir = block.startMs <= now && now < block.endMs,
                       .ended = ended,
                       .replay = ended && block.program.archive,
                       .reminder = !ended && hasProgramReminder(_channels.at(row), block.program),
                       .recorded = RecScheduler::instance().planned(
                                       Store::get().sources().currentId(), _channels.at(row).id,
                                       block.program.start) != nullptr,
                       .selected = row == _row && &block == cursor});
    }
  }
  _blocks.showOnly(std::move(shown));
}
