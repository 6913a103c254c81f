#include "catalog/database/provider_list.h"

#include "base/app_log.h"
#include "base/json_array_elements.h"
#include "base/worker.h"
#include "media/catalog_keys.h"
#include "media/quality.h"
#include "sources/provider_wire.h"

#include <QFile>
#include <simdjson.h>

#include "base/charset.h"
#include <future>

namespace {

constexpr qint64 chunkSize = 65'536;
constexpr size_t rowsPerBatch = 4096;

/// Rows of the list as they came, end to end.
class RowBatch {
public:
  void add(std::string_view row) { _ends.push_back((_bytes += row).size()); }
  /// Keeps the memory.
  void clear() {
    _bytes.clear();
    _ends.clear();
  }
  size_t size() const { return _ends.size(); }
  std::string_view operator[](size_t i) const {
    const size_t start = i == 0 ? 0 : _ends[i - 1];
    return std::string_view(_bytes).substr(start, _ends[i] - start);
  }

private:
  std::string _bytes;
  std::vector<size_t> _ends;
};

/// Turns rows into items, on one thread.
class RowParser {
public:
  explicit RowParser(MediaKind kind) : _kind(kind) {}

  /// An item without an id when the row can't be read.
  MediaItem parse(std::string_view row) {
    MediaItem item = MediaItem::fromXtreamFields(fieldsOf(row), _kind);
    item.raw.keepOnly(cardFields);
    // A list has a hundred thousand of these, and only a few different ones.
    item.ext = *_sharedTexts.insert(item.ext);
    item.categoryId = *_sharedTexts.insert(item.categoryId);
    return item;
  }

private:
  RawFields fieldsOf(std::string_view row) {
    simdjson::dom::object object;
    // The fast parser refuses Latin-1, broken UTF-8 and half an emoji, which the slow way repairs.
    if (_parser.parse(row.data(), row.size()).get(object)) {
      QByteArray bytes(row.data(), qsizetype(row.size()));
      if (!looksLikeUtf8(bytes)) bytes = fromLatin1(bytes).toUtf8();
      return json::parse(bytes).value_or(Json());
    }
    _text.clear();
    for (const auto [key, value] : object) {
      appendJsonString(_text += _text.empty() ? '{' : ',', key);
      _text += ':';
      if (value.is_string())
        appendJsonString(_text, value.get_string().value_unsafe());
      else
        _text += simdjson::minify(value);
    }
    return RawFields::fromText(QByteArray::fromStdString(_text += '}'));
  }

  MediaKind _kind;
  simdjson::dom::parser _parser;
  std::string _text;
  QSet<QString> _sharedTexts;
};

/// Gathers the items of a list. One batch of rows is parsed while the caller cuts the next.
class ItemCollector {
public:
  explicit ItemCollector(MediaKind kind) : _kind(kind) {}

  void add(std::string_view row) {
    if (row.front() != '{') return;
    _batch.add(row);
    ++_rows;
    if (_batch.size() == rowsPerBatch) parseBatch();
  }

  QList<MediaItem> finish() {
    parseBatch();
    _parsing.get();
    if (_unreadable + _repeated > 0)
      AppLog::add(u"prep"_qs,
                  u"import %1 left out %2 unreadable and %3 repeated rows"_qs.arg(kindName(_kind))
                      .arg(_unreadable)
                      .arg(_repeated));
    return std::move(_items);
  }
  bool metUnreadableRows() const { return _unreadable > 0; }
  bool isFull() const { return _rows > mostListRows; }

private:
  void parseBatch() {
    if (_parsing.valid()) _parsing.get();
    std::swap(_batch, _rowsInWork);
    _batch.clear();
    _parsing = std::async(std::launch::async, [this] {
      parseRowsInWork();
      keepItemsInWork();
    });
  }

  void parseRowsInWork() {
    _itemsInWork.resize(_rowsInWork.size());
    parallelFor(_rowsInWork.size(), [this](size_t from, size_t to) {
      RowParser parser(_kind);
      for (size_t i = from; i < to; ++i) _itemsInWork[i] = parser.parse(_rowsInWork[i]);
    });
  }

  void keepItemsInWork() {
    for (MediaItem& item : _itemsInWork) {
      if (item.id.isEmpty()) {
        ++_unreadable;
        continue;
      }
      qsizetype& place = _places[item.id];
      if (place == 0) {
        _items << std::move(item);
        place = _items.size();
      } else if (!_items[place - 1].addCategory(item.categoryId)) { // else it has a row in each
        ++_repeated;
      }
    }
  }

  MediaKind _kind;
  qsizetype _rows = 0;
  RowBatch _batch;
  // These belong to `_parsing` while it runs.
  RowBatch _rowsInWork;
  std::vector<MediaItem> _itemsInWork;
  QList<MediaItem> _items;
  QHash<QString, qsizetype> _places; ///< by id, from 1 on
  int _unreadable = 0;
  int _repeated = 0;
  std::future<void> _parsing; // Last, so that it ends before what it uses.
};

} // namespace

Result<QList<MediaItem>> readProviderList(const QString& path, MediaKind kind) {
  QFile file(path);
  if (!file.open(QFile::ReadOnly)) return Failure(Failure::Other, u"payload file missing"_qs);

  ItemCollector collector(kind);
  JsonArrayElements splitter([&](std::string_view row) { collector.add(row); });
  for (QByteArray chunk; !(chunk = file.read(chunkSize)).isEmpty();) {
    splitter.feed({chunk.constData(), size_t(chunk.size())});
    if (collector.isFull()) return tooManyRows();
    if (!splitter.isArray()) break;
  }
  QList<MediaItem> items = collector.finish();

  const auto unreadable = [](const QString& why) { return Failure(Failure::Unreadable, why); };
  if (!splitter.isArray()) return unreadable(u"payload is not a list"_qs);
  if (!splitter.complete())
    return unreadable(u"payload cut short (%1 entries read)"_qs.arg(items.size()));
  if (items.isEmpty() && collector.metUnreadableRows())
    return unreadable(u"payload has no readable entry"_qs);
  return items;
}

Cards groupProviderList(QList<MediaItem> items) {
  Cards cards = Quality::dedupe(std::move(items));
  VariantGroup* const card = cards.data();
  parallelFor(cards.size(), [card](size_t from, size_t to) {
    for (auto& [item, versions] : std::span(card + from, card + to)) {
      item.raw.remove({"release_date"});
      for (MediaItem& version : versions) version.raw.remove({"release_date"});
    }
  });
  return cards;
}

std::optional<Replacement> readLegacyCatalog(const QString& path) {
  QFile file(path);
  if (!file.open(QFile::ReadOnly) || !file.peek(6).startsWith(R"({"v":4)")) return std::nullopt;
  const std::optional<Json> header = json::parse(file.readLine());
  if (!header) return std::nullopt;

  Replacement legacy;
  for (const Json& category : json::array(json::at(*header, "cats")))
    if (category.is_object())
      legacy.categories << Category{json::text(json::at(category, "id")),
                                    json::text(json::at(category, "name"))};
  for (QByteArray text; !(text = file.readLine()).isEmpty();) {
    const Json line = json::parse(text).value_or(Json());
    if (!json::at(line, "rep").is_object()) continue;
    VariantGroup card{MediaItem::fromCache(line["rep"]), {}};
    for (const Json& version : json::array(json::at(line, "vars")))
      if (version.is_object()) card.versions << MediaItem::fromCache(version);
    legacy.cards << std::move(card);
  }
  return legacy;
}
