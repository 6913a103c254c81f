#pragma once

#include "media/media_item.h"
#include "ui/lists/rows_model.h"

#include <QColor>

/// Whatever stands in a row of the home and is no poster: a channel, a genre, a slide, a shortcut.
/// Each kind of card shows the members that it needs.
struct HomeTile {
  Q_GADGET
  Q_PROPERTY(HomeTile tile READ self)
  Q_PROPERTY(QString title MEMBER title)
  Q_PROPERTY(QString subtitle MEMBER subtitle)
  Q_PROPERTY(QString badge MEMBER badge)
  Q_PROPERTY(QString action MEMBER action)
  Q_PROPERTY(QString icon MEMBER icon)
  Q_PROPERTY(QColor color MEMBER color)
  Q_PROPERTY(MediaItem item MEMBER item)
  Q_PROPERTY(QStringList covers MEMBER covers)

public:
  QString key;
  QString title;
  QString subtitle;
  QString badge;
  QString action; ///< the words on its button
  QString icon;
  QColor color;
  MediaItem item;
  QStringList covers;

  HomeTile self() const { return *this; }
  bool operator==(const HomeTile&) const = default;
};

/// A row of tiles that carry what they do.
class TileRow : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of HomeRows")
  Q_PROPERTY(RowsModelBase* tiles READ tiles CONSTANT)

public:
  struct Entry {
    HomeTile tile;
    std::function<void()> choose;
    std::function<void()> dismiss{};
  };
  using Entries = std::vector<Entry>;

  using QObject::QObject;

  void show(Entries entries);
  Q_INVOKABLE void choose(int index) const { run(index, &Entry::choose); }
  Q_INVOKABLE void dismiss(int index) const { run(index, &Entry::dismiss); }

  RowsModelBase* tiles() { return &_tiles; }

private:
  void run(int index, std::function<void()> Entry::* action) const;

  QHash<QString, Entry> _entries;
  RowsModel<HomeTile, &HomeTile::key> _tiles{this};
};
