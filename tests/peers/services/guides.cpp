/*
 * Serves the household's programme guide as XMLTV: behind a panel login, as a guide for a single
 * channel, and as files that each have a quirk of their own. Ordinary guides are built whole for
 * each request, from a day before the clock's time to two days after it. The large and endless
 * ones go out through `LargeGuide`, which writes a channel at a time and so never holds the whole
 * text.
 */
#include "peers/services/guides.h"

#include <QMap>

#include "base/clock.h"
#include "peers/gzip.h"
#include "peers/services/careless.h"

namespace {

constexpr qint64 day = 86'400;
constexpr qint64 largeSize = 200'000'000;
constexpr auto type = "application/xml";
const QByteArray opening = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<tv>\n";
const QByteArray closing = "</tv>\n";

// Read both ways, from file to path and from path to file, so no two files may share a path.
const QMap<GuideFile, QString> paths{
    {GuideFile::Plain, "/guides/guide.xml"},
    {GuideFile::Gzip, "/guides/guide.xml.gz"},
    {GuideFile::PlainNamedGzip, "/guides/unpacked.xml.gz"},
    {GuideFile::BareAmpersands, "/guides/ampersands.xml"},
    {GuideFile::CutOff, "/guides/cut-off.xml"},
    {GuideFile::ChannelsLast, "/guides/channels-last.xml"},
    {GuideFile::Large, "/guides/large.xml"},
    {GuideFile::Endless, "/guides/endless.xml"},
};

constexpr auto shares = "/guides/share/";

QByteArray escaped(const QString& text) { return text.toHtmlEscaped().toUtf8(); }

/// In a zone that is not UTC, so that a reader has to mind the offset.
QByteArray timeText(qint64 seconds) {
  // The hour added here is taken back by the "+0100" at the end, so the instant stays the same:
  // 14:22 UTC on 3 March 2026 becomes "20260303152200 +0100". The sum below keeps the leading
  // zeros of the hour, and needs 64 bits.
  const auto moment = QDateTime::fromSecsSinceEpoch(seconds + 3600, Qt::UTC);
  const auto date = moment.date();
  const auto time = moment.time();
  const qint64 ymd = date.year() * 10'000 + date.month() * 100 + date.day();
  return QByteArray::number(ymd * 10'000 + time.hour() * 100 + time.minute()) + "00 +0100";
}

using Channels = QList<DemoHousehold::Channel>;

QByteArray channelElements(const Channels& channels) {
  QByteArray xml;
  for (const auto& channel : channels) {
    if (channel.guideId.isEmpty()) continue;
    xml += "  <channel id=\"" + escaped(channel.guideId) + "\"><display-name>" +
           escaped(channel.brand) + "</display-name></channel>\n";
  }
  return xml;
}

// Title and description are escaped twice, first as for a web page and then for XML: "Tom & Co" is
// sent as "Tom &amp;amp; Co", and a reader that has parsed the XML still finds "&amp;" in it.
QByteArray elementOf(const DemoHousehold::Programme& programme,
                     const DemoHousehold::Channel& channel) {
  const QByteArray language = channel.french ? " lang=\"fr\">" : " lang=\"en\">";
  return "  <programme start=\"" + timeText(programme.start) + "\" stop=\"" +
         timeText(programme.stop) + "\" channel=\"" + escaped(channel.guideId) + "\">\n    <title" +
         language + escaped(withEntities(programme.title)) + "</title>\n    <desc" + language +
         escaped(withEntities(programme.description)) + "</desc>\n  </programme>\n";
}

QByteArray programmeElements(const Channels& channels) {
  const qint64 now = Clock::nowMs() / 1000;
  QByteArray xml;
  for (const auto& channel : channels) {
    for (const auto& programme : DemoHousehold::programmes(channel, now - day, now + 2 * day)) {
      xml += elementOf(programme, channel);
    }
  }
  return xml;
}

/// Written while it is read: each channel's programmes from yesterday on, until they fill the
/// channel's share of the size.
class LargeGuide final : public ServedBody {
public:
  LargeGuide(const DemoHousehold& household, bool endless)
      : _household(household), _channels(household.channels), _endless(endless) {
    // `channelElements` leaves these channels out too, so no programme may refer to them.
    _channels.removeIf([](const auto& channel) { return channel.guideId.isEmpty(); });
  }

  QCoro::Task<QByteArray> next(HttpCall&) override {
    const QByteArray piece =
        _written == 0 ? opening + channelElements(_household.channels) : nextChannel();
    _written += piece.size();
    co_return piece;
  }

private:
  QByteArray nextChannel() {
    const qsizetype place = _done++;
    // `_done` already counts this channel, while `place` is its index. After the last channel
    // comes the closing tag and then empty pieces; an endless guide never closes but starts again
    // with the first channel.
    if (!_endless && place >= _channels.size()) return place == _channels.size() ? closing : "";
    const auto& channel = _channels.at(place % _channels.size());
    // The target is for all that is written so far, not for one channel. With 100 channels the
    // first should bring the total to 2,000,000 bytes, so after an opening of 10,000 it gets
    // 1,990,000. What one channel writes too much is taken from the next; at least 1 makes sure
    // that the loop runs.
    const qint64 share = std::max<qint64>(largeSize * _done / _channels.size() - _written, 1);
    QByteArray xml;
    for (qint64 from = _start; xml.size() < share;) {
      for (const auto& programme : DemoHousehold::programmes(channel, from, from + day)) {
        if (xml.size() < share) xml += elementOf(programme, channel);
        // The next batch begins where the last programme stopped, so the guide runs on without a
        // gap between batches.
        from = programme.stop;
      }
    }
    return xml;
  }

  const DemoHousehold& _household;
  Channels _channels;
  bool _endless;
  // Taken once, so that all channels begin at the same time however long the reading takes.
  qint64 _start = Clock::nowMs() / 1000 - day;
  qsizetype _done = 0;
  qint64 _written = 0;
};

} // namespace

QString Guides::pathOf(GuideFile file) { return paths.value(file); }

QString Guides::pathOfShare(int place) { return shares + QString::number(place); }

std::optional<ServedReply> Guides::answer(const ServedRequest& request, HttpCall&) {
  const auto path = request.path();
  if (path == "/xmltv.php") {
    const auto account = Login{request.query("username"), request.query("password")}.account();
    // An unknown login has to be caught first: an empty optional equals neither `Expired` nor
    // `Empty`, and would get the full guide.
    if (!account || account == Account::Expired) return ServedReply::empty(401);
    return account == Account::Empty ? ServedReply::of(type, opening + closing)
                                     : reply(GuideFile::Plain);
  }
  if (path.startsWith(shares)) return share(path.section(u'/', -1).toInt());
  const auto files = paths.keys(path);
  return files.isEmpty() ? std::nullopt : std::optional(reply(files.first()));
}

ServedReply Guides::share(int place) const {
  // A place beyond the list gives no channel, and the guide is still well formed.
  const Channels channels = _household.channels.mid(place, 1);
  return ServedReply::of(type, opening + channelElements(channels) + programmeElements(channels) +
                                   "<channel id=\"elsewhere\"/>\n" + closing);
}

ServedReply Guides::reply(GuideFile file) const {
  using enum GuideFile;
  if (file == Large || file == Endless) {
    return ServedReply::stream(type, std::make_shared<LargeGuide>(_household, file == Endless));
  }
  const auto channels = channelElements(_household.channels);
  const auto programmes = programmeElements(_household.channels);
  QByteArray xml =
      opening + (file == ChannelsLast ? programmes + channels : channels + programmes) + closing;
  // The double escapes must go first. The other way round, "&amp;amp;" would end as "&amp;" and
  // not as a bare "&".
  if (file == BareAmpersands) xml.replace("&amp;amp;", "&").replace("&amp;", "&");
  // Cuts right before the end tag of a title in the second half, so the text stops inside an open
  // element.
  if (file == CutOff) xml.truncate(xml.indexOf("</title>", xml.size() / 2));
  // `PlainNamedGzip` isn't packed here: its path ends in ".gz", but plain XML is sent.
  return file == Gzip ? ServedReply::of("application/gzip", gzipped(xml))
                      : ServedReply::of(type, xml);
}
