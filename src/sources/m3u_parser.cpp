#include "sources/m3u_parser.h"

#include "base/address.h"
#include "base/app_log.h"
#include "base/pattern.h"
#include "media/episode_number.h"
#include "media/html_entities.h"
#include "media/title_reading.h"
#include "sources/m3u_catchup.h"
#include "sources/provider_wire.h"

#include <QCryptographicHash>
#include <QUrl>
#include <deque>

namespace {

bool isNameLetter(QChar letter) {
  return letter < u'\x80' && (letter.isLetterOrNumber() || letter == u'_' || letter == u'-');
}

/// Where the name before that "=" begins, but not before `from`.
qsizetype startOfName(QStringView line, qsizetype equals, qsizetype from) {
  while (equals > from && isNameLetter(line[equals - 1])) --equals;
  return equals;
}

/// An apostrophe within a value ends nothing.
bool endsSingleQuotes(QStringView line, qsizetype at) {
  return line[at] == u'\'' &&
         (at + 1 == line.size() || line[at + 1].isSpace() || line[at + 1] == u',');
}

/// The end of a value without quotes, which may hold blanks: the next attribute, or `most`.
qsizetype endOfBareValue(QStringView line, qsizetype from, qsizetype most) {
  for (qsizetype equals = from; (equals = line.indexOf(u'=', equals)) >= 0 && equals < most;) {
    const qsizetype name = startOfName(line, equals++, from);
    if (name > from && line[name - 1].isSpace()) return name - 1;
  }
  return most;
}

/// Calls `take` for each `name="value"` of the line, and for those in single quotes or none that
/// end before `titleStart`.
template <class Take>
void forEachAttribute(QStringView line, qsizetype titleStart, const Take& take) {
  qsizetype done = 0;
  for (qsizetype equals; (equals = line.indexOf(u'=', done)) >= 0;) {
    const qsizetype name = startOfName(line, equals, done);
    done = equals + 1;
    if (done == line.size()) return;
    const bool isQuoted = line[done] == u'"';
    if (name == equals || (!isQuoted && equals > titleStart)) continue;
    qsizetype end = 0;
    if (isQuoted) {
      end = line.indexOf(u'"', ++done);
      if (end < 0) return;
    } else if (line[done] == u'\'') {
      for (end = ++done; end < line.size() && !endsSingleQuotes(line, end);) ++end;
    } else {
      end = endOfBareValue(line, done, titleStart);
    }
    take(line.sliced(name, equals - name), line.sliced(done, end - done));
    done = std::min(end + 1, line.size());
  }
}

/// The first comma outside quotes; with an odd quote somewhere, the first comma.
qsizetype titleComma(QStringView line) {
  QChar quote;
  for (qsizetype at = 0; at < line.size(); ++at) {
    const QChar letter = line[at];
    if (letter == u',' && quote.isNull()) return at;
    if (letter == u'"' && quote != u'\'')
      quote = quote.isNull() ? letter : QChar();
    else if (quote.isNull() && letter == u'\'' && at > 0 && line[at - 1] == u'=')
      quote = letter;
    else if (quote == u'\'' && endsSingleQuotes(line, at))
      quote = QChar();
  }
  return line.indexOf(u',');
}

MediaKind kindOfGroup(const QString& group) {
  static const Pattern series(u"serie|séries|tv show|shows");
  static const Pattern films(u"vod|film|movie|cinema|cinéma");
  const QString lower = group.toLower();
  return series.test(lower)  ? MediaKind::series
         : films.test(lower) ? MediaKind::vod
                             : MediaKind::live;
}

/// An address says more than its group: channels have groups such as "FR| CINEMA", "IT| SERIE A".
MediaKind kindOf(const QString& lowerUrl, MediaKind byGroup) {
  static const Pattern film(uR"(/movie/|\.(mp4|mkv|avi)$)");
  static const Pattern channel(uR"(/live/|\.(ts|m3u8)$|/\d+$)");
  const QStringView path = QStringView(lowerUrl).left(lowerUrl.indexOf(u'?'));
  if (path.contains(u"/series/")) return MediaKind::series;
  if (film.test(path)) return byGroup == MediaKind::live ? MediaKind::vod : byGroup;
  return channel.test(path) ? MediaKind::live : byGroup;
}

QString containerOf(const QString& lowerUrl) {
  static const Pattern extension(uR"(\.([a-z0-9]{2,4})(?:\?|$))");
  const auto found = extension.matches(lowerUrl);
  return found.empty() ? u"mp4"_qs : found.back().text(1);
}

/// Without the query, where a login may stand: names are shown, and stored as they are.
QString fileNameOf(const QString& url) { return url.section(u'?', 0, 0).section(u'/', -1); }

int archiveDaysOf(const Json& catchup) {
  const qint64 days = json::integer(json::at(catchup, "catchup-days")).value_or(0);
  return days < 1 ? 7 : int(std::min<qint64>(days, 30));
}

/// One that is relative to the playlist's own.
QString resolved(const QString& address, const QString& playlist) {
  static const Pattern foreign(uR"(^[A-Za-z][\w+.-]*:|\s|[<>"])");
  const QString target = Address::bare(address);
  if (!Address::isHttp(playlist) || foreign.test(target)) return {};
  return QUrl(playlist).resolved(QUrl(target)).toString(QUrl::FullyEncoded) +
         address.sliced(target.size());
}

class Parser {
public:
  explicit Parser(const QString& address) : _address(address) {}

  void read(QStringView line) {
    if (line.isEmpty()) return;
    _isBlank = false;
    if (!line.startsWith(u'#'))
      readAddress(line);
    else if (line.startsWith(u"#EXTINF", Qt::CaseInsensitive))
      readInfo(line);
    else if (line.startsWith(u"#EXTM3U", Qt::CaseInsensitive))
      readHeader(line);
    else if (line.startsWith(u"#EXTGRP:") && _hasInfo)
      _attributes.set(u"group-title", line.sliced(8).trimmed());
    else if (line.startsWith(u"#EXTVLCOPT:http-", Qt::CaseInsensitive))
      readHeaderOption(line.sliced(16));
  }

  bool isFull() const { return _entries > mostListRows; }

  M3uCatalog finish() {
    _playlist.isPlaylist |= _isBlank || !_playlist.entries.isEmpty();
    if (_refused > 0 && _playlist.isPlaylist)
      AppLog::add(u"source"_qs, u"playlist: %1 lines are no stream address"_qs.arg(_refused));
    return std::move(_playlist);
  }

private:
  /// A playlist has few groups and many entries: each is looked at once.
  struct Group {
    QString name;
    MediaKind kind;
    std::array<QString, 3> categoryIds;
  };

  void readHeader(QStringView line) {
    _playlist.isPlaylist = true;
    forEachAttribute(line, line.size(), [this](QStringView written, QStringView value) {
      const QString& name = _headerNames.emplace_back(written.toString().toLower());
      _header.set(name, value);
      if (name == u"url-tvg" || name == u"x-tvg-url") addGuides(value.toString());
    });
  }

  void addGuides(const QString& addresses) {
    QStringList known = _playlist.guideUrl.split(u',', Qt::SkipEmptyParts);
    for (const QString& address : Address::listed(addresses))
      if (!known.contains(address)) known << address;
    _playlist.guideUrl = known.join(u',');
  }

  /// "user-agent=…", "referrer=…"
  void readHeaderOption(QStringView option) {
    const QStringView name = option.first(std::max<qsizetype>(option.indexOf(u'='), 0));
    if (name.isEmpty()) return;
    _headers += _headers.isEmpty() ? u'|' : u'&';
    _headers +=
        name.toString() + u'=' + Address::encoded(option.sliced(name.size() + 1).toString());
  }

  void readInfo(QStringView line) {
    _attributes.clear();
    const qsizetype comma = titleComma(line);
    forEachAttribute(line, comma < 0 ? line.size() : comma,
                     [this](auto name, auto value) { _attributes.set(name, value); });
    _title = comma >= 0 ? line.sliced(comma + 1).trimmed()
                        : _attributes.find(u"tvg-name").value_or(u"?");
    _hasInfo = true;
  }

  void readAddress(QStringView line) {
    QString address = line.toString();
    // Without an entry's line before it, it may be any text.
    if (!Address::isStream(line)) address = _hasInfo ? resolved(address, _address) : QString();
    if (!address.isEmpty())
      add(address);
    else
      ++_refused;
    _attributes.clear();
    _title = {};
    _headers.clear();
    _hasInfo = false;
  }

  void add(const QString& address) {
    ++_entries;
    const QString url = Address::bare(address);
    const QString lowerUrl = url.toLower();
    Group& group = groupNamed(_attributes.value(u"group-title"));
    const quint64 number = numberOf(address);
    MediaItem item{.id = M3uIds::textOf(number),
                   .name = _title.isEmpty() ? fileNameOf(url) : withoutEntities(_title.toString()),
                   .cover = _attributes.value(u"tvg-logo").toString(),
                   .ext = containerOf(lowerUrl)};
    item.kind = kindOf(lowerUrl, group.kind);
    if (item.kind == MediaKind::vod && isEpisode(item.name)) item.kind = MediaKind::series;
    item.categoryId = categoryOf(group, item.kind);
    const QStringView guideId = _attributes.value(u"tvg-id");
    if (!guideId.isEmpty()) item.raw.setText("tvg-id", guideId);
    if (item.kind == MediaKind::live) {
      item.raw.setText("_group", group.name);
      addCatchup(item, url);
    }
    _playlist.marks +=
        {number, M3uIds::likenessOf({item.name, group.name, guideId}), M3uIds::partsOf(url)};
    const bool hasHeaders = !_headers.isEmpty() || url.size() < address.size();
    _playlist.entries.insert(item.id, {hasHeaders ? withHeaders(address) : url, item.raw});
    if (item.kind == MediaKind::series) return addEpisode(item, group);
    _playlist.shelves[size_t(item.kind)].items += std::move(item);
  }

  /// What stands behind the address itself holds over the lines before it.
  QString withHeaders(const QString& address) const {
    return Address::withHeaders(address,
                                Address::headersOf(_headers) + Address::headersOf(address));
  }

  /// A film's name may hold numbers, but has none behind it that count episodes. "FR| 10x10" has
  /// only a tag before them.
  static bool isEpisode(const QString& name) {
    const auto mark = EpisodeMark::in(name);
    if (!mark) return false;
    return mark->start > (name[mark->start].isDigit() ? TitleReading::of(name).start : 0);
  }

  /// An entry whose name has no numbers is a series of one episode.
  void addEpisode(const MediaItem& entry, const Group& group) {
    static const Pattern signsBefore(uR"([\s.,|:([-]+$)");
    static const Pattern signsBehind(uR"(^[\s.,|:)\]-]+)");
    static const Pattern formerSigns(uR"([\s.|:-]+$)");
    const auto mark = EpisodeMark::in(entry.name);
    const QString name =
        mark ? signsBefore.replaced(entry.name.first(mark->start), u"") : QString();
    const bool isNumbered = !name.isEmpty();
    const QString title =
        isNumbered ? signsBehind.replaced(entry.name.sliced(mark->end), u"") : QString();
    MediaItem series = entry;
    if (isNumbered) {
      series.name = name;
      series.id = seriesIdOf(group, name);
      // Earlier versions left "Dark (" of "Dark (S01 E02)".
      static const Pattern otherSigns(uR"([,([][\s.,|:([-]*$)");
      const QString before = entry.name.first(mark->start);
      if (otherSigns.test(before))
        _playlist.formerSeries.insert(seriesIdOf(group, formerSigns.replaced(before, u"")),
                                      series.id);
    }
    QList<Episode>& episodes = _playlist.episodes[series.id];
    if (episodes.isEmpty()) _playlist.shelves[size_t(MediaKind::series)].items += series;
    episodes += Episode{.id = M3uIds::episodeIdOf(entry.id),
                        .title = title.isEmpty() ? entry.name : title,
                        .season = isNumbered ? mark->number.season : 1,
                        .episodeNum = isNumbered ? mark->number.episode : 1,
                        .containerExtension = entry.ext,
                        .cover = entry.cover,
                        .cmd = entry.id};
  }

  QString seriesIdOf(const Group& group, const QString& name) {
    return M3uIds::textOf(numberOf(group.name + u'\n' + name));
  }

  void addCatchup(MediaItem& channel, const QString& url) const {
    const Json fields = M3uCatchup::fieldsOf(_attributes, _header, url);
    if (fields.empty()) return;
    channel.hasArchive = true;
    channel.archiveDays = archiveDaysOf(fields);
    for (const auto& field : fields.items()) channel.raw.set(field.key(), field.value());
  }

  quint64 numberOf(const QString& text) { return M3uIds::numberOf(text, _digest); }

  Group& groupNamed(QStringView name) {
    if (name.isEmpty()) name = Category::leftOver;
    Group& group = _groups[name];
    if (group.name.isEmpty()) {
      group.name = withoutEntities(name.toString());
      group.kind = kindOfGroup(group.name);
    }
    return group;
  }

  QString categoryOf(Group& group, MediaKind kind) {
    QString& id = group.categoryIds[size_t(kind)];
    if (id.isEmpty()) {
      auto& categories = _playlist.shelves[size_t(kind)].categories;
      id = QString::number(categories.size() + 1);
      categories += Category{id, group.name};
    }
    return id;
  }

  const QString _address;
  M3uCatalog _playlist;
  QHash<QStringView, Group> _groups;
  QCryptographicHash _digest{QCryptographicHash::Md5};
  M3uAttributes _header;
  std::deque<QString> _headerNames; // what `_header` looks into
  M3uAttributes _attributes;
  QStringView _title;
  QString _headers; // as they would stand behind the address
  bool _hasInfo = false;
  bool _isBlank = true;
  qsizetype _entries = 0;
  int _refused = 0;
};

} // namespace

M3uCatalog M3uCatalog::parse(const QString& text, const QString& address) {
  Parser parser(address);
  for (const QStringView lines : QStringView(text).tokenize(u'\n'))
    for (const QStringView line : lines.tokenize(u'\r')) {
      parser.read(line.trimmed());
      if (parser.isFull()) return {};
    }
  return parser.finish();
}
