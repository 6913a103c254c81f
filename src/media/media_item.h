#pragma once

#include "base/json.h"
#include "media/raw_fields.h"

#include <QList>
#include <QObject>
#include <QSet>
#include <QString>

#include <optional>

enum class MediaKind { live, vod, series };

/// "live", "vod" or "series": what every stored form carries.
QString kindName(MediaKind kind);
/// Any text but "live" and "series" is a film.
MediaKind kindFromName(QStringView name);

/// As a provider or a stored form names it, or else the usual one.
inline QString containerNamed(const QString& name) {
  return name.isEmpty() ? QStringLiteral("mp4") : name;
}

/// One live channel, film or series of a source. Cheap to copy.
struct MediaItem {
  Q_GADGET
  Q_PROPERTY(QString id MEMBER id)
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(QString cover MEMBER cover)
  Q_PROPERTY(bool hasArchive MEMBER hasArchive)
  Q_PROPERTY(QString cardTitle READ cardTitle)

public:
  MediaKind kind = MediaKind::vod;
  QString id{}; ///< The provider's stream id, or series id.
  QString name{};
  QString cover{}; ///< Address of the artwork or logo; empty when there is none.
  QString ext = QStringLiteral("mp4"); ///< Never empty.
  std::optional<double> rating{};
  QString categoryId{}; ///< Empty when there is none. See also `otherCategoryIds`.
  bool hasArchive = false;
  int archiveDays = 0;
  /// The provider's row. The grouping adds "_q" (best quality), "_lang", "_langs", "_ids", "year".
  /// "_cats" has the other categories, where a panel knows several; "_also" the `keptIds`; "_group"
  /// the name of a playlist's channel's category, whose id is another one's tomorrow.
  RawFields raw{};

  /// A row of a panel's stream list. Missing and ill-typed members fall back, here and below.
  static MediaItem fromXtream(const Json& row, MediaKind kind);
  /// The same for a row that was read without building a `Json`.
  static MediaItem fromXtreamFields(RawFields row, MediaKind kind);

  /// The form inside personal data (favourites, lists, backups). Of the raw fields it has those
  /// that tell titles and channels of one name apart: "year" and "_group". The provider's own title
  /// is "_written" there.
  Json toStored() const;
  static MediaItem fromStored(const Json& map);
  /// It was kept, and hasn't just come from its provider's catalog.
  bool isStoredForm() const;
  /// The short form of the catalog's caches, raw fields included.
  Json toCache() const;
  static MediaItem fromCache(const Json& map);

  /// The title as the provider wrote it: the raw "name", else `name`.
  QString rawName() const;
  /// The same where it was kept: then it stands apart. For an episode, its series'.
  QString writtenName() const;
  /// The provider's title, followed by the quality unless the title already tells it.
  QString displayTitle() const;
  /// The same with the year of the film, or of an episode's series: for what keeps no more of it.
  QString datedTitle() const;
  /// The cleaned title for a poster card. A channel keeps its name.
  QString cardTitle() const;
  /// The provider's rating; 0 for none.
  double ratingOutOfTen() const;
  /// Those that the provider has it in besides its own.
  QStringList otherCategoryIds() const;
  bool isInCategory(const QString& id) const {
    return id == categoryId || otherCategoryIds().contains(id);
  }
  /// It is in this one, too. False when that was known.
  bool addCategory(const QString& id);
  /// Other ids under which the household keeps it.
  QStringList keptIds() const;
  void addKeptId(const QString& id);
  /// The ids of all versions of this title, with those.
  QSet<QString> allIds() const;

  /// Kind and id are equal, whatever else differs.
  bool isSameTitle(const MediaItem& other) const { return kind == other.kind && id == other.id; }
  bool operator==(const MediaItem&) const = default;
};

Q_DECLARE_TYPEINFO(MediaItem, Q_RELOCATABLE_TYPE);

/// One card of a catalog: a title with all the versions in which the provider lists it.
struct VariantGroup {
  MediaItem item;            ///< Stands for the card; its name is the cleaned title.
  QList<MediaItem> versions; ///< In the provider's order; never empty.

  /// The card with that version of it in front: the versions of a series have episodes, and so a
  /// history, of their own.
  VariantGroup ledBy(const MediaItem& version) const;

  bool operator==(const VariantGroup&) const = default;
};

struct Category {
  /// The name, as it is stored, of a category to which the provider gives none.
  static constexpr QStringView leftOver = u"Autres";

  Q_GADGET
  Q_PROPERTY(QString id MEMBER id)
  Q_PROPERTY(QString name MEMBER name)

public:
  QString id;
  QString name;

  /// As a provider lists it.
  static Category of(const Json& id, const Json& name);
  bool operator==(const Category&) const = default;
};
