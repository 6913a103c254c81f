#pragma once

#include <QHash>

#include "peers/services/service.h"

/// Files that a test has brought itself.
class Shelf final : public Service {
public:
  void put(const QString& path, const QByteArray& bytes, const QByteArray& type) {
    _files[path] = {bytes, type};
  }

  std::optional<ServedReply> answer(const ServedRequest& request, HttpCall&) override {
    const auto file = _files.constFind(request.path());
    if (file == _files.cend()) return std::nullopt;
    return ServedReply::ranged(request, file->type, file->bytes);
  }

private:
  struct File {
    QByteArray bytes;
    QByteArray type;
  };

  QHash<QString, File> _files;
};
