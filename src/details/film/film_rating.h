#pragma once

#include "base/json.h"
#include "base/turn.h"
#include "base/waiting.h"

#include <QtQml/qqmlregistration.h>

/// The stars that a film got: from whoever is watching, from the household, and from all users.
class FilmRating : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of a film's page")
  Q_PROPERTY(int stars READ stars NOTIFY changed)
  /// "4.3/5 · 12 reviews"
  Q_PROPERTY(QString summary READ summary NOTIFY changed)
  /// "· Léa ★4 · Tom ★5"
  Q_PROPERTY(QString household READ household NOTIFY changed)

public:
  using QObject::QObject;

  QCoro::Task<> open(QString cleanTitle);
  /// The stars are kept whatever the backend says.
  Q_INVOKABLE void rate(int stars) { detach(submit(stars)); }

  int stars() const;
  QString summary() const;
  QString household() const;

signals:
  void changed();

private:
  QCoro::Task<> submit(int stars);
  void show(const Json& tally);

  QString _title;
  std::optional<double> _average;
  qint64 _count = 0;
  Turn _question;
};
