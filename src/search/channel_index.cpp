#include "search/channel_index.h"

#include "media/channel_country.h"
#include "media/plain_letters.h"

QString searchForm(const QString& text) {
  QString form;
  bool beginsWord = true;
  for (const QChar letter : text.toCaseFolded().normalized(QString::NormalizationForm_KD)) {
    if (letter.isMark()) continue;
    const bool counts = letter.isLetterOrNumber() || letter == u'+';
    if (counts && beginsWord) form += u' ';
    const QStringView plain = plainLetters(letter.unicode());
    if (counts) form += plain.isEmpty() ? QStringView(&letter, 1) : plain;
    beginsWord = !counts;
  }
  return form;
}

ChannelIndex::ChannelIndex(QList<MediaItem> channels, const LineupRules& rules)
    : _channels(lineupOf(std::move(channels), rules).channels) {
  _channels.removeIf([](const auto& row) { return ChannelCountry::isHeading(row.name); });
  for (const MediaItem& channel : std::as_const(_channels)) {
    _places.insert(channel.id, _names.size());
    _names << searchForm(channel.name) + u'\n' + searchForm(rules.prefs.names().value(channel.id));
  }
}

QList<MediaItem> ChannelIndex::find(const QString& query, qsizetype most) const {
  const QString atWord = searchForm(query);
  if (atWord.isEmpty()) return {};
  const QStringView anywhere = QStringView(atWord).sliced(1);
  QList<MediaItem> best, others;
  for (qsizetype place = 0; place < _names.size() && best.size() < most; ++place) {
    if (!_names[place].contains(anywhere)) continue;
    if (_names[place].contains(atWord))
      best << _channels[place];
    else if (others.size() < most)
      others << _channels[place];
  }
  return (best + others).mid(0, most);
}

const MediaItem* ChannelIndex::byId(const QString& id) const {
  const auto place = _places.constFind(id);
  return place == _places.cend() ? nullptr : &_channels[*place];
}
