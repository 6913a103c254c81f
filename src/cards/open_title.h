#pragma once

// The ways to the pages of a film, a series and a person. They are opened by name, and belong to
// no screen: a change of source on the way destroys every section.

#include "base/waiting.h"
#include "media/media_item.h"

class Page;

struct TitleRequest {
  MediaItem item;
  QList<MediaItem> versions{}; ///< empty where the caller doesn't know them
  QString sourceId{};          ///< is made current first; empty for the current one
  bool autoplay = false;       ///< a film starts at once

  static TitleRequest of(const VariantGroup& card, const QString& sourceId = {}) {
    return {card.item, card.versions, sourceId};
  }
};

/// The versions of a series have episodes of their own. Where nobody has chosen one, as in a
/// category, this is the one that was watched last.
QCoro::Task<MediaItem> versionWatched(QString sourceId, MediaItem series);

/// Opens the page that fits the item's kind. Ends when that has closed.
QCoro::Task<> openTitle(TitleRequest request);

/// Opens a title of a list. The lists belong to all sources and outlive them, and its id may mean
/// another title in the current one: so its name has to agree, or leads to it.
QCoro::Task<> openListed(MediaItem item);
/// Where that title lies today; none when it is in no catalog any more.
QCoro::Task<std::optional<TitleRequest>> findListed(MediaItem item);

/// The same as `openTitle` in the place of `old`, which closes.
void replaceWithTitle(Page& old, const TitleRequest& request);

/// Opens the page "actor", with the properties `personId`, `name` and `photo`.
void openPerson(int id, const QString& name, const QString& photo);

/// The id names a source, and not the current one.
bool isOtherSource(const QString& sourceId);

/// Makes that source current for what opens next, unless it is, and says so. False, with a message,
/// when it is gone. Call it at once before the page opens: who is left waiting in between would see
/// the section below change its source. See `PageSources`.
[[nodiscard]] bool switchToSource(const QString& sourceId);
