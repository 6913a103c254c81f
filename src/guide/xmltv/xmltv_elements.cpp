#include "guide/xmltv/xmltv_elements.h"

#include "base/http.h"
#include "base/pattern.h"
#include "base/unpacking.h"

#include <QFile>
#include <QStringConverter>
#include <cstring>
#include <optional>

namespace {

using namespace std::string_view_literals;

/// A longer element is damaged, and dropped.
constexpr size_t largestElement = 512 * 1024;
constexpr size_t readSize = 2 * largestElement;

/// What a packed guide unpacks to beyond this is left out.
constexpr qint64 largestUnpacked = megabytes(4096);

/// The bytes of a file, unpacked if it begins like a gzip file.
class DocumentBytes {
public:
  explicit DocumentBytes(QFile& file) : _file(file) {
    if (file.peek(2) == "\x1f\x8b") _unpacking.emplace();
  }

  /// How many bytes came; 0 at the end.
  size_t read(std::span<char> into) {
    if (!_unpacking)
      return size_t(std::max<qint64>(0, _file.read(into.data(), qint64(into.size()))));
    size_t count = 0;
    while (count < into.size() && !_unpacking->isBroken()) {
      if (_unpacking->wantsMore()) {
        const QByteArray packed = _file.read(packedPiece);
        if (packed.isEmpty()) break;
        _unpacking->add(packed);
      }
      count += _unpacking->read(into.subspan(count));
    }
    _total += qint64(count);
    return _total > largestUnpacked ? 0 : count;
  }

private:
  static constexpr qint64 packedPiece = 128 * 1024;

  QFile& _file;
  std::optional<Unpacking> _unpacking;
  qint64 _total = 0;
};

/// The element whose name begins `text`.
std::optional<XmltvElement::Kind> kindNamedAt(std::string_view text) {
  const auto names = [text](std::string_view name) {
    return text.size() > name.size() && text.starts_with(name) &&
           " \t\r\n/>"sv.find(text[name.size()]) != std::string_view::npos;
  };
  if (names("programme")) return XmltvElement::Programme;
  if (names("channel")) return XmltvElement::Channel;
  return std::nullopt;
}

/// Empty for none, for UTF-8, and for what a file whose tags are single bytes can't be.
QByteArray declaredCharset(std::string_view beginning) {
  static const Pattern declaration(uR"(<\?xml[^>]*encoding\s*=\s*["']([\w.:-]+)["'])",
                                   Pattern::IgnoreCase);
  const std::string_view head = beginning.substr(0, 200);
  const QString text = QString::fromLatin1(head.data(), qsizetype(head.size()));
  const QByteArray name = declaration.match(text).view(1).toLatin1();
  const auto known = QStringConverter::encodingForName(name);
  return known && known != QStringConverter::Latin1 ? QByteArray() : name;
}

class ElementCutter {
public:
  explicit ElementCutter(const std::function<void(const XmltvElement&)>& take) : _take(take) {}

  /// Hands over the block's whole elements, and gives the place from which the block has to be
  /// offered again together with what follows it.
  size_t cut(std::span<char> block, bool isLast) {
    constexpr auto longestTag = "</programme>"sv.size();
    const std::string_view text(block.data(), block.size());
    if (!_charset) _charset = declaredCharset(text);
    // A tag that begins behind this place may be cut in two.
    const size_t safeEnd = isLast ? text.size() : text.size() - std::min(text.size(), longestTag);

    std::optional<size_t> open;
    XmltvElement::Kind kind = XmltvElement::Channel;
    const auto hand = [&](size_t end, bool hasEndTag) {
      if (end - *open <= largestElement)
        _take({kind, block.subspan(*open, end - *open), hasEndTag, *_charset});
      open.reset();
    };

    size_t at = 0;
    while (at < safeEnd) {
      at = std::min(_inComment ? text.find("-->", at) : text.find('<', at), safeEnd);
      if (at == safeEnd) break;
      const size_t tag = at++;
      const std::string_view name = text.substr(at);
      if (_inComment) {
        _inComment = false;
      } else if (name.starts_with('/')) {
        if (open && kindNamedAt(name.substr(1)) == kind) hand(tag, true);
      } else if (const auto next = kindNamedAt(name)) {
        if (open) hand(tag, false);
        open = tag;
        kind = *next;
      } else {
        _inComment = !open && name.starts_with("!--");
      }
    }
    return open && text.size() - *open <= largestElement ? *open : safeEnd;
  }

private:
  const std::function<void(const XmltvElement&)>& _take;
  std::optional<QByteArray> _charset; ///< known from the first block on
  bool _inComment = false;
};

} // namespace

Result<> forEachXmltvElement(const QString& path,
                             const std::function<void(const XmltvElement&)>& take) {
  QFile file(path);
  if (!file.open(QIODevice::ReadOnly)) return Failure(Failure::Storage, file.errorString());
  DocumentBytes bytes(file);
  ElementCutter cutter(take);
  std::vector<char> block(readSize);
  for (size_t kept = 0;;) {
    const size_t added = bytes.read(std::span(block).subspan(kept));
    const size_t done = cutter.cut(std::span(block).first(kept + added), added == 0);
    if (added == 0) break;
    kept = kept + added - done;
    std::memmove(block.data(), block.data() + done, kept);
  }
  if (file.error() != QFile::NoError) return Failure(Failure::Storage, file.errorString());
  return {};
}
