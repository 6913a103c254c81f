#pragma once

#include "base/turn.h"
#include "rooms/party_room.h"

#include <QSet>
#include <QtQml/qqmlregistration.h>

/// A game for two devices: both vote on the same posters, and the first film that both like wins.
class MovieMatch : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(Stage stage READ stage NOTIFY changed)
  Q_PROPERTY(QString code MEMBER _code NOTIFY changed)
  /// Of the film that is voted on, or that has won.
  Q_PROPERTY(QString title READ title NOTIFY changed)
  Q_PROPERTY(QString cover READ cover NOTIFY changed)
  Q_PROPERTY(QString counter READ counter NOTIFY changed)
  /// What to say while `Unheard`.
  Q_PROPERTY(QString nobodyAnswered READ silence NOTIFY changed)

public:
  /// A host is `Inviting` until the other device has come, which would miss earlier votes. A guest
  /// whom nobody answers is `Unheard`: the code may be wrong.
  enum Stage { Connecting, Failed, Inviting, Unheard, Waiting, Voting, Done, Matched };
  Q_ENUM(Stage)

  using QObject::QObject;

  /// Without a code this device is the host.
  Q_INVOKABLE void start(const QString& code) { detach(enter(code)); }
  Q_INVOKABLE void vote(bool liked);
  Q_INVOKABLE void openDetails();

  Stage stage() const;
  QString title() const;
  QString cover() const { return shown().cover; }
  QString counter() const;
  static QString silence();

signals:
  void changed();

private:
  QCoro::Task<> enter(QString code);
  QCoro::Task<> deal();
  QCoro::Task<> pickUp(QList<Room::Poster> posters);
  void take(const RoomFrame& frame);
  void fail(const QString& why = {});
  void checkMatch();
  Room::Poster shown() const { return _match.value_or(_deck.value(_position)); }

  PartyRoom::Ptr _room;
  QString _code;
  bool _isHost = false;
  bool _hasPartner = false;
  bool _isUnheard = false;
  bool _hasFailed = false;
  QList<Room::Poster> _deck;
  int _position = 0;
  QList<Room::Poster> _myLikes;
  QSet<QString> _theirLikes;
  std::optional<Room::Poster> _match;
  Turn _life;
};
