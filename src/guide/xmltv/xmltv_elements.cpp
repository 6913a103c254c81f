#include "guide/xmltv/xmltv_elements.h"

#include "base/pattern.h"

#include <QFile>
#include <cstring>
#include <optional>
#include <zlib.h>

namespace {

using namespace std::string_view_literals;

/// A longer element is damaged, and dropped.
constexpr size_t largestElement = 512 * 1024;
constexpr size_t readSize = 2 * largestElement;

/// The bytes of a file, inflated if it begins like a gzip file.
class DocumentBytes {
public:
  explicit DocumentBytes(QFile& file) : _file(file), _isGzip(file.peek(2) == "\x1f\x8b") {
    if (_isGzip) _isBroken = inflateInit2(&_zlib, MAX_WBITS + 16) != Z_OK;
  }
  ~DocumentBytes() {
    if (_isGzip) inflateEnd(&_zlib);
  }
  Q_DISABLE_COPY_MOVE(DocumentBytes)

  /// How many bytes came; 0 at the end.
  size_t read(std::span<char> into) {
    if (!_isGzip) return readFile(into);
    _zlib.next_out = reinterpret_cast<Bytef*>(into.data());
    _zlib.avail_out = uInt(into.size());
    while (!_isBroken && _zlib.avail_out > 0) {
      if (_zlib.avail_in == 0) {
        _zlib.next_in = reinterpret_cast<Bytef*>(_packed.data());
        _zlib.avail_in = uInt(readFile(_packed));
      }
      const int outcome = inflate(&_zlib, Z_NO_FLUSH);
      // Guides that were merged are several gzip files in a row.
      _isBroken = (outcome == Z_STREAM_END ? inflateReset(&_zlib) : outcome) != Z_OK;
    }
    return into.size() - _zlib.avail_out;
  }

private:
  size_t readFile(std::span<char> into) {
    return size_t(std::max<qint64>(0, _file.read(into.data(), qint64(into.size()))));
  }

  QFile& _file;
  const bool _isGzip;
  bool _isBroken = false;
  z_stream _zlib{};
  std::vector<char> _packed = std::vector<char>(128 * 1024);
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

bool declaresLatin1(std::string_view beginning) {
  static const Pattern declaration(uR"(<\?xml[^>]*encoding\s*=\s*["'](iso-?8859-1|latin-?1)["'])",
                                   Pattern::IgnoreCase);
  const std::string_view head = beginning.substr(0, 200);
  return declaration.test(QString::fromLatin1(head.data(), qsizetype(head.size())));
}

class ElementCutter {
public:
  explicit ElementCutter(const std::function<void(const XmltvElement&)>& take) : _take(take) {}

  /// Hands over the block's whole elements, and gives the place from which the block has to be
  /// offered again together with what follows it.
  size_t cut(std::span<char> block, bool isLast) {
    constexpr auto longestTag = "</programme>"sv.size();
    const std::string_view text(block.data(), block.size());
    if (!_claimsLatin1.has_value()) _claimsLatin1 = declaresLatin1(text);
    // A tag that begins behind this place may be cut in two.
    const size_t safeEnd = isLast ? text.size() : text.size() - std::min(text.size(), longestTag);

    std::optional<size_t> open;
    XmltvElement::Kind kind = XmltvElement::Channel;
    const auto hand = [&](size_t end, bool hasEndTag) {
      if (end - *open <= largestElement)
        _take({kind, block.subspan(*open, end - *open), hasEndTag, *_claimsLatin1});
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
  std::optional<bool> _claimsLatin1; ///< known from the first block on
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
