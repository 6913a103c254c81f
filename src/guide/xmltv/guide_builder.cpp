#include "guide/xmltv/guide_builder.h"

#include "base/charset.h"
#include "base/files.h"
#include "guide/xmltv/xmltv_elements.h"
#include "guide/xmltv/xmltv_text.h"

#include <QFile>
#include <list>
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
  if (text.empty() || (std::ssize(text) <= longest && isPlain(text.front()) &&
                       isPlain(text.back()) && simdjson::validate_utf8(text)))
    return;
  QString decoded = QString::fromStdString(text).trimmed();
  if (decoded.size() > longest) {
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
      Listing* const listing = &_listings[channel.id];
      const auto add = [&](Likeness likeness, const QString& key) {
        if (!key.isEmpty()) _byKey[likeness][key] << listing;
      };
      add(SameId, channel.tvgId.trimmed().toLower());
      add(SimilarId, Xmltv::normId(channel.tvgId));
      add(SameName, Xmltv::normName(channel.name));
    }
  }

  /// Its ids mean nothing in the others.
  void beginDocument() { _matches = &_documents.emplace_back(); }

  void take(const XmltvElement& element) {
    _sawElement = true;
    const std::span<char> markup = element.markup;
    // The outcome is of no interest: the end tag is missing, and what stood before a fault is kept.
    if (element.claimsLatin1 && !simdjson::validate_utf8(markup.data(), markup.size())) {
      const QByteArray utf8 = fromLatin1(QByteArrayView(markup.data(), markup.size())).toUtf8();
      _document.load_buffer(utf8.data(), size_t(utf8.size()), pugi::parse_default,
                            pugi::encoding_utf8);
    } else {
      _document.load_buffer_inplace(markup.data(), markup.size(), pugi::parse_default,
                                    pugi::encoding_utf8);
    }
    const pugi::xml_node node = _document.first_child();
    if (!element.hasEndTag && !node.first_child()) return;
    if (element.kind == XmltvElement::Channel)
      takeChannel(node);
    else
      takeProgramme(node);
  }

  Result<StoredGuide> finish() && {
    if (!_sawElement) return Failure(Failure::Unreadable, "not an XMLTV guide");
    for (auto& [id, listing] : _listings) {
      Rows& rows = listing.rows;
      if (rows.empty()) continue;
      keepNearest(rows);
      std::ranges::stable_sort(rows, {}, &StoredGuide::Row::start);
      _guide.channels[id] = std::move(rows);
    }
    return std::move(_guide);
  }

private:
  using Rows = std::vector<StoredGuide::Row>;

  /// From the weakest to the surest.
  enum Likeness { SameName, SimilarId, SameId };

  /// A channel of the source. It takes the programmes of one channel of one document: of those most
  /// like it, the first that has any.
  struct Listing {
    Rows rows;
    Likeness best = SameName;
    const std::string_view* feed = nullptr; ///< that channel's key in `_documents`
  };
  using Matches = std::map<Listing*, Likeness>;

  /// What is over goes first, the oldest before the rest, and then what is farthest ahead.
  void keepNearest(Rows& rows) const {
    if (rows.size() <= mostRows) return;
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
        matches.try_emplace(listing, likeness);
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
    if (!matches.empty()) (*_matches)[*_documentIds.keep(id)] = std::move(matches);
  }

  void takeProgramme(pugi::xml_node node) {
    const auto matches = _matches->find(node.attribute("channel").value());
    if (matches == _matches->end()) return;
    const auto start = Xmltv::parseTime(node.attribute("start").value());
    const auto stop = Xmltv::parseTime(node.attribute("stop").value());
    if (!start || !stop || *stop <= _from || *start >= _to) return;

    std::optional<StoredGuide::Row> row;
    for (const auto& [listing, likeness] : std::as_const(matches->second)) {
      if (likeness < listing->best) continue;
      if (!listing->feed) listing->feed = &matches->first;
      if (listing->feed != &matches->first) continue;
      if (!row)
        row = {*start, *stop, firstText(node, "title", std::numeric_limits<qsizetype>::max()),
               firstText(node, "desc", longestDescription)};
      listing->rows.reserve(usualRows);
      listing->rows.push_back(*row);
      if (listing->rows.size() == 2 * mostRows) keepNearest(listing->rows);
    }
  }

  /// Of the first child of that name that has one.
  const std::string_view* firstText(pugi::xml_node node, const char* name, qsizetype longest) {
    _text.clear();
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
  using Document = std::unordered_map<std::string_view, Matches>; ///< by its own channel ids
  std::list<Document> _documents;
  Document* _matches = nullptr; ///< of the document that is being read

  StoredGuide _guide;
  pugi::xml_document _document;
  std::string _text;
  bool _sawElement = false;
};

} // namespace

Result<StoredGuide> gatherGuide(const GuideBuild& build) {
  Gatherer gatherer(build);
  Result<> outcome = Failure(Failure::NotFound);
  for (const QString& document : build.documents) {
    gatherer.beginDocument();
    const auto read =
        forEachXmltvElement(document, [&](const XmltvElement& element) { gatherer.take(element); });
    if (!outcome) outcome = read;
  }
  if (!outcome) return outcome.failure();
  return std::move(gatherer).finish();
}

Result<int> buildGuideFile(const GuideBuild& build, const QString& path) {
  const auto guide = gatherGuide(build);
  if (!guide) return guide.failure();
  QFile file(path);
  if (!file.open(QIODevice::WriteOnly) || !guide->write(file, build.at, build.url))
    return Failure(Failure::Storage, file.errorString());
  if (const auto flushed = Files::flushToDisk(file); !flushed) return flushed.failure();
  return int(guide->channels.size());
}
