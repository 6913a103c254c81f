#pragma once

#include "media/media_item.h"
#include "ui/pages/menu.h"

#include <QtQml/qqmlregistration.h>

/// Asks for a friend's address, sends the title there, and tells how that went.
QCoro::Task<> showRecommendSheet(MediaItem item);
/// The row of a title's menu that leads there; none without a backend.
void addRecommendRow(MenuRows& rows, const MediaItem& item);

/// The controller of `RecommendSheet`.
class RecommendForm : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString address MEMBER _address NOTIFY changed)
  Q_PROPERTY(bool isValid READ isValid NOTIFY changed)

public:
  using QObject::QObject;
  bool isValid() const;

signals:
  void changed();

private:
  QString _address;
};
