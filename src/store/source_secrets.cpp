#include "store/source_secrets.h"

#include <QUrl>
#include <QUrlQuery>

QStringList secretsOf(const Source& source) {
  const QUrl url(source.url);
  QStringList secrets{source.user, source.pass, source.mac, url.userName(), url.password()};
  if (source.type != SourceType::m3u) return secrets;

  // Any piece of the link that is long enough may be its key, and comes back in its streams.
  constexpr qsizetype shortestKey = 9;
  const QString link = source.url.section(u'/', 3);
  if (link.size() >= shortestKey) secrets << link;
  for (const QString& folder : url.path().split(u'/'))
    if (const QString name = folder.section(u'.', 0, 0); name.size() >= shortestKey)
      secrets << name;
  static const QStringList logins{"username", "user", "u", "password", "pass", "p", "token", "key"};
  for (const auto& [name, value] : QUrlQuery(url).queryItems(QUrl::FullyDecoded))
    if (value.size() >= shortestKey || logins.contains(name.toLower())) secrets << value;
  return secrets;
}
