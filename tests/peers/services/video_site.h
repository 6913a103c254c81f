#pragma once

#include "peers/services/service.h"

/// The site that has the trailers. Every "/trailers/watch?v=ID" is a page that yt-dlp can read: it
/// names one whole file, and a manifest with picture and sound apart. An id with "missing" gives
/// 404, and files are refused to whoever doesn't send the page's headers.
class VideoSite final : public Service {
public:
  std::optional<ServedReply> answer(const ServedRequest& request, HttpCall& call) override;
};
