#pragma once

#include "base/waiting.h"
#include "sources/connection.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

/// What is typed about a new source, and its test. Only a source that passes is saved; it is the
/// current one from then on. Nothing that was typed is ever cleared.
class SourceForm : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(Type type READ type WRITE setType NOTIFY changed)
  Q_PROPERTY(QString address MEMBER _address WRITE setAddress NOTIFY changed)
  Q_PROPERTY(QString user MEMBER _user NOTIFY changed)
  Q_PROPERTY(QString password MEMBER _password NOTIFY changed)
  Q_PROPERTY(QString name MEMBER _name NOTIFY changed)
  Q_PROPERTY(QString mac MEMBER _mac NOTIFY changed)
  /// Grows when the form itself has filled its fields.
  Q_PROPERTY(int revision READ revision NOTIFY changed)
  Q_PROPERTY(bool busy READ isBusy NOTIFY changed)
  Q_PROPERTY(QString error READ error NOTIFY changed)
  Q_PROPERTY(QString info READ info NOTIFY changed)

public:
  /// `SourceType`, for QML.
  enum Type {
    Xtream = int(SourceType::xtream),
    M3u = int(SourceType::m3u),
    Stalker = int(SourceType::stalker),
  };
  Q_ENUM(Type)

  using QObject::QObject;
  ~SourceForm() override;

  Type type() const { return Type(_type); }
  int revision() const { return _revision; }
  bool isBusy() const { return _busy; }
  const QString& error() const { return _error; }
  const QString& info() const { return _info; }

  void setType(Type type);
  /// A panel's whole link is spread over the three fields: at once when it is pasted, and at
  /// `submit` when it was typed, since only then is its password complete.
  void setAddress(const QString& text);
  void fill(const Source& source);
  void clearMessages();

  Q_INVOKABLE void submit();
  /// Drops the test that runs: the screen is closing.
  Q_INVOKABLE void cancel() { _attempt.end(); }
  /// The other ways to a first source: the gates move on once one has come. Both bring profiles and
  /// parental rules as well, so a child needs an adult's PIN.
  Q_INVOKABLE static void importBackup();
  Q_INVOKABLE static void signIn();

  /// The properties of the event "source_added" beside the type.
  std::function<Json()> origin = [] { return Json{{"via", "settings"}}; };

signals:
  void changed();
  /// `why` is one word for the diagnostics: "incomplete", "refused", "expired" …
  void failed(const QString& why);
  /// The source is in the store; the gates move on in the next turn of the event loop.
  void added();

private:
  void spreadLink();
  bool isComplete() const;
  Source source() const;
  QCoro::Task<> testAndSave(Source source);
  void fail(const QString& why, const QString& sentence);

  /// The same for every attempt.
  const QString _sourceId = QString::number(Clock::nowMs());
  SourceType _type = SourceType::xtream;
  QString _address;
  QString _user;
  QString _password;
  QString _name;
  QString _mac;
  int _revision = 0;
  bool _busy = false;
  QString _error;
  QString _info;
  Turn _attempt;
};
