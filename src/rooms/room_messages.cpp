/*
 * Translates between the typed messages of a room and their JSON form. `write` picks the
 * `objectOf` overload for the content, and `read` goes by "type" and checks what another device
 * has sent before it becomes a message. The two halves must agree on each key and unit by hand, as
 * nothing ties them together. Numbers out of range and broken lists reject a message or leave a
 * member unset, and most texts are cut.
 */
#include "rooms/room_messages.h"

#include "base/address.h"

namespace Room {
namespace {

// A week is 604,800 s, or 604,800,000 when a sync counts in milliseconds, so a position that
// passes this limit fits an `int` in either unit.
constexpr double longestTitleSeconds = 7 * 24 * 3600;

Json streamObject(const char* type, const Stream& stream) {
  Json object{{"type", type},
              {"url", stream.link.address},
              {"src", stream.link.tag},
              {"title", stream.title}};
  // "pos" is left out when unset, which differs from 0. Kind and id travel together or not at all.
  if (stream.seconds) object["pos"] = *stream.seconds;
  if (!stream.item.id.isEmpty())
    object.update({{"kind", kindName(stream.item.kind)}, {"id", stream.item.id}});
  return object;
}

// A new kind of message needs an overload here, or `write` does not compile. It also needs a
// branch in `read`, and there the compiler won't notice if it is forgotten: the message would be
// dropped as unknown.
Json objectOf(Hello) { return {{"type", "hello"}}; }
Json objectOf(Here) { return {{"type", "here"}}; }
Json objectOf(const Start& start) { return streamObject("start", start); }
Json objectOf(Play) { return {{"type", "play"}}; }
Json objectOf(Pause) { return {{"type", "pause"}}; }
Json objectOf(Seek seek) { return {{"type", "seek"}, {"pos", seek.seconds}}; }
Json objectOf(Sync sync) {
  // Milliseconds here, whereas a seek and a stream give "pos" in seconds.
  return {{"type", "sync"}, {"pos", sync.position.count()}, {"playing", sync.playing}};
}
Json objectOf(const Chat& chat) {
  return {{"type", "chat"}, {"from", chat.from}, {"text", chat.text}};
}
Json objectOf(const React& react) {
  return {{"type", "react"}, {"from", react.from}, {"emoji", react.emoji}};
}
Json objectOf(const Cast& cast) { return streamObject("cast", cast); }
Json objectOf(const Key& key) { return {{"type", "key"}, {"k", key.name}}; }
Json objectOf(const Text& text) { return {{"type", "text"}, {"v", text.value}}; }
Json objectOf(const Deck& deck) {
  Json items = Json::array();
  for (const Poster& poster : deck.posters)
    items.push_back({{"id", poster.id}, {"n", poster.name}, {"c", poster.cover}});
  return {{"type", "deck"}, {"items", items}};
}
Json objectOf(const DeckFail& failure) { return {{"type", "deckfail"}, {"why", failure.why}}; }
Json objectOf(const Like& like) { return {{"type", "like"}, {"id", like.id}}; }

QString textAt(const Json& object, const char* key, const QString& fallback = {}) {
  return json::text(json::at(object, key), fallback).left(longestText);
}

/// "pos", which counts `perSecond` to the second.
std::optional<int> positionIn(const Json& object, int perSecond = 1) {
  const Json& value = json::at(object, "pos");
  // What is not a number becomes -1 and fails the range check with the negative ones. Fractions
  // are dropped: 12.9 gives 12.
  const double position = value.is_number() ? value.get<double>() : -1;
  if (position < 0 || position > longestTitleSeconds * perSecond) return std::nullopt;
  return int(position);
}

Stream readStream(const Json& object, const QString& untitled) {
  const QString title = textAt(object, "title", untitled);
  // The address is not cut like the other texts, since a shortened one would lead elsewhere. An
  // unusable "pos" only leaves the seconds unset; the stream is still accepted.
  return {
      {textAt(object, "src"), json::text(json::at(object, "url"))},
      title,
      positionIn(object),
      {.kind = kindFromName(textAt(object, "kind")), .id = textAt(object, "id"), .name = title}};
}

std::optional<Message> readSeek(const Json& object) {
  // A null "pos" means the beginning, while one that is present but out of range rejects the seek.
  if (json::at(object, "pos").is_null()) return Seek{};
  if (const auto seconds = positionIn(object)) return Seek{*seconds};
  return std::nullopt;
}

std::optional<Message> readSync(const Json& object) {
  const auto position = positionIn(object, 1000);
  if (!position) return std::nullopt;
  return Sync{Millis(*position), json::boolean(json::at(object, "playing"))};
}

std::optional<Message> readDeck(const Json& object) {
  const Json& items = json::at(object, "items");
  if (!items.is_array()) return std::nullopt;
  Deck deck;
  for (const Json& item : items) {
    // One item that is no object rejects the whole deck, while an unfit cover merely leaves its
    // poster without a picture.
    if (!item.is_object()) return std::nullopt;
    // A mark would be filled with our login on its way through the favourites.
    const QString cover = json::text(json::at(item, "c"));
    const bool isPlain = Address::isHttp(cover) && !cover.contains(u'{');
    deck.posters.append({textAt(item, "id"), textAt(item, "n"), isPlain ? cover : QString()});
  }
  return deck;
}

} // namespace

Json write(const Message& message) {
  return std::visit([](const auto& content) { return objectOf(content); }, message);
}

std::optional<Message> read(const Json& object) {
  const QString type = textAt(object, "type");
  if (type == u"hello") return Hello{};
  if (type == u"here") return Here{};
  if (type == u"start") return Start{readStream(object, "Watch party")};
  if (type == u"play") return Play{};
  if (type == u"pause") return Pause{};
  if (type == u"seek") return readSeek(object);
  if (type == u"sync") return readSync(object);
  if (type == u"chat") return Chat{textAt(object, "from", "?"), textAt(object, "text")};
  if (type == u"react") return React{textAt(object, "from", "?"), textAt(object, "emoji")};
  if (type == u"cast") return Cast{readStream(object, "Cast")};
  if (type == u"key") return Key{textAt(object, "k")};
  if (type == u"text") return Text{textAt(object, "v")};
  if (type == u"deck") return readDeck(object);
  if (type == u"deckfail") return DeckFail{textAt(object, "why")};
  if (type == u"like") return Like{textAt(object, "id")};
  return std::nullopt;
}

} // namespace Room
