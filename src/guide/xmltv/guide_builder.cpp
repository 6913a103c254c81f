#include "guide/xmltv/guide_builder.h"

#include "base/files.h"
#include "guide/xmltv/xmltv_elements.h"
#include "guide/xmltv/xmltv_text.h"

#include <QFile>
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
      : _from(build.at.toMSecsSinceEpoch() - keptBefore.count()),
        _to(build.at.toMSecsSinceEpoch() + keptAfter.count()) {
    for (const GuideChannel& channel : build.channels) {
      Rows* const rows = &_rows[channel.id];
      if (const QString key = xmltv::normId(channel.tvgId); !key.isEmpty()) _byId[key] << rows;
      if (const QString key = xmltv::normName(channel.name); !key.isEmpty()) _byName[key] << rows;
    }
  }

  void take(const XmltvElement& element) {
    _sawElement = true;
    const std::span<char> markup = element.markup;
    const bool isLatin1 =
        element.claimsLatin1 && !simdjson::validate_utf8(markup.data(), markup.size());
    // The outcome is of no interest: the end tag is missing, and what stood before a fault is kept.
    _document.load_buffer_inplace(markup.data(), markup.size(), pugi::parse_default,
                                  isLatin1 ? pugi::encoding_latin1 : pugi::encoding_utf8);
    const pugi::xml_node node = _document.first_child();
    if (!element.hasEndTag && !node.first_child()) return;
    if (element.kind == XmltvElement::Channel)
      takeChannel(node);
    else
      takeProgramme(node);
  }

  Result<StoredGuide> finish() && {
    if (!_sawElement) return Failure(Failure::Unreadable, "not an XMLTV guide");
    for (auto& [id, rows] : _rows) {
      if (rows.empty()) continue;
      std::ranges::stable_sort(rows, {}, &StoredGuide::Row::start);
      _guide.channels[id] = std::move(rows);
    }
    return std::move(_guide);
  }

private:
  using Rows = std::vector<StoredGuide::Row>;

  void takeChannel(pugi::xml_node node) {
    const char* const id = node.attribute("id").value();
    QList<Rows*> matches = _byId.value(xmltv::normId(QString::fromUtf8(id)));
    for (const pugi::xml_node name : node.children("display-name")) {
      _text.clear();
      appendText(_text, name);
      matches += _byName.value(xmltv::normName(QString::fromStdString(_text).trimmed()));
    }
    std::ranges::sort(matches);
    matches.erase(std::unique(matches.begin(), matches.end()), matches.end());
    if (!matches.isEmpty()) _matches[*_documentIds.keep(id)] = matches;
  }

  void takeProgramme(pugi::xml_node node) {
    const auto matches = _matches.find(node.attribute("channel").value());
    if (matches == _matches.end()) return;
    const auto start = xmltv::parseTime(node.attribute("start").value());
    const auto stop = xmltv::parseTime(node.attribute("stop").value());
    if (!start || !stop || *stop <= _from || *start >= _to) return;

    std::optional<StoredGuide::Row> row;
    for (Rows* const rows : std::as_const(matches->second)) {
      if (rows->size() >= mostRows) continue;
      if (!row)
        row = {*start, *stop, firstText(node, "title", std::numeric_limits<qsizetype>::max()),
               firstText(node, "desc", longestDescription)};
      rows->reserve(usualRows);
      rows->push_back(*row);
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

  const qint64 _from;
  const qint64 _to;
  std::unordered_map<QString, Rows> _rows; ///< by the source's channel id
  QHash<QString, QList<Rows*>> _byId;
  QHash<QString, QList<Rows*>> _byName;
  TextPool _documentIds;
  std::unordered_map<std::string_view, QList<Rows*>> _matches; ///< by the document's channel id

  StoredGuide _guide;
  pugi::xml_document _document;
  std::string _text;
  bool _sawElement = false;
};

} // namespace

Result<StoredGuide> gatherGuide(const GuideBuild& build) {
  Gatherer gatherer(build);
  const auto read = forEachXmltvElement(
      build.documentPath, [&](const XmltvElement& element) { gatherer.take(element); });
  if (!read) return read.failure();
  return std::move(gatherer).finish();
}

Result<int> buildGuideFile(const GuideBuild& build, const QString& path) {
  const auto guide = gatherGuide(build);
  if (!guide) return guide.failure();
  QFile file(path);
  if (!file.open(QIODevice::WriteOnly) || !guide->write(file, build.at, build.url))
    return Failure(Failure::Storage, file.errorString());
  if (const auto flushed = files::flushToDisk(file); !flushed) return flushed.failure();
  return int(guide->channels.size());
}
