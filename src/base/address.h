#pragma once

#include <QByteArray>
#include <QList>
#include <QStringList>

namespace Address {

/// http or https.
bool isHttp(QStringView address);
/// A network scheme that the engine may be given: never a local file or a pseudo-protocol.
bool isStream(QStringView address);
/// Percent-encodes all but letters, digits and `-_.!~*'()`.
QString encoded(const QString& component);
/// Escapes only what would end a segment of a path, or be taken for an escape: panels want all else
/// as it stands.
QString inPath(QString segment);

/// The headers that a stream's server wants to see. Playlists write them behind the address, and so
/// they are kept, stored and handed on with it as one text: "http://h/1.ts|User-Agent=A&Referer=B".
/// `HttpStream` and `EnginePlayer` send them; whoever looks at the address itself takes `bare`.
using Headers = QList<std::pair<QByteArray, QByteArray>>;
QString bare(const QString& address);
/// Only those that a player may send. They come from outside: none holds a control character.
Headers headersOf(const QString& address);
/// In place of those that it has. Of two with one name, the later one counts.
QString withHeaders(const QString& address, const Headers& headers);

/// Those of http in a list like "http://a/1, http://b/2". One may hold commas itself.
QStringList listed(const QString& addresses);

using Query = QList<std::pair<QString, QString>>;
/// `base?a=1&b=2`, in the given order, encoded.
QString withQuery(const QString& base, const Query& query);

} // namespace Address
