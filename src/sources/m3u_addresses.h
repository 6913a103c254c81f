#pragma once

#include "sources/m3u_parser.h"

#include <QCoroTask>
#include <QObject>
#include <memory>

/// The addresses that the history keeps of a playlist's titles. After a night on which its panel
/// has numbered them anew, most are other titles'.
class M3uAddresses : public QObject {
  Q_OBJECT

public:
  /// Addresses of today, by the id of the title and its former address. Empty for what has left.
  using Moved = QHash<std::pair<QString, QString>, QString>;

  static M3uAddresses& get();

  /// Brings the history of all profiles to a list that has just come.
  QCoro::Task<> follow(QString sourceId, std::shared_ptr<const M3uCatalog> playlist);

signals:
  void moved(const Moved& today);
};
