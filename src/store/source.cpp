/*
 * Reads and writes a configured provider, and derives from it the names by which it is recognised.
 * Addresses are cleaned on reading, so that the same one typed with a "/" at its end gives the
 * same signature and key.
 */
#include "store/source.h"

#include "base/pattern.h"

QString sourceTypeName(SourceType type) {
  switch (type) {
  case SourceType::m3u: return u"m3u"_qs;
  case SourceType::stalker: return u"stalker"_qs;
  case SourceType::xtream: break;
  }
  return u"xtream"_qs;
}

// " host:8080// " becomes "host:8080".
QString Source::cleanUrl(const QString& address) {
  QString clean = address.trimmed();
  while (clean.endsWith(u'/')) clean.chop(1);
  return clean;
}

Json Source::toJson() const {
  Json value{{"id", id},     {"type", sourceTypeName(type)},
             {"name", name}, {"url", url},
             {"user", user}, {"pass", pass},
             {"mac", mac},   {"createdAt", createdAt}};
  // As hexadecimal digits, because JSON texts can't hold arbitrary bytes.
  if (!addressKey.isEmpty()) value["addressKey"] = addressKey.toHex().toStdString();
  return value;
}

std::optional<Source> Source::fromJson(const Json& value) {
  const Json& type = json::at(value, "type");
  // A missing type, or a text that isn't known, reads as xtream; a type that is no text refuses
  // the record.
  if (!value.is_object() || !(type.is_null() || type.is_string())) return std::nullopt;
  const Json& createdAt = json::at(value, "createdAt");
  return Source{
      .id = json::text(json::at(value, "id")),
      .type = type == "m3u"       ? SourceType::m3u
              : type == "stalker" ? SourceType::stalker
                                  : SourceType::xtream,
      .name = json::text(json::at(value, "name"), u"Source"_qs),
      .url = cleanUrl(json::text(json::at(value, "url"))),
      .user = json::text(json::at(value, "user")),
      .pass = json::text(json::at(value, "pass")),
      .mac = json::text(json::at(value, "mac")),
      .createdAt = createdAt.is_number_integer() ? createdAt.get<qint64>() : Clock::nowMs(),
      .addressKey = QByteArray::fromHex(json::text(json::at(value, "addressKey")).toLatin1()),
  };
}

QString Source::signature() const {
  // Without the password and the name, so changing either keeps the `syncKey`.
  return QStringList{sourceTypeName(type), url, user, mac}.join(u'|');
}

QString Source::syncKey() const {
  quint32 hash = 2166136261U; // FNV-1a
  // The cast keeps bytes above 127 from being sign-extended. The product wraps at 32 bits, as the
  // hash needs.
  for (const char byte : signature().toUtf8()) hash = (hash ^ quint8(byte)) * 16777619U;
  return QString::number(hash, 16).rightJustified(8, u'0');
}

QString hostOf(const QString& address) {
  // A login in front of the host is no part of it.
  static const Pattern host(uR"(^(?:\w+://)?(?:[^/?#]*@)?([^/:?#]*))");
  return host.match(address).text(1).toLower();
}
