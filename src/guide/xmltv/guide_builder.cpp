/*
 * Turns XMLTV documents into compact guide files that hold only the source's own channels and the
 * programmes near the present. gatherGuide feeds each element to a Gatherer, which links the
 * document's channels to the source's, collects rows for them and hands the result over in
 * finish(). A channel element must come before its programmes, since a programme whose channel
 * isn't linked yet is passed over. A build marked as a part puts a digit for the likeness before
 * each channel id; joinGuideFiles reads that digit to choose between parts and then strips it.
 */
#include "guide/xmltv/guide_builder.h"

#include "base/charset.h"
#include "base/files.h"
#include "guide/xmltv/xmltv_elements.h"
#include "guide/xmltv/xmltv_text.h"

#include <QFile>
#include <map>
#include <pugixml.hpp>
#include <simdjson.h>
#include <unordered_map>

namespace {

constexpr size_t mostRows = 300;
constexpr size_t usualRows = 96;
constexpr qsizetype longestDescription = 400;
constexpr Millis keptBefore = 24h;
constexpr Millis keptAfter = 48h;

/// The texts in a node and in the markup within it, such as an HTML line break.
void appendText(std::string& out, pugi::xml_node node) {
  // Element nodes have no value in pugixml, so a tag adds nothing and only the character data gets
  // through.
  struct Walker : pugi::xml_tree_walker {
    std::string* out = nullptr;
    bool for_each(pugi::xml_node& inner) override {
      *out += inner.value();
      return true;
    }
  } walker;
  walker.out = &out;
  node.traverse(walker);
}

/// Makes it valid UTF-8, trims it, and cuts it after `longest` characters.
void tidy(std::string& text, qsizetype longest) {
  const auto isPlain = [](char byte) { return byte > ' ' && byte < 0x7F; };
  // The quick way out compares bytes, which are never fewer than the UTF-16 units counted below,
  // so a text that passes here can't be too long. Ends outside plain ASCII go the slow way, as
  // they may be Unicode spaces.
  if (text.empty() || (std::ssize(text) <= longest && isPlain(text.front()) &&
                       isPlain(text.back()) && simdjson::validate_utf8(text)))
    return;
  QString decoded = QString::fromStdString(text).trimmed();
  if (decoded.size() > longest) {
    // With a limit of 400, a surrogate pair that starts at the 400th unit is dropped whole and 399
    // units remain. The ellipsis comes on top of the limit.
    decoded.truncate(decoded.at(longest - 1).isHighSurrogate() ? longest - 1 : longest);
    decoded += u'…';
  }
  text = decoded.toStdString();
}

class Gatherer {
public:
  explicit Gatherer(const GuideBuild& build)
      : _now(build.at.toMSecsSinceEpoch()),
        _from(build.at.toMSecsSinceEpoch() - keptBefore.count()),
        _to(build.at.toMSecsSinceEpoch() + keptAfter.count()) {
    for (const GuideChannel& channel : build.channels) {
      // The pointers kept in _byKey stay valid because an unordered_map doesn't move its elements
      // when it grows.
      Listing* const listing = &_listings[channel.id];
      const auto add = [&](Likeness likeness, const QString& key) {
        if (!key.isEmpty()) _byKey[likeness][key] << listing;
      };
      add(SameId, channel.tvgId.trimmed().toLower());
      add(SimilarId, Xmltv::normId(channel.tvgId));
      add(SameName, Xmltv::normName(channel.name));
    }
  }

  void take(const XmltvElement& element) {
    _sawElement = true;
    const std::span<char> markup = element.markup;
    // The outcome is of no interest: the end tag is missing, and what stood before a fault is kept.
    if (!element.charset.isEmpty() && !simdjson::validate_utf8(markup.data(), markup.size())) {
      const QByteArray utf8 =
          decodedText(QByteArrayView(markup.data(), markup.size()), element.charset).toUtf8();
      _document.load_buffer(utf8.data(), size_t(utf8.size()), pugi::parse_default,
                            pugi::encoding_utf8);
    } else {
      // Parses within the element's own buffer, which this changes. The nodes point into it and
      // are used only until take() returns.
      _document.load_buffer_inplace(markup.data(), markup.size(), pugi::parse_default,
                                    pugi::encoding_utf8);
    }
    const pugi::xml_node node = _document.first_child();
    // An element cut off before its first child has nothing to offer.
    if (!element.hasEndTag && !node.first_child()) return;
    if (element.kind == XmltvElement::Channel)
      takeChannel(node);
    else
      takeProgramme(node);
  }

  Result<StoredGuide> finish(bool isPart) && {
    if (!_sawElement) return Failure(Failure::Unreadable, "not an XMLTV guide");
    for (auto& [id, listing] : _listings) {
      Rows& rows = listing.rows;
      if (rows.empty()) continue;
      keepNearest(rows);
      std::ranges::stable_sort(rows, {}, &StoredGuide::Row::start);
      // The likeness becomes the digit 0, 1 or 2: channel "42" matched by the same id is stored as
      // "242". Channels without rows are left out, so the number of entries is the number covered.
      _guide.channels[isPart ? QChar(u'0' + listing.best) + id : id] = std::move(rows);
    }
    return std::move(_guide);
  }

private:
  using Rows = std::vector<StoredGuide::Row>;

  /// From the weakest to the surest.
  enum Likeness { SameName, SimilarId, SameId };

  /// A channel of the source. It takes the programmes of one channel of the document: of those most
  /// like it, the first that has any.
  struct Listing {
    Rows rows;
    Likeness best = SameName;
    const std::string_view* feed = nullptr; ///< that channel's key in `_matches`
  };
  using Matches = std::map<Listing*, Likeness>;

  /// What is over goes first, the oldest before the rest, and then what is farthest ahead.
  void keepNearest(Rows& rows) const {
    if (rows.size() <= mostRows) return;
    // Pairs compare their flag first, so whatever is on or still to come ranks before all that is
    // over. Of 310 rows with 20 past ones, the 290 others stay along with the 10 that ended last.
    const auto distance = [this](const StoredGuide::Row& row) {
      return row.stop <= _now ? std::pair(true, _now - row.stop) : std::pair(false, row.start);
    };
    std::ranges::nth_element(rows, rows.begin() + mostRows, {}, distance);
    rows.resize(mostRows);
  }

  void takeChannel(pugi::xml_node node) {
    Matches matches;
    const auto look = [&](Likeness likeness, const QString& key) {
      for (Listing* const listing : _byKey[likeness].value(key)) {
        // The looks go from the surest likeness to the weakest, and try_emplace keeps the first,
        // so a channel found by id and by name counts as found by id.
        matches.try_emplace(listing, likeness);
        // A surer match clears the rows and the feed taken from a weaker one, so a listing never
        // mixes two channels of the document.
        if (likeness > listing->best) *listing = {.best = likeness};
      }
    };
    const char* const id = node.attribute("id").value();
    look(SameId, QString::fromUtf8(id).trimmed().toLower());
    look(SimilarId, Xmltv::normId(QString::fromUtf8(id)));
    for (const pugi::xml_node name : node.children("display-name")) {
      _text.clear();
      appendText(_text, name);
      look(SameName, Xmltv::normName(QString::fromStdString(_text).trimmed()));
    }
    // The map's key is only a view, so the id is kept in a pool that lives as long as the map.
    if (!matches.empty()) _matches[*_documentIds.keep(id)] = std::move(matches);
  }

  void takeProgramme(pugi::xml_node node) {
    const auto matches = _matches.find(node.attribute("channel").value());
    if (matches == _matches.end()) return;
    const auto start = Xmltv::parseTime(node.attribute("start").value());
    const auto stop = Xmltv::parseTime(node.attribute("stop").value());
    // Overlap with the window is enough: a programme that began before it but ends within it is
    // kept.
    if (!start || !stop || *stop <= _from || *start >= _to) return;

    std::optional<StoredGuide::Row> row;
    for (const auto& [listing, likeness] : std::as_const(matches->second)) {
      if (likeness < listing->best) continue;
      // The first channel of the best likeness to bring a programme within the window claims the
      // listing. Others just as alike are then ignored.
      if (!listing->feed) listing->feed = &matches->first;
      if (listing->feed != &matches->first) continue;
      if (!row)
        row = {*start, *stop, firstText(node, "title", std::numeric_limits<qsizetype>::max()),
               firstText(node, "desc", longestDescription)};
      listing->rows.reserve(usualRows);
      listing->rows.push_back(*row);
      // Trimming at 600 rows, back to 300, bounds the memory and spares a selection for every row
      // added.
      if (listing->rows.size() == 2 * mostRows) keepNearest(listing->rows);
    }
  }

  /// Of the first child of that name that has one.
  const std::string_view* firstText(pugi::xml_node node, const char* name, qsizetype longest) {
    _text.clear();
    // A child with only spaces is empty after tidy(), so the next one of that name is tried. If
    // none has text, the empty string is kept.
    for (auto child = node.child(name); child && _text.empty(); child = child.next_sibling(name)) {
      appendText(_text, child);
      tidy(_text, longest);
    }
    return _guide.texts->keep(_text);
  }

  const qint64 _now;
  const qint64 _from;
  const qint64 _to;
  std::unordered_map<QString, Listing> _listings;        ///< by the source's channel id
  std::array<QHash<QString, QList<Listing*>>, 3> _byKey; ///< by `Likeness`
  TextPool _documentIds;
  std::unordered_map<std::string_view, Matches> _matches; ///< by the document's channel id

  StoredGuide _guide;
  pugi::xml_document _document;
  std::string _text;
  bool _sawElement = false;
};

Result<XmltvStatus> writeGuide(const StoredGuide& guide, const QString& path, const QDateTime& at,
                               const QString& url) {
  QFile file(path);
  if (!file.open(QIODevice::WriteOnly) || !guide.write(file, at, url))
    return Failure(Failure::Storage, file.errorString());
  if (const auto flushed = Files::flushToDisk(file); !flushed) return flushed.failure();
  return XmltvStatus{at, int(guide.channels.size()), url};
}

} // namespace

Result<StoredGuide> gatherGuide(const GuideBuild& build) {
  Gatherer gatherer(build);
  const auto read = forEachXmltvElement(
      build.document, [&](const XmltvElement& element) { gatherer.take(element); });
  if (!read) return read.failure();
  return std::move(gatherer).finish(build.isPart);
}

Result<XmltvStatus> buildGuideFile(const GuideBuild& build, const QString& path) {
  const auto guide = gatherGuide(build);
  if (!guide) return guide.failure();
  return writeGuide(*guide, path, build.at, build.url);
}

Result<XmltvStatus> joinGuideFiles(const GuideJoin& join, const QString& path) {
  StoredGuide whole;
  QDateTime oldest = join.at;
  const qint64 now = join.at.toMSecsSinceEpoch();
  const qint64 from = now - keptBefore.count();
  using Rank = std::pair<bool, QChar>; // whether something is still to come, and the likeness
  QHash<QString, Rank> best;
  const auto take = [&](const StoredGuide& guide, bool isPart) {
    for (auto channel = guide.channels.begin(); channel != guide.channels.end(); ++channel) {
      const QString& key = channel.key();
      const qint64 end = channel->back().stop;
      // A guide with something still to come beats one that is over, whatever the likeness; the
      // likeness decides only after that. The null character ranks below the digit 0, so the
      // former guide loses to a part that is otherwise equal.
      const Rank rank(end > now, isPart ? key.front() : QChar());
      const QString id = isPart ? key.mid(1) : key;
      // On equal rank the earlier part stays, so the order of the addresses decides.
      if (end <= from || (best.contains(id) && best[id] >= rank)) continue;
      best[id] = rank;
      auto& rows = whole.channels[id] = {};
      for (const StoredGuide::Row& row : *channel)
        if (row.stop > from)
          rows.push_back({row.start, row.stop, whole.texts->keep(*row.title),
                          whole.texts->keep(*row.description)});
    }
  };

  bool isComplete = true;
  for (const QString& part : join.parts) {
    const auto head = StoredGuide::readHead(part);
    // The joined guide is dated by its oldest part, so that its age isn't understated.
    if (head) oldest = std::min(oldest, head->at);
    const auto guide = StoredGuide::read(part);
    if (guide) take(*guide, true);
    isComplete = isComplete && guide;
  }
  // The former joined guide fills in only if a part couldn't be read; if it can't be read either,
  // an empty one takes its place.
  if (!isComplete) take(StoredGuide::read(join.before).valueOr({}), false);

  return writeGuide(whole, path, oldest, join.url);
}
