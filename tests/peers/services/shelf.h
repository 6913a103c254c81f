/*
 * Keeps files in memory by path and serves them with an ETag, whole or in ranges.
 */
#pragma once

#include <QHash>

#include "peers/services/service.h"

/// Files that a test has brought itself.
class Shelf final : public Service {
public:
  void put(const QString& path, const QByteArray& bytes, const QByteArray& type) {
    // The number rises with each put, so even the same bytes put again get a new tag.
    _files[path] = {bytes, type, '"' + QByteArray::number(++_edition) + '"'};
  }

  std::optional<ServedReply> answer(const ServedRequest& request, HttpCall&) override {
    const auto file = _files.constFind(request.path());
    if (file == _files.cend()) return std::nullopt;
    const QByteArray known = request.header("If-Range");
    // Another tag in If-Range means an older edition, whose parts can't be continued, so the whole
    // file goes out.
    auto reply = known.isEmpty() || known == file->tag
                     ? ServedReply::ranged(request, file->type, file->bytes)
                     : ServedReply::of(file->type, file->bytes);
    reply.setHeader("ETag", file->tag);
    return reply;
  }

private:
  struct File {
    QByteArray bytes;
    QByteArray type;
    QByteArray tag;
  };

  QHash<QString, File> _files;
  int _edition = 0;
};
