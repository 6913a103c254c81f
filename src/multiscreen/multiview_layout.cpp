/*
 * Turns an arrangement of channels into JSON and back. An empty position is stored as null, so
 * that the index in the list stays the position on the screen.
 */
#include "multiscreen/multiview_layout.h"

std::optional<MultiviewLayout> MultiviewLayout::read(const Json& value) {
  const Json& audio = json::at(value, "audio");
  const Json& channels = json::at(value, "channels");
  // A missing audio or channels passes like null, but another type in either rejects the whole
  // value. A bad entry among the channels only becomes an empty position.
  if (!value.is_object() || !(audio.is_number() || audio.is_null()) ||
      !(channels.is_array() || channels.is_null()))
    return std::nullopt;

  MultiviewLayout layout{.main = json::boolean(json::at(value, "main")),
                         .audio = int(json::integer(audio).value_or(-1))};
  for (const Json& channel : json::array(channels))
    layout.channels << (channel.is_object() ? std::optional(MediaItem::fromStored(channel))
                                            : std::nullopt);
  return layout;
}

Json MultiviewLayout::toJson() const {
  Json stored = Json::array();
  for (const auto& channel : channels) stored.push_back(channel ? channel->toStored() : Json());
  return {{"main", main}, {"audio", audio}, {"channels", stored}};
}

bool MultiviewLayout::isEmpty() const {
  return std::ranges::none_of(channels, [](const auto& channel) { return channel.has_value(); });
}
