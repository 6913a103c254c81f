#pragma once

#include <QObject>
#include <QVariantList>

/// A value with the words that tell what it is.
struct Figure {
  Q_GADGET
  Q_PROPERTY(QString value MEMBER value)
  Q_PROPERTY(QString caption MEMBER caption)
  Q_PROPERTY(QString icon MEMBER icon)

public:
  QString value;
  QString caption;
  QString icon{};
};

/// For a `Repeater`.
template <class T> QVariantList asVariants(const QList<T>& all) {
  QVariantList variants;
  for (const T& each : all) variants << QVariant::fromValue(each);
  return variants;
}
