#include "base/address.h"

#include "base/pattern.h"

#include <QUrl>

bool Address::isHttp(QStringView address) {
  static const Pattern scheme(u"^https?://", Pattern::IgnoreCase);
  return scheme.test(address);
}

bool Address::isStream(QStringView address) {
  static const Pattern scheme(u"^(https?|rtmps?|rtsp|rtp|udp|mms|srt)://", Pattern::IgnoreCase);
  return scheme.test(address);
}

QString Address::encoded(const QString& component) {
  return QString::fromLatin1(QUrl::toPercentEncoding(component, "!*'()"));
}

QString Address::inPath(QString segment) {
  static const Pattern looksEscaped(u"%(?=[0-9A-Fa-f]{2})");
  segment = looksEscaped.replaced(segment, u"%25");
  return segment.replace(u'#', u"%23"_qs).replace(u'?', u"%3F"_qs).replace(u'/', u"%2F"_qs);
}

QString Address::withQuery(const QString& base, const Query& query) {
  QString whole = base;
  for (const auto& [name, value] : query)
    whole += (whole.contains(u'?') ? u'&' : u'?') + encoded(name) + u'=' + encoded(value);
  return whole;
}
