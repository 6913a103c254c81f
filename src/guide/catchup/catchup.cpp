#include "guide/catchup/catchup.h"

#include "catalog/catalog.h"
#include "guide/channel_guide.h"
#include "store/store.h"
#include "ui/pages/pages.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"

namespace {

constexpr int usualArchiveDays = 7;

QList<EpgProgram> replayable(QList<EpgProgram> programs, int days) {
  const qint64 now = Clock::nowMs();
  const qint64 cutoff = now - days * Millis(24h).count();
  programs.removeIf([&](const EpgProgram& program) {
    return !program.start.isValid() || !program.end.isValid() ||
           program.end.toMSecsSinceEpoch() >= now || program.start.toMSecsSinceEpoch() <= cutoff;
  });
  programs = EpgProgram::withReplays(std::move(programs));
  programs.removeIf([](const EpgProgram& program) { return !program.archive; });
  std::ranges::stable_sort(programs, std::greater(), &EpgProgram::start);
  return programs;
}

} // namespace

QCoro::Task<> openCatchup(MediaItem channel) {
  const QVariantMap properties{{"channel", QVariant::fromValue(channel)}};
  co_await Pages::get().open("catchup", properties);
}

Catchup::Catchup(QObject* parent) : QObject(parent) {
  // A playlist's guide is first there some time after the start.
  connect(&ChannelGuide::get(), &ChannelGuide::changed, this, [this] {
    if (_rows.count() == 0) detach(search());
  });
}

std::vector<CatchupRow> Catchup::rowsOf(QList<EpgProgram> programs, int archiveDays) {
  std::vector<CatchupRow> rows;
  QDate previous;
  for (const EpgProgram& program :
       replayable(std::move(programs), archiveDays > 0 ? archiveDays : usualArchiveDays)) {
    const QDate day = program.start.toLocalTime().date();
    rows.push_back({.key = QString::number(program.start.toSecsSinceEpoch()) + u'|' + program.title,
                    .day = std::exchange(previous, day) == day
                               ? QString()
                               : Format::day(program.start).toUpper(),
                    .times = program.timeLabel() + u" – "_qs + Format::clock(program.end),
                    .program = program});
  }
  return rows;
}

void Catchup::setChannel(const QVariant& channel) {
  _channel = channel.value<MediaItem>();
  detach(search());
}

QString Catchup::channelName() const { return Store::get().arrangements().channelName(_channel); }

QString Catchup::period() const {
  if (_channel.archiveDays <= 0) return {};
  if (_channel.archiveDays == 1) return I18n::l("dernier jour", "last day");
  return I18n::l("%1 derniers jours", "last %1 days").arg(_channel.archiveDays);
}

void Catchup::play(int row) {
  const EpgProgram program = _rows.at(row).program;
  const auto isOnTop = [this] {
    const Page* page = Page::of(this);
    return !page || (page->isOpen() && !page->isCoveredByScreen());
  };
  detach(_replay.play(_channel, program,
                      {.title = channelName() + u" · "_qs + program.title, .wanted = isOnTop}));
}

QCoro::Task<> Catchup::search() {
  const auto wanted = _search.next();
  _searching = true;
  emit changed();
  const auto show = [this, wanted](QList<EpgProgram> programs) {
    if (!wanted()) return false;
    _rows.show(rowsOf(std::move(programs), _channel.archiveDays));
    return true;
  };
  const Source* source = Store::get().sources().current();
  if (source && source->replaysAnyTime())
    show((co_await ChannelGuide::get().schedule(*source, _channel.id, wanted)).valueOr({}));
  else if (source)
    co_await Catalog(*source).catchupPrograms(
        _channel, [show, id = _channel.id](const QList<EpgProgram>& found) {
          return show(ChannelGuide::shifted(id, found));
        });
  if (!wanted()) co_return;
  _searching = false;
  emit changed();
}
