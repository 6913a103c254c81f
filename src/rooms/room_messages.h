#pragma once

#include "base/clock.h"
#include "base/json.h"
#include "media/media_item.h"
#include "rooms/stream_link.h"

#include <variant>

/// Everything that devices say to each other in a room.
namespace Room {

/// A title for the other device to play.
struct Stream {
  StreamLink link;
  QString title;
  std::optional<int> seconds;
  /// Its kind and id in the source that the link names. Without an id only the address counts.
  MediaItem item{};
};

/// A device has joined a watch party or a movie match, or wants to drive a television.
struct Hello {};
/// The one that a hello, a title or a text was for has got it.
struct Here {};

// A watch party.
struct Start : Stream {};
struct Play {};
struct Pause {};
struct Seek {
  int seconds = 0;
};
struct Sync {
  Millis position{};
  bool playing = false;

  /// A follower within this of the host is left alone.
  static constexpr Millis tolerance = 4s;
  bool corrects(Millis current) const { return std::chrono::abs(position - current) > tolerance; }
};
struct Chat {
  QString from;
  QString text;
};
struct React {
  QString from;
  QString emoji;
};

// A receiving television.
struct Cast : Stream {};
struct Key {
  QString name;
};
struct Text {
  QString value;
};

// A movie match.
struct Poster {
  QString id;
  QString name;
  QString cover;
};
struct Deck {
  QList<Poster> posters;
};
struct DeckFail {
  QString why;
};
struct Like {
  QString id;
};

using Message = std::variant<Hello, Here, Start, Play, Pause, Seek, Sync, Chat, React, Cast, Key,
                             Text, Deck, DeckFail, Like>;

/// Texts that are shown are cut to this.
constexpr int longestText = 500;

[[nodiscard]] Json write(const Message& message);
/// None for an unknown type, and for members that make no sense.
std::optional<Message> read(const Json& object);

} // namespace Room
