#include "sources/m3u_parser.h"

#include "base/address.h"
#include "base/app_log.h"
#include "base/pattern.h"
#include "media/episode_number.h"
#include "media/html_entities.h"
#include "sources/m3u_catchup.h"
#include "sources/provider_wire.h"

#include <QCryptographicHash>
#include <deque>

namespace {

bool isNameLetter(QChar letter) {
  return letter < u'\x80' && (letter.isLetterOrNumber() || letter == u'_' || letter == u'-');
}

/// Calls `take` for each `name="value"` of the line.
template <class Take> void forEachAttribute(QStringView line, const Take& take) {
  qsizetype done = 0;
  for (qsizetype equals; (equals = line.indexOf(u"=\"", done)) >= 0;) {
    qsizetype name = equals;
    while (name > done && isNameLetter(line[name - 1])) --name;
    done = equals + 2;
    if (name == equals) continue;
    const qsizetype end = line.indexOf(u'"', done);
    if (end < 0) return;
    take(line.sliced(name, equals - name), line.sliced(done, end - done));
    done = end + 1;
  }
}

/// The first comma outside double quotes; with an odd quote somewhere, the first comma.
qsizetype titleComma(QStringView line) {
  bool quoted = false;
  for (qsizetype at = 0; at < line.size(); ++at) {
    if (line[at] == u'"') quoted = !quoted;
    if (line[at] == u',' && !quoted) return at;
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

class Parser {
public:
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
    forEachAttribute(line, [this](QStringView written, QStringView value) {
      const QString& name = _headerNames.emplace_back(written.toString().toLower());
      _header.set(name, value);
      if ((name != u"url-tvg" && name != u"x-tvg-url") || !_playlist.guideUrl.isEmpty()) return;
      const QString first = value.toString().section(u',', 0, 0).trimmed();
      if (Address::isHttp(first)) _playlist.guideUrl = first;
    });
  }

  void readInfo(QStringView line) {
    _attributes.clear();
    forEachAttribute(line, [this](auto name, auto value) { _attributes.set(name, value); });
    const qsizetype comma = titleComma(line);
    _title = comma >= 0 ? line.sliced(comma + 1).trimmed()
                        : _attributes.find(u"tvg-name").value_or(u"?");
    _hasInfo = true;
  }

  void readAddress(QStringView line) {
    if (Address::isStream(line))
      add(line.toString());
    else
      ++_refused;
    _attributes.clear();
    _title = {};
    _hasInfo = false;
  }

  void add(const QString& url) {
    ++_entries;
    const QString lowerUrl = url.toLower();
    Group& group = groupNamed(_attributes.value(u"group-title"));
    MediaItem item{.kind = kindOf(lowerUrl, group.kind),
                   .id = idOf(url),
                   .name = _title.isEmpty() ? fileNameOf(url) : withoutEntities(_title.toString()),
                   .cover = _attributes.value(u"tvg-logo").toString(),
                   .ext = containerOf(lowerUrl)};
    item.categoryId = categoryOf(group, item.kind);
    if (const auto guideId = _attributes.value(u"tvg-id"); !guideId.isEmpty())
      item.raw.setText("tvg-id", guideId);
    if (item.kind == MediaKind::live) addCatchup(item);
    _playlist.entries.insert(item.id, {url, item.raw});
    if (item.kind == MediaKind::series) return addEpisode(item, group);
    _playlist.shelves[size_t(item.kind)].items += std::move(item);
  }

  /// An entry whose name has no numbers is a series of one episode.
  void addEpisode(const MediaItem& entry, const Group& group) {
    static const Pattern signsBefore(uR"([\s.|:-]+$)");
    static const Pattern signsBehind(uR"(^[\s.|:-]+)");
    const auto mark = EpisodeMark::in(entry.name);
    const QString name =
        mark ? signsBefore.replaced(entry.name.first(mark->start), u"") : QString();
    const bool isNumbered = !name.isEmpty();
    const QString title =
        isNumbered ? signsBehind.replaced(entry.name.sliced(mark->end), u"") : QString();
    MediaItem series = entry;
    if (isNumbered) {
      series.name = name;
      series.id = idOf(group.name + u'\n' + name);
    }
    QList<Episode>& episodes = _playlist.episodes[series.id];
    if (episodes.isEmpty()) _playlist.shelves[size_t(MediaKind::series)].items += series;
    episodes += Episode{.id = entry.id.section(u'_', -1), // "_" parts it from its series' id
                        .title = title.isEmpty() ? entry.name : title,
                        .season = isNumbered ? mark->number.season : 1,
                        .episodeNum = isNumbered ? mark->number.episode : 1,
                        .containerExtension = entry.ext,
                        .cover = entry.cover,
                        .cmd = entry.id};
  }

  void addCatchup(MediaItem& channel) const {
    const Json fields = M3uCatchup::fieldsOf(_attributes, _header);
    if (fields.empty()) return;
    channel.hasArchive = true;
    channel.archiveDays = archiveDaysOf(fields);
    for (const auto& field : fields.items()) channel.raw.set(field.key(), field.value());
  }

  QString idOf(const QString& url) {
    _digest.reset();
    _digest.addData(url.toUtf8());
    return u"m3u_"_qs + QLatin1StringView(_digest.result().left(7).toHex());
  }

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

  M3uCatalog _playlist;
  QHash<QStringView, Group> _groups;
  QCryptographicHash _digest{QCryptographicHash::Md5};
  M3uAttributes _header;
  std::deque<QString> _headerNames; // what `_header` looks into
  M3uAttributes _attributes;
  QStringView _title;
  bool _hasInfo = false;
  bool _isBlank = true;
  qsizetype _entries = 0;
  int _refused = 0;
};

} // namespace

M3uCatalog M3uCatalog::parse(const QString& text) {
  Parser parser;
  for (const QStringView lines : QStringView(text).tokenize(u'\n'))
    for (const QStringView line : lines.tokenize(u'\r')) {
      parser.read(line.trimmed());
      if (parser.isFull()) return {};
    }
  return parser.finish();
}
