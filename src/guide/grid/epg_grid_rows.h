#pragma once

// What the grid's view draws. Places are in pixels, on the whole scrolled surface.

#include <QObject>

/// A half hour of the time header.
struct GridSlot {
  Q_GADGET
  Q_PROPERTY(int position MEMBER position)
  Q_PROPERTY(QString label MEMBER label)
  Q_PROPERTY(bool fullHour MEMBER fullHour)

public:
  int position = 0;
  QString label;
  bool fullHour = false;

  bool operator==(const GridSlot&) const = default;
};

/// A channel's row.
struct GridChannel {
  Q_GADGET
  Q_PROPERTY(int row MEMBER key)
  Q_PROPERTY(QString shownName MEMBER shownName)
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(QString cover MEMBER cover)
  Q_PROPERTY(bool loading MEMBER loading)
  Q_PROPERTY(bool empty MEMBER empty)
  Q_PROPERTY(bool selected MEMBER selected)
  Q_PROPERTY(bool spare MEMBER spare)

public:
  int key = 0; ///< its row
  QString shownName;
  QString name;
  QString cover;
  bool loading = false;
  bool empty = false;    ///< loaded, and nothing to draw
  bool selected = false; ///< the cursor is on its cell
  int seat = 0;
  bool spare = false;

  bool operator==(const GridChannel&) const = default;
};

/// A programme.
struct GridBlock {
  Q_GADGET
  Q_PROPERTY(int row MEMBER row)
  Q_PROPERTY(int order MEMBER order)
  Q_PROPERTY(int position MEMBER position)
  Q_PROPERTY(int length MEMBER length)
  Q_PROPERTY(QString time MEMBER time)
  Q_PROPERTY(QString title MEMBER title)
  Q_PROPERTY(bool onAir MEMBER onAir)
  Q_PROPERTY(bool ended MEMBER ended)
  Q_PROPERTY(bool replay MEMBER replay)
  Q_PROPERTY(bool reminder MEMBER reminder)
  Q_PROPERTY(bool recorded MEMBER recorded)
  Q_PROPERTY(bool selected MEMBER selected)
  Q_PROPERTY(bool spare MEMBER spare)

public:
  std::pair<int, qint64> key; ///< row and start
  int row = 0;
  int order = 0; ///< the higher ones lie on top
  int position = 0;
  int length = 0;
  QString time;
  QString title;
  bool onAir = false;
  bool ended = false;
  bool replay = false;
  bool reminder = false;
  bool recorded = false; ///< or planned to be
  bool selected = false;
  int seat = 0;
  bool spare = false;

  bool operator==(const GridBlock&) const = default;
};
