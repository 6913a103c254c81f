#include "rooms/stream_link.h"

#include "base/address.h"
#include "base/app_log.h"
#include "base/pattern.h"
#include "playback/opening/inner_guard.h"
#include "store/credential_marks.h"

#include <QCryptographicHash>
#include <QUrl>
#include <QUrlQuery>

namespace {

struct SourceSecret {
  QString key;
  QString value;
};

/// Shorter secrets are found only where they are a whole part of the address.
constexpr int shortestSearchedSecret = 6;

QList<SourceSecret> secretsOf(const Source& source) {
  const QUrlQuery query{QUrl(source.url)};
  const auto orParameter = [&](const QString& value, const QString& name) {
    return value.isEmpty() ? query.queryItemValue(name, QUrl::FullyDecoded) : value;
  };
  QList<SourceSecret> secrets{{"user", orParameter(source.user, "username")},
                              {"pass", orParameter(source.pass, "password")},
                              {"mac", source.mac}};
  secrets.removeIf([](const SourceSecret& secret) { return secret.value.isEmpty(); });
  return secrets;
}

QString percentDecoded(const QString& text) {
  static const Pattern malformed(u"%(?![0-9a-fA-F]{2})");
  return malformed.test(text) ? text : QUrl::fromPercentEncoding(text.toUtf8());
}

using PartMapper = std::function<QString(const QString&)>;

QString mapPieces(const QString& text, QChar separator, const PartMapper& map) {
  QStringList pieces = text.split(separator);
  for (QString& piece : pieces) piece = map(piece);
  return pieces.join(separator);
}

/// Scheme, user information, host, path, query and fragment. By text: `QUrl` would change bytes.
Match addressParts(const QString& address) {
  static const Pattern parts(
      uR"(^(?:([a-zA-Z][a-zA-Z0-9+.-]*://)(?:([^/]*)@)?([^/]*))?([^?#]*)(?:\?([^#]*))?([\s\S]*)$)");
  return parts.match(address);
}

/// Maps every place where a credential can stand, and leaves the rest as it is.
QString mapParts(const QString& address, const PartMapper& map) {
  const auto mapValue = [&](const QString& parameter) {
    const qsizetype value = parameter.indexOf(u'=') + 1;
    return value == 0 ? parameter : parameter.first(value) + map(parameter.sliced(value));
  };
  const Match parts = addressParts(address);
  QString result = parts.text(1);
  if (parts.has(2)) result += mapPieces(parts.text(2), u':', map) + u'@';
  result += parts.text(3) + mapPieces(parts.text(4), u'/', map);
  if (parts.has(5)) result += u'?' + mapPieces(parts.text(5), u'&', mapValue);
  return result + parts.text(6);
}

QString redacted(const QString& address, const Source& source) {
  return mapParts(address, [secrets = secretsOf(source)](const QString& part) {
    for (const auto& [key, value] : secrets) {
      if (part == value) return u"{tavlo:%1}"_qs.arg(key);
      if (percentDecoded(part) == value) return u"{tavlo:%1%}"_qs.arg(key);
    }
    return part;
  });
}

/// Scheme, host and port; invalid where two readers of the address might see different hosts.
QUrl serverOf(const QString& address) {
  static const Pattern server(uR"(^([a-zA-Z]+://)(?:[^/?#\\@]*@)?([^/?#\\@]+)(?:[/?]|$))");
  const Match found = server.match(address);
  return found ? QUrl(found.text(1) + found.text(2)) : QUrl();
}

bool liesOnServerOf(const QString& address, const Source& source) {
  return serverOf(address).isValid() && serverOf(address) == serverOf(source.url);
}

/// A stream on the network. This machine counts only where the household has a source on it.
bool isSharedStream(const QString& address, const QList<Source>& sources) {
  if (!Address::isStream(address)) return false;
  const Match parts = addressParts(address);
  const QString host = QUrl(parts.text(1) + parts.text(3)).host();
  const bool isThisMachine = host == u"localhost" || host.endsWith(u".localhost") ||
                             InnerGuard::isThisMachine(QHostAddress(host));
  return !isThisMachine || StreamLink::isOfHousehold(address, sources);
}

const Pattern& placeholderPattern() {
  static const Pattern placeholder(uR"(\{tavlo:(user|pass|mac)(%?)\})");
  return placeholder;
}

/// Playlists and portals hand out addresses with logins that nobody has typed here.
bool showsUnknownLogin(const QString& address) {
  const QString unmarked = placeholderPattern().replaced(address, u"");
  return CredentialMarks::showsLogin(unmarked) || AppLog::scrub(unmarked) != unmarked;
}

} // namespace

QString StreamLink::tagOf(const Source& source) {
  const QStringList fields{"tavlo-src", sourceTypeName(source.type), source.url, source.user,
                           source.mac};
  return QString::fromLatin1(
      QCryptographicHash::hash(fields.join(u'|').toUtf8(), QCryptographicHash::Sha256)
          .toHex()
          .first(20));
}

bool StreamLink::holdsSecret(const QString& address, const QList<Source>& sources) {
  QStringList values;
  for (const Source& source : sources)
    for (const SourceSecret& secret : secretsOf(source)) values << secret.value;

  bool isPart = false;
  mapParts(address, [&](const QString& part) {
    isPart |= values.contains(part) || values.contains(percentDecoded(part));
    return part;
  });
  const Match parts = addressParts(address);
  const QString rest = percentDecoded(address.sliced(parts.start(4)));
  return isPart || std::ranges::any_of(values, [&](const QString& value) {
           return value.size() >= shortestSearchedSecret && rest.contains(value);
         });
}

std::optional<StreamLink> StreamLink::outgoing(const QString& address, const QList<Source>& sources,
                                               const Source* current) {
  if (!isSharedStream(address, sources)) return std::nullopt;
  QList<Source> candidates = sources;
  if (current) candidates.prepend(*current);

  const auto owner = std::ranges::find_if(
      candidates, [&](const Source& source) { return redacted(address, source) != address; });
  const auto neighbour = std::ranges::find_if(candidates, [&](const Source& source) {
    return current || hostOf(source.url) == hostOf(address);
  });
  StreamLink link{.address = address};
  if (owner != candidates.end())
    link = {tagOf(*owner), redacted(address, *owner)};
  else if (neighbour != candidates.end())
    link.tag = tagOf(*neighbour);
  if (holdsSecret(link.address, candidates) || showsUnknownLogin(link.address)) return std::nullopt;
  return link;
}

bool StreamLink::isOfHousehold(const QString& address, const QList<Source>& sources) {
  return std::ranges::any_of(sources,
                             [&](const Source& source) { return liesOnServerOf(address, source); });
}

const Source* StreamLink::sourceAmong(const QList<Source>& sources) const {
  const auto source = std::ranges::find(sources, tag, tagOf);
  return source == sources.end() ? nullptr : &*source;
}

std::optional<QString> StreamLink::incoming(const QList<Source>& sources) const {
  if (!isSharedStream(address, sources)) return std::nullopt;
  if (!placeholderPattern().test(address)) return address;

  const Source* source = sourceAmong(sources);
  // Every member of a room learns the tag, and could answer with a host of his own.
  if (!source || !liesOnServerOf(address, *source)) return std::nullopt;

  const QList<SourceSecret> secrets = secretsOf(*source);
  bool isComplete = true;
  const QString filled = placeholderPattern().replaced(address, [&](const Match& placeholder) {
    const auto secret = std::ranges::find(secrets, placeholder.text(1), &SourceSecret::key);
    isComplete &= secret != secrets.end();
    if (!isComplete) return QString();
    return placeholder.view(2).isEmpty() ? secret->value : Address::encoded(secret->value);
  });
  return isComplete ? std::optional(filled) : std::nullopt;
}
