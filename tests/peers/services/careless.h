#pragma once

// How providers write what they list.

#include <QJsonValue>
#include <QString>

/// A name as it comes out of a web page.
inline QString withEntities(QString name) {
  return name.replace(u'&', "&amp;").replace(u'\'', "&#x27;").replace(u'É', "&Eacute;");
}

/// An odd one is written as text.
inline QJsonValue numberOrText(int number) {
  return number % 2 ? QJsonValue(QString::number(number)) : QJsonValue(number);
}
