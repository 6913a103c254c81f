#pragma once

#include <QList>
#include <QString>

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

using Query = QList<std::pair<QString, QString>>;
/// `base?a=1&b=2`, in the given order, encoded.
QString withQuery(const QString& base, const Query& query);

} // namespace Address
