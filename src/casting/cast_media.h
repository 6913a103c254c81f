#pragma once

#include "base/json.h"

#include <QString>

/// What a receiver is to fetch and play.
struct CastMedia {
  QString address;
  QString title;
  QString cover;

  /// The media of a LOAD. A panel's channel goes as HLS, since receivers play no bare MPEG-TS.
  Json toJson() const;
};
