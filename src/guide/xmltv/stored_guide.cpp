#include "guide/xmltv/stored_guide.h"

#include "base/json.h"
#include "base/pattern.h"
#include "media/html_entities.h"

#include <QFile>
#include <charconv>
#include <simdjson.h>

namespace {

constexpr qint64 headSize = 4096;
constexpr qint64 blockSize = 256 * 1024;

QString textOf(std::string_view utf8) {
  return QString::fromUtf8(utf8.data(), qsizetype(utf8.size()));
}

void appendNumber(std::string& out, qint64 number) {
  char digits[24];
  out.append(digits, std::to_chars(digits, std::end(digits), number).ptr);
}

void appendString(std::string& out, std::string_view text) {
  const auto isSpecial = [](unsigned char byte) {
    return byte < 0x20 || byte == '"' || byte == '\\';
  };
  // Without an early exit the compiler tests many bytes at once, and few texts need escapes.
  unsigned char special = 0;
  for (const char byte : text) special |= isSpecial(byte);
  if (special) {
    out += Json(text).dump();
    return;
  }
  out.append(1, '"').append(text).append(1, '"');
}

void appendRows(std::string& out, const std::vector<StoredGuide::Row>& rows) {
  out += '[';
  for (const StoredGuide::Row& row : rows) {
    out += &row == rows.data() ? "[" : ",[";
    appendNumber(out, row.start);
    out += ',';
    appendNumber(out, row.stop);
    out += ',';
    appendString(out, *row.title);
    out += ',';
    appendString(out, *row.description);
    out += ']';
  }
  out += ']';
}

/// Cuts the members of the file's one inner object, "channels", out of its blocks.
class ChannelMembers {
public:
  /// Gives each whole member to `take` as an object of its own; false as soon as that says so.
  bool feed(std::string_view block, const std::function<bool(std::string&)>& take) {
    size_t from = 0;
    for (size_t at = 0; at < block.size(); ++at) {
      const char byte = block[at];
      if (_inString) {
        _inString = _escaped || byte != '"';
        _escaped = !_escaped && byte == '\\';
      } else if (byte == '"') {
        _inString = true;
      } else if (byte == '{' || byte == '[') {
        if (++_depth == 2) from = at + 1;
      } else if (byte == '}' || byte == ']' || byte == ',') {
        if (_depth == 2) {
          _member.append(block.substr(from, at - from)) += '}';
          if (!take(_member)) return false;
          _member = "{";
          _sawChannels = true;
          from = at + 1;
        }
        if (byte != ',') --_depth;
      }
    }
    if (_depth >= 2) _member += block.substr(from);
    return true;
  }

  bool isComplete() const { return _sawChannels && _depth == 0; }

private:
  std::string _member = "{";
  int _depth = 0;
  bool _inString = false;
  bool _escaped = false;
  bool _sawChannels = false;
};

const std::string_view* keepText(simdjson::dom::element value, TextPool& texts) {
  std::string_view text;
  return value.get(text) == simdjson::SUCCESS ? texts.keep(text)
                                              : texts.keep(simdjson::minify(value));
}

bool readChannel(simdjson::dom::key_value_pair member, StoredGuide& guide) {
  simdjson::dom::array list;
  if (member.value.get(list)) return false;
  std::vector<StoredGuide::Row> rows;
  rows.reserve(list.size());
  for (const simdjson::dom::element row : list) {
    int64_t start = 0, stop = 0;
    simdjson::dom::element title, description;
    if (row.at(0).get(start) || row.at(1).get(stop) || row.at(2).get(title) ||
        row.at(3).get(description))
      return false;
    rows.push_back(
        {start, stop, keepText(title, *guide.texts), keepText(description, *guide.texts)});
  }
  if (!rows.empty()) guide.channels[textOf(member.key)] = std::move(rows);
  return true;
}

} // namespace

QString StoredGuide::Row::titleText() const { return withoutEntities(textOf(*title)); }

EpgProgram StoredGuide::Row::program() const {
  return {.title = titleText(),
          .description = withoutEntities(textOf(*description)),
          .start = QDateTime::fromMSecsSinceEpoch(start),
          .end = QDateTime::fromMSecsSinceEpoch(stop)};
}

std::optional<XmltvStatus> StoredGuide::readHead(const QString& path) {
  static const Pattern head(uR"re("at":(\d+),"matched":(\d+),"url":("(?:[^"\\]|\\.)*"))re");
  QFile file(path);
  if (!file.open(QIODevice::ReadOnly)) return std::nullopt;
  const QString text = QString::fromUtf8(file.read(headSize));
  const Match match = head.match(text);
  bool atIsNumber = false, matchedIsNumber = false;
  const auto at = QDateTime::fromMSecsSinceEpoch(match.view(1).toLongLong(&atIsNumber));
  const int matched = match.view(2).toInt(&matchedIsNumber);
  const auto url = json::parse(match.text(3));
  if (!atIsNumber || !at.isValid() || !matchedIsNumber || !url) return std::nullopt;
  return XmltvStatus{at, matched, json::text(*url)};
}

Result<StoredGuide> StoredGuide::read(const QString& path) {
  QFile file(path);
  if (!file.open(QIODevice::ReadOnly))
    return Failure(file.exists() ? Failure::Storage : Failure::NotFound, file.errorString());

  StoredGuide guide;
  simdjson::dom::parser parser;
  const std::function take = [&](std::string& text) {
    text.reserve(text.size() + simdjson::SIMDJSON_PADDING);
    simdjson::dom::object object;
    if (parser.parse(text).get(object)) return false;
    return object.size() == 0 || readChannel(*object.begin(), guide);
  };
  ChannelMembers members;
  bool isSound = true;
  for (QByteArray block; isSound && !(block = file.read(blockSize)).isEmpty();)
    isSound = members.feed({block.constData(), size_t(block.size())}, take);
  if (!isSound || !members.isComplete()) return Failure(Failure::Unreadable, "damaged guide file");
  return guide;
}

bool StoredGuide::write(QIODevice& file, const QDateTime& at, const QString& url) const {
  std::string out = R"({"at":)";
  const auto drain = [&] {
    const bool written = file.write(out.data(), qint64(out.size())) == qint64(out.size());
    out.clear();
    return written;
  };
  appendNumber(out, at.toMSecsSinceEpoch());
  out += R"(,"matched":)";
  appendNumber(out, channels.size());
  out += R"(,"url":)";
  appendString(out, url.toStdString());
  out += R"(,"channels":{)";

  QStringList ids = channels.keys();
  ids.sort();
  for (const QString& id : std::as_const(ids)) {
    if (id != ids.constFirst()) out += ',';
    appendString(out, id.toStdString());
    out += ':';
    appendRows(out, *channels.constFind(id));
    if (std::ssize(out) >= blockSize && !drain()) return false;
  }
  out += "}}";
  return drain();
}
