#pragma once

#include <QCache>

#include "peers/services/service.h"

/// Pictures at their own address ("/pictures/…"), and the backend's proxy ("/img"), which scales
/// and blurs. The proxy fetches nothing: it paints whatever it is asked for, in the shape that a
/// word of the address suggests. An address with "missing" in it has no picture.
class PaintedPictures final : public Service {
public:
  std::optional<ServedReply> answer(const ServedRequest& request, HttpCall& call) override;

private:
  /// Width 0 is the picture's own.
  ServedReply picture(const QString& address, int width, int blur);

  QCache<QString, QByteArray> _encoded{32 * 1024 * 1024};
};
