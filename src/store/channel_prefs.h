#pragma once

#include "base/json.h"
#include "media/media_item.h"

#include <QHash>
#include <functional>

/// Which channels of one source the user has hidden or renamed. A value: each change gives a new
/// one. `Arrangements` keeps them.
class ChannelPrefs {
public:
  /// Names by channel id that remember their order, oldest first.
  class Names {
  public:
    const QStringList& ids() const { return _ids; }
    bool contains(const QString& id) const { return _names.contains(id); }
    QString value(const QString& id, const QString& absent = {}) const {
      return _names.value(id, absent);
    }
    bool isEmpty() const { return _ids.isEmpty(); }
    bool operator==(const Names&) const = default;

  private:
    friend class ChannelPrefs;
    void remove(const QString& id);
    void putNewest(const QString& id, const QString& name);
    void keepNewest(qsizetype most);

    QStringList _ids;
    QHash<QString, QString> _names;
  };

  static ChannelPrefs fromJson(const Json& value);
  Json toJson() const;
  bool isEmpty() const { return _hidden.isEmpty() && _names.isEmpty(); }

  /// With the name each had when it was hidden, so that they can be listed without the provider.
  const Names& hidden() const { return _hidden; }
  const Names& names() const { return _names; }
  /// What the renamed are called by the provider. Earlier versions didn't note that.
  const Names& providerNames() const { return _providerNames; }

  QList<MediaItem> visible(QList<MediaItem> channels) const;
  bool isHidden(const MediaItem& channel) const;
  QString nameOf(const MediaItem& channel) const { return _names.value(channel.id, channel.name); }

  [[nodiscard]] ChannelPrefs hide(const MediaItem& channel) const;
  ChannelPrefs unhide(const QString& channelId) const;
  /// An empty name, or the channel's own, takes the user's name away.
  [[nodiscard]] ChannelPrefs rename(const MediaItem& channel, const QString& name) const;
  [[nodiscard]] ChannelPrefs underIds(const std::function<QString(const QString&)>& idOf) const;

  bool operator==(const ChannelPrefs&) const = default;

private:
  Names _hidden;
  Names _names;
  Names _providerNames;
};
