/*
 * Reads a household from UTF-8 text with one channel, film or series per line and tabs between the
 * fields. The first field is the kind and the second the category; the rest depends on the kind.
 * Ids come from the order of the lines, as the household's lookups expect, and categories are
 * created when first named.
 */
#include "peers/household/offer_file.h"

#include "peers/household/channels.h"

#include <QFile>

namespace {

// The second film category named in the file gets 102; a name seen before gives its id again.
int categoryCalled(QList<DemoHousehold::Category>& categories, int firstId, const QString& name) {
  const auto known = std::ranges::find(categories, name, &DemoHousehold::Category::name);
  if (known != categories.end()) return known->id;
  return categories.emplaceBack(DemoHousehold::Category{firstId + int(categories.size()), name}).id;
}

void addTitle(QList<DemoHousehold::Title>& titles, int firstId, int categoryId,
              const QStringList& fields, qint64 now) {
  // Columns from 2 on are name, work, year, rating and genre. Missing ones read as empty or 0, and
  // an empty work falls back to the name. Each row is an hour older than the one before.
  const auto place = int(titles.size());
  titles.append({.id = firstId + place,
                 .name = fields.value(2),
                 .work = fields.value(3).isEmpty() ? fields.value(2) : fields.value(3),
                 .year = fields.value(4).toInt(),
                 .categoryId = categoryId,
                 .genre = fields.value(6),
                 .rating = fields.value(5).toDouble(),
                 .added = now - 3600 * qint64(place + 1),
                 .extension = place % 3 == 2 ? u"mp4"_qs : u"mkv"_qs});
}

} // namespace

void readOffer(DemoHousehold& household, const QString& file, const QDateTime& now) {
  QFile lines(file);
  if (!lines.open(QIODevice::ReadOnly)) qFatal("%s can't be read.", qUtf8Printable(file));
  for (const QString& line : QString::fromUtf8(lines.readAll()).split(u'\n', Qt::SkipEmptyParts)) {
    const QStringList fields = line.split(u'\t');
    const QString& kind = fields.first();
    const QString category = fields.value(1);
    if (kind == u"channel") {
      // Odd ids get seven archive days: 1001 has them, 1002 has none.
      const int id = firstChannelId + int(household.channels.size());
      const QString name = fields.value(2);
      household.channels.append(
          {.id = id,
           .name = name,
           .brand = name,
           .categoryId = categoryCalled(household.channelCategories, 1, category),
           .guideId = fields.value(3),
           .archiveDays = id % 2 * 7});
    } else if (kind == u"film") {
      addTitle(household.films, firstFilmId,
               categoryCalled(household.filmCategories, 101, category), fields,
               now.toSecsSinceEpoch());
    } else if (kind == u"series") {
      addTitle(household.series, firstSeriesId,
               categoryCalled(household.seriesCategories, 201, category), fields,
               now.toSecsSinceEpoch());
    } else {
      // An unknown kind ends the program, so a typing error can't pass as a shorter list.
      qFatal("\"%s\" is no channel, film or series.", qUtf8Printable(line));
    }
  }
}
