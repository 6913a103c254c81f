#pragma once

#include "base/waiting.h"
#include "ui/lists/rows_model.h"

struct TicketMessage {
  Q_GADGET
  Q_PROPERTY(bool isMine MEMBER isMine)
  Q_PROPERTY(QString body MEMBER body)

public:
  bool isMine = false;
  QString body;

  bool operator==(const TicketMessage&) const = default;
};

struct TicketRow {
  Q_GADGET
  Q_PROPERTY(QString subject MEMBER subject)
  Q_PROPERTY(QString status MEMBER status)
  Q_PROPERTY(QVariantList messages MEMBER messages)
  Q_PROPERTY(QString draft MEMBER draft)

public:
  qint64 id = 0;
  QString subject;
  QString status;
  QVariantList messages; ///< of `TicketMessage`
  QString draft;         ///< the reply that is being typed

  bool operator==(const TicketRow&) const = default;
};

/// Writing to the makers, and a signed-in user's tickets. What couldn't be sent stays typed.
class Support : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// The account's; empty while signed out.
  Q_PROPERTY(QString token MEMBER _token WRITE setToken NOTIFY changed)
  Q_PROPERTY(QString subject MEMBER _subject NOTIFY changed)
  Q_PROPERTY(QString text MEMBER _text NOTIFY changed)
  /// Else an idea. A bug carries the journal.
  Q_PROPERTY(bool isBug MEMBER _isBug NOTIFY changed)
  Q_PROPERTY(bool sending MEMBER _sending NOTIFY changed)
  Q_PROPERTY(RowsModelBase* tickets READ tickets CONSTANT)

public:
  using QObject::QObject;

  void setToken(const QString& token);
  RowsModelBase* tickets() { return &_tickets; }

  Q_INVOKABLE void send();
  Q_INVOKABLE void setDraft(int row, const QString& text);
  Q_INVOKABLE void reply(int row);

signals:
  void changed();

private:
  QCoro::Task<> create();
  QCoro::Task<> answer(TicketRow ticket);
  QCoro::Task<> loadTickets();
  void setSending(bool sending);

  QString _token;
  QString _subject;
  QString _text;
  bool _isBug = true;
  bool _sending = false;
  RowsModel<TicketRow, &TicketRow::id> _tickets{this};
  Turn _life;
  Turn _loading;
};
