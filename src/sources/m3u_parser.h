#pragma once

#include "media/episode.h"
#include "media/media_item.h"
#include "sources/m3u_ids.h"

#include <QHash>
#include <array>

/// A playlist that was read.
struct M3uCatalog {
  struct Shelf {
    QList<MediaItem> items;     ///< in the playlist's order
    QList<Category> categories; ///< in order of first appearance
  };
  struct Entry {
    QString url; ///< with the headers that the playlist names for it
    RawFields raw;
  };

  /// Lines that it doesn't understand are skipped, and so are entries whose address is not one of
  /// the network. With more than `mostListRows` entries it is no playlist. `address` is where it
  /// came from: an entry's own may be relative to it.
  static M3uCatalog parse(const QString& text, const QString& address = {});
  /// Gives the entries the ids that they had before. `kept` is all that the household keeps: it may
  /// know them by other ids than are known here. What has no name there is found by its id alone.
  void keepIds(M3uIds& known, const QList<MediaItem>& kept = {});
  /// Gives the categories the ids that they had in the list before, which screens still hold.
  void keepCategories(const M3uCatalog& before);

  const Shelf& of(MediaKind kind) const { return shelves[size_t(kind)]; }

  std::array<Shelf, 3> shelves;
  QHash<QString, Entry> entries; ///< by item id
  /// By the id of their series. A playlist lists each episode on its own; those whose names differ
  /// only from "S01 E02" on are one series here. An episode's `cmd` is the id of its entry.
  QHash<QString, QList<Episode>> episodes;
  /// The ids of series by those that earlier versions gave them, where they differ.
  QHash<QString, QString> formerSeries;
  QList<M3uIds::Mark> marks; ///< of the entries, in the playlist's order
  QString guideUrl;          ///< empty when the header names none; several stand between commas
  bool isPlaylist = false;   ///< it has a header or an entry, or is blank
};
