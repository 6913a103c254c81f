#pragma once

#include "base/result.h"
#include "guide/xmltv/text_pool.h"
#include "media/epg_program.h"

#include <QHash>
#include <memory>

class QIODevice;

/// The head of a guide file.
struct XmltvStatus {
  QDateTime at;    ///< when it was built
  int matched = 0; ///< how many of the source's channels have programmes
  QString url;     ///< where it came from, without any login; empty while a part of it is missing

  bool isWhole() const { return !url.isEmpty(); }
  bool operator==(const XmltvStatus&) const = default;
};

/// The programmes of a source's channels, as numbers and shared texts, and the file that keeps
/// them:
///
///     {"at":ms,"matched":1,"url":"…","channels":{"id":[[start,stop,"title","description"],…]}}
///
/// The functions that touch a file block.
class StoredGuide {
public:
  struct Row {
    qint64 start = 0; ///< milliseconds since 1970
    qint64 stop = 0;
    const std::string_view* title = nullptr; ///< valid UTF-8, in `texts`
    const std::string_view* description = nullptr;

    QString titleText() const;
    EpgProgram program() const;
  };

  /// Reads the first 4,096 bytes only. None when there is no file or no head.
  static std::optional<XmltvStatus> readHead(const QString& path);
  /// Holds one channel's text at a time. Any fault in the file fails the whole of it.
  static Result<StoredGuide> read(const QString& path);
  [[nodiscard]] bool write(QIODevice& file, const QDateTime& at, const QString& url) const;

  /// By the source's channel id, earliest first. No list is empty.
  QHash<QString, std::vector<Row>> channels;
  std::shared_ptr<TextPool> texts = std::make_shared<TextPool>();
};
