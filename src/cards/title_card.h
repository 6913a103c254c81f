#pragma once

#include "media/media_item.h"
#include "ui/lists/rows_model.h"
#include "ui/pages/section_gate.h"

#include <QColor>

/// A film, a series or a channel as a `PosterCard` shows it; a row of `CardsModel`.
struct TitleCard {
  Q_GADGET
  /// All of it, for a delegate: `PosterCard { required card }`.
  Q_PROPERTY(TitleCard card READ self)
  Q_PROPERTY(QString key MEMBER key)
  Q_PROPERTY(MediaItem item READ item)
  Q_PROPERTY(QString title READ title)
  Q_PROPERTY(QString sourceId MEMBER sourceId)
  Q_PROPERTY(QString caption MEMBER caption)
  Q_PROPERTY(QString sourceLabel MEMBER sourceLabel)
  Q_PROPERTY(bool favorite MEMBER favorite)
  Q_PROPERTY(bool watched MEMBER watched)
  Q_PROPERTY(bool newEpisode MEMBER newEpisode)
  Q_PROPERTY(bool isNew READ isNew)
  Q_PROPERTY(bool isChannel READ isChannel)
  Q_PROPERTY(bool hasMarks READ hasMarks)
  Q_PROPERTY(QString quality READ quality)
  Q_PROPERTY(QColor qualityColor READ qualityColor)
  Q_PROPERTY(QString language READ language)
  Q_PROPERTY(QColor languageColor READ languageColor)

public:
  QString key; ///< source, kind and id: ids of different sources and kinds coincide
  VariantGroup group;
  QString sourceId;
  QString caption;     ///< a line under the poster, in a `PosterStrip`
  QString sourceLabel; ///< the name of its source, when that isn't the current one
  bool favorite = false;
  bool watched = false;
  bool newEpisode = false;
  bool isListed = false; ///< of a list, which doesn't know its source: see `openListed`

  /// With its marks as they are now. Without `sourceId`, of the current source.
  static TitleCard of(VariantGroup group, const QString& sourceId = {}, QString caption = {});
  static TitleCard of(const MediaItem& item, const QString& sourceId = {});
  static TitleCard ofList(const MediaItem& item);

  /// The same with the marks of now. A card of another source has none but the heart.
  TitleCard remarked() const;

  TitleCard self() const { return *this; }
  MediaItem item() const { return group.item; }
  QString title() const { return group.item.cardTitle(); }
  /// The provider added it less than a week ago.
  bool isNew() const;
  bool isChannel() const { return group.item.kind == MediaKind::live; }
  QString quality() const { return group.item.raw.text("_q"); }
  QString language() const;
  /// Anything is drawn on the picture.
  bool hasMarks() const;
  QColor qualityColor() const { return colorOfQuality(quality()); }
  QColor languageColor() const { return colorOfLanguage(language()); }

  static QColor colorOfQuality(const QString& label);
  static QColor colorOfLanguage(const QString& label);

  bool operator==(const TitleCard&) const = default;
};

/// The cards of a row or a wall. It keeps their marks up to date by itself; give it its
/// controller as parent, and it rests while that one's section is hidden.
class CardsModel : public RowsModel<TitleCard, &TitleCard::key> {
public:
  explicit CardsModel(QObject* parent);

  using RowsModel::show;
  /// Cards of the current source.
  void show(const QList<VariantGroup>& groups);

private:
  void remark();

  SectionGate _gate{*this};
};
