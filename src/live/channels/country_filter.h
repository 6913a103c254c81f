#pragma once

#include "base/turn.h"
#include "live/channels/lineup.h"

#include <QQmlEngine>

/// The household's choice of one country's channels. It filters only where that country occurs.
class CountryFilter : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of ChannelList")
  /// One is chosen, or there are at least two to choose from.
  Q_PROPERTY(bool offered READ isOffered NOTIFY changed)
  /// The code that filters now; empty when none does.
  Q_PROPERTY(QString activeCountry READ activeCountry NOTIFY changed)

public:
  void follow(const Lineup& lineup);
  bool isOffered() const;
  QString activeCountry() const;
  /// Lets the user choose.
  Q_INVOKABLE void pick();

signals:
  void changed();
  void picked();

private:
  void choose(const QString& code);

  QList<ChannelCountry::Count> _countries;
  qsizetype _channelCount = 0;
  Turn _life;
};
