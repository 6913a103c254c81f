/*
 * Turns the text of a list export into rows, and those rows into a new personal list. csv() splits
 * the text into records, parse() finds the columns by their headings and drops repeats, and
 * importInto() looks each row up in one source's catalogue. The list is created only after all
 * lookups, so a cancelled import leaves nothing behind.
 */
#include "library/lists/list_import.h"

#include "catalog/catalog_db.h"
#include "store/store.h"

#include <deque>

QList<QStringList> ListImport::csv(QStringView text) {
  QList<QStringList> records;
  // A record starts with one empty cell, so last() has something to append to.
  QStringList record{QString()};
  const auto closeRecord = [&] {
    // Drops blank lines, and with them the empty record between the \r and the \n of a Windows
    // line end.
    if (!std::ranges::all_of(record, &QString::isEmpty)) records << record;
    record = QStringList{QString()};
  };
  bool isQuoted = false;
  for (qsizetype at = 0; at < text.size(); ++at) {
    const QChar letter = text[at];
    // Inside quotes a doubled quote stands for one: "a ""b""" in the file gives a "b". The index
    // skips the second of the pair.
    if (isQuoted && text.sliced(at).startsWith(u"\"\""))
      record.last() += text[++at];
    else if (letter == u'"')
      isQuoted = !isQuoted;
    else if (!isQuoted && letter == u',')
      record.emplace_back();
    else if (!isQuoted && (letter == u'\n' || letter == u'\r'))
      closeRecord();
    else
      record.last() += letter;
  }
  // The last line may have no line end.
  closeRecord();
  return records;
}

QList<ListImport::Row> ListImport::parse(QStringView text) {
  // Left in place, the mark would cling to the first heading and keep it from being recognised.
  QList<QStringList> records = csv(text.startsWith(QChar::ByteOrderMark) ? text.sliced(1) : text);
  if (records.isEmpty()) return {};
  if (records.first().first().startsWith(u"Letterboxd list export", Qt::CaseInsensitive)) {
    // What the list itself is called stands before its titles.
    const auto isHeader = [](const QStringList& record) {
      return record.first().trimmed().compare(u"Position", Qt::CaseInsensitive) == 0;
    };
    // Without a "Position" heading this erases everything, and the text counts as no export.
    records.erase(records.begin(), std::ranges::find_if(records, isHeader));
    if (records.isEmpty()) return {};
  }
  QStringList header = records.takeFirst();
  for (QString& cell : header) cell = cell.trimmed().toLower();
  // A column that is missing has the index -1, for which value() gives an empty string. Without a
  // title column each row is therefore skipped and the result is empty.
  const qsizetype title = header.indexOf(header.contains(u"name") ? u"name"_qs : u"title"_qs);
  const qsizetype year = header.indexOf(u"year"_qs);
  const qsizetype type = header.indexOf(u"title type"_qs);

  QList<Row> rows;
  QSet<QString> seen;
  for (const QStringList& record : std::as_const(records)) {
    const Row row{record.value(title).trimmed(), record.value(year).trimmed(),
                  record.value(type).contains(u"series", Qt::CaseInsensitive)};
    // The year is part of the key, so "Dune|1984" and "Dune|2021" both stay.
    const QString key = row.title + u'|' + row.year;
    if (row.title.isEmpty() || seen.contains(key)) continue;
    seen << key;
    rows << row;
  }
  return rows;
}

QCoro::Task<Result<ListImport::Outcome>> ListImport::importInto(QString sourceId, QList<Row> rows,
                                                                QString name, Progress progress) {
  const Audience audience = Audience::current();
  Outcome outcome;
  QList<MediaItem> items;
  QSet<QString> taken;
  // The worker looks them up one after the other. Asked one at a time, it would wait for a frame of
  // the interface after each.
  constexpr qsizetype askedAhead = 100;
  std::deque<CatalogDb::Reply<std::optional<VariantGroup>>> lookups;
  // Up to 100 lookups are under way. With 250 rows the first pass asks for 100, each later one
  // adds a single lookup until all are asked, and then the queue drains. Replies are taken from
  // the front, so each belongs to the current row.
  for (qsizetype done = 0, asked = 0; const Row& row : std::as_const(rows)) {
    for (; asked < std::min(rows.size(), done + askedAhead); ++asked) {
      const Row& next = rows.at(asked);
      // A row not marked as a series is looked up without a kind, since a file without a "title
      // type" column marks none.
      const auto kind = next.series ? std::optional(MediaKind::series) : std::nullopt;
      lookups.push_back(CatalogDb::findByClean(sourceId, audience, next.title, next.year, kind));
    }
    const auto found = co_await std::move(lookups.front());
    lookups.pop_front();
    ++done;
    if (progress && !progress(done)) co_return Failure(Failure::Cancelled);
    // A lookup that failed counts as not found and doesn't end the import.
    if (!found || !*found) {
      outcome.unmatched << (row.year.isEmpty() ? row.title
                                               : u"%1 (%2)"_qs.arg(row.title, row.year));
    } else if (const MediaItem& item = (*found)->item; !taken.contains(itemKey(item))) {
      // Two rows can lead to the same title; the second is then neither added nor reported as
      // unmatched.
      taken << itemKey(item);
      items << item;
    }
  }
  outcome.added = items.size();
  // With nothing found, no empty list is created.
  if (items.isEmpty()) co_return outcome;

  CustomLists& lists = Store::get().lists();
  const auto list = co_await lists.create(name, u"📥"_qs);
  if (!list) co_return list.failure();
  // If the titles can't be saved, the new list is taken away again, and the first failure is the
  // one reported.
  if (const auto saved = co_await lists.addAll(list->id, items); !saved) {
    (void)co_await lists.remove(list->id);
    co_return saved.failure();
  }
  co_return outcome;
}
