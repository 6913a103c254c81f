/*
 * Gives QML a person's details and two lists of titles, all filled by one load that starts when
 * the component is complete. The details are read straight from `_person`, and the single signal
 * `changed` stands for all of them and for the stage. The two lists are models of their own, which
 * is why their properties are constant.
 */
#pragma once

#include "base/turn.h"
#include "details/title/title_rows.h"

#include <QQmlParserStatus>

/// The controller of `ActorScreen`: somebody of the movie database, and those of their titles that
/// the source offers.
class PersonPage : public QObject, public QQmlParserStatus {
  Q_OBJECT
  Q_INTERFACES(QQmlParserStatus)
  QML_ELEMENT
  Q_PROPERTY(int personId MEMBER _id NOTIFY changed)
  Q_PROPERTY(Stage stage READ stage NOTIFY changed)
  Q_PROPERTY(QString name READ name NOTIFY changed)
  Q_PROPERTY(QString initials READ initials NOTIFY changed)
  Q_PROPERTY(QString photo READ photo NOTIFY changed)
  /// "Acting  ·  54 years old  ·  Paris, France"
  Q_PROPERTY(QString facts READ facts NOTIFY changed)
  Q_PROPERTY(QString biography READ biography NOTIFY changed)
  Q_PROPERTY(RowsModelBase* titles READ titles CONSTANT)
  /// The three best rated of them.
  Q_PROPERTY(RowsModelBase* best READ best CONSTANT)

public:
  // `Loading` leads either to `Unknown`, where it ends, or through `Matching` to `Complete`. The
  // person's details are there from `Matching` on, the titles from `Complete`.
  enum Stage { Loading, Unknown, Matching, Complete };
  Q_ENUM(Stage)

  using QObject::QObject;

  // Needs no page, only the record, so it can be called on its own.
  static QString factsOf(const TmdbPerson& person);

  Q_INVOKABLE void openTitle(int row) const { _titles.open(row); }
  Q_INVOKABLE void openBest(int row) const { _best.open(row); }

  Stage stage() const { return _stage; }
  QString name() const { return _person.name; }
  QString initials() const { return initialsOf(_person.name); }
  QString photo() const { return _person.photo; }
  QString facts() const { return factsOf(_person); }
  QString biography() const { return _person.bio; }
  RowsModelBase* titles() { return &_titles; }
  RowsModelBase* best() { return &_best; }

  void classBegin() override {}
  // Not started in the constructor, because QML sets `personId` only after that; by now its
  // initial value is in place.
  void componentComplete() override { detach(load()); }

signals:
  void changed();

private:
  QCoro::Task<> load();
  void reach(Stage stage);

  // Written by QML through the property and read by `load` when it starts.
  int _id = 0;
  Stage _stage = Loading;
  TmdbPerson _person;
  TitleRows _titles{this};
  TitleRows _best{this};
  // Gives `load` the guard that it checks after each wait.
  Turn _life;
};
