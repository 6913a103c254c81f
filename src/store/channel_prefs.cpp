/*
 * Holds three lists of names by channel id: hidden channels, the user's names and the provider's
 * names for the renamed. In each, `_ids` gives the age and `_names` the text, and the private
 * methods change both together so that they hold the same ids. Changes work on a copy, put the new
 * entry last and drop the oldest beyond a limit; the limits aren't applied on reading.
 */
#include "store/channel_prefs.h"

#include "store/storage/stored_json.h"

namespace {

constexpr qsizetype mostHidden = 1000;
constexpr qsizetype mostNames = 500;

QString clip(const QString& name) { return name.trimmed().left(60); }

// Oldest first, since `fromJson` takes the order in the object for the age.
Json asJson(const ChannelPrefs::Names& names) {
  Json object = Json::object();
  for (const QString& id : names.ids()) Stored::append(object, id, names.value(id));
  return object;
}

} // namespace

void ChannelPrefs::Names::remove(const QString& id) {
  if (_names.remove(id)) _ids.removeOne(id);
}

void ChannelPrefs::Names::putNewest(const QString& id, const QString& name) {
  // Without this an id known already would stand in `_ids` twice and keep its old place too.
  remove(id);
  _ids << id;
  _names.insert(id, name);
}

void ChannelPrefs::Names::keepNewest(qsizetype most) {
  while (_ids.size() > most) _names.remove(_ids.takeFirst());
}

ChannelPrefs ChannelPrefs::fromJson(const Json& value) {
  // A hidden channel counts even without a name; a blank name of the user's would mean nothing.
  const auto read = [&](const char* member, bool keepsBlanks) {
    Names names;
    for (const auto& [id, name] : json::object(json::at(value, member)).items()) {
      const QString clipped = clip(json::text(name));
      if (!id.empty() && name.is_string() && (keepsBlanks || !clipped.isEmpty()))
        names.putNewest(QString::fromStdString(id), clipped);
    }
    return names;
  };
  ChannelPrefs prefs;
  prefs._hidden = read("h", true);
  prefs._names = read("n", false);
  prefs._providerNames = read("o", false);
  return prefs;
}

Json ChannelPrefs::toJson() const {
  Json value = Json::object();
  if (!_hidden.isEmpty()) value["h"] = asJson(_hidden);
  if (!_names.isEmpty()) value["n"] = asJson(_names);
  if (!_providerNames.isEmpty()) value["o"] = asJson(_providerNames);
  return value;
}

QList<MediaItem> ChannelPrefs::visible(QList<MediaItem> channels) const {
  if (!_hidden.isEmpty())
    channels.removeIf([this](const MediaItem& channel) { return isHidden(channel); });
  return channels;
}

// A channel also stays hidden when the entry stands under one of its `keptIds`.
bool ChannelPrefs::isHidden(const MediaItem& channel) const {
  return _hidden.contains(channel.id) ||
         std::ranges::any_of(channel.keptIds(),
                             [this](const QString& id) { return _hidden.contains(id); });
}

ChannelPrefs ChannelPrefs::hide(const MediaItem& channel) const {
  ChannelPrefs copy = *this;
  copy._hidden.putNewest(channel.id, clip(channel.name));
  // Hiding one more than `mostHidden` brings the one hidden longest ago back into view.
  copy._hidden.keepNewest(mostHidden);
  return copy;
}

ChannelPrefs ChannelPrefs::unhide(const QString& channelId) const {
  ChannelPrefs copy = *this;
  copy._hidden.remove(channelId);
  return copy;
}

ChannelPrefs ChannelPrefs::rename(const MediaItem& channel, const QString& name) const {
  ChannelPrefs copy = *this;
  const QString clipped = clip(name);
  if (clipped.isEmpty() || clipped == channel.name) {
    copy._names.remove(channel.id);
    copy._providerNames.remove(channel.id);
  } else {
    copy._names.putNewest(channel.id, clipped);
    copy._providerNames.putNewest(channel.id, clip(channel.name));
  }
  copy._names.keepNewest(mostNames);
  copy._providerNames.keepNewest(mostNames);
  return copy;
}

// Where `idOf` gives two ids the same new one, the newer entry wins: a, b that both become x leave
// x with the name of b.
ChannelPrefs ChannelPrefs::underIds(const std::function<QString(const QString&)>& idOf) const {
  const auto moved = [&](const Names& names) {
    Names all;
    for (const QString& id : names.ids()) all.putNewest(idOf(id), names.value(id));
    return all;
  };
  ChannelPrefs copy;
  copy._hidden = moved(_hidden);
  copy._names = moved(_names);
  copy._providerNames = moved(_providerNames);
  return copy;
}
