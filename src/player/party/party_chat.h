#pragma once

#include "base/turn.h"
#include "base/waiting.h"
#include "ui/lists/rows_model.h"

struct ChatLine {
  Q_GADGET
  Q_PROPERTY(QString from MEMBER from)
  Q_PROPERTY(QString words MEMBER words)
  Q_PROPERTY(bool isOwn MEMBER isOwn)

public:
  int id = 0;
  QString from;
  QString words;
  bool isOwn = false;

  bool operator==(const ChatLine&) const = default;
};

struct FloatingReaction {
  Q_GADGET
  Q_PROPERTY(QString emoji MEMBER emoji)
  Q_PROPERTY(double across MEMBER across)

public:
  int id = 0;
  QString emoji;
  double across = 0; ///< a fraction of the picture's width

  bool operator==(const FloatingReaction&) const = default;
};

/// What the members of a watch party say during one title. Nothing of it is stored.
class PartyChat : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of a PlayerParty")
  /// The newest first.
  Q_PROPERTY(RowsModelBase* lines READ lines CONSTANT)
  Q_PROPERTY(RowsModelBase* reactions READ reactions CONSTANT)
  Q_PROPERTY(bool isOpen MEMBER _isOpen NOTIFY changed)
  Q_PROPERTY(int unread MEMBER _unread NOTIFY changed)
  /// The party has ended, and nobody hears what is said.
  Q_PROPERTY(bool isOver READ isOver NOTIFY changed)
  /// A line that came while the panel was closed, for a moment; else empty.
  Q_PROPERTY(QString flashWords READ flashWords NOTIFY changed)
  Q_PROPERTY(QString flashFrom READ flashFrom NOTIFY changed)

public:
  PartyChat();

  /// Ends when the panel has closed.
  QCoro::Task<> showPanel();

  Q_INVOKABLE void say(const QString& text);
  Q_INVOKABLE void react(const QString& emoji);
  void hear(const QString& from, const QString& text);
  void hearReaction(const QString& from, const QString& emoji);

  RowsModelBase* lines() { return &_lines; }
  RowsModelBase* reactions() { return &_reactions; }
  bool isOver() const;
  QString flashWords() const { return _flash.words; }
  QString flashFrom() const { return _flash.from; }

signals:
  void changed();

private:
  void append(ChatLine line);
  QCoro::Task<> floatUp(QString emoji);
  void endFlash();

  RowsModel<ChatLine, &ChatLine::id> _lines{this};
  RowsModel<FloatingReaction, &FloatingReaction::id> _reactions{this};
  int _lineCount = 0;
  int _reactionCount = 0;
  bool _isOpen = false;
  int _unread = 0;
  ChatLine _flash;
  Timer _flashEnd;
  Turn _life;
};
