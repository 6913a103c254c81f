#pragma once

#include "base/result.h"

#include <functional>
#include <span>

/// One `channel` or `programme` element of an XMLTV document, as it stands there.
struct XmltvElement {
  enum Kind { Channel, Programme };

  Kind kind = Channel;
  /// Without the end tag. Whoever takes the element may overwrite these bytes, but not keep them.
  std::span<char> markup;
  /// False when it closes itself, or lacks its end tag and ends where the next element begins.
  bool hasEndTag = false;
  /// In which the document says that it is written, unless that is UTF-8. Many that are say so.
  QByteArray charset;
};

/// Cuts an XMLTV file, plain or gzip, into its elements by plain search, so that a fault in one
/// never reaches the next. Only one block of the file is in memory at a time. Damaged compression
/// ends the document early; only a file that can't be read is a failure.
Result<> forEachXmltvElement(const QString& path,
                             const std::function<void(const XmltvElement&)>& take);
