#include "sources/source_input.h"

#include "base/pattern.h"

#include <QUrl>

namespace {

/// The last value of a parameter, whatever the letter case of its name.
QString parameter(const QUrl& link, QStringView name) {
  QString value;
  for (QString pair : link.query(QUrl::FullyEncoded).split(u'&')) {
    pair.replace(u'+', u' ');
    if (pair.section(u'=', 0, 0).compare(name, Qt::CaseInsensitive) == 0)
      value = QUrl::fromPercentEncoding(pair.section(u'=', 1).toUtf8());
  }
  return value;
}

QString serverOf(QUrl link) {
  if (link.port() == (link.scheme() == u"https" ? 443 : 80)) link.setPort(-1);
  QStringList path = link.path(QUrl::FullyEncoded).split(u'/', Qt::SkipEmptyParts);
  if (!path.isEmpty() && path.last().endsWith(u".php", Qt::CaseInsensitive)) path.removeLast();
  path.prepend(link.toString(QUrl::RemoveUserInfo | QUrl::RemovePath | QUrl::RemoveQuery |
                             QUrl::RemoveFragment));
  return path.join(u'/');
}

} // namespace

QString SourceInput::withScheme(const QString& text) {
  static const Pattern bareHost(uR"(^[\w.-]+(:\d+)?(/|$))");
  // "http//host", "http:/host", and "http://http://host" where one was pasted behind the other.
  static const Pattern scheme(uR"(^(?:https?[:/]+)*(https?)[:/]+(?=\w))", Pattern::IgnoreCase);
  const QString trimmed = scheme.replaced(text.trimmed(), u"$1://");
  return !trimmed.contains(u"://") && bareHost.test(trimmed) ? u"http://"_qs + trimmed : trimmed;
}

std::optional<SourceInput::XtreamLink> SourceInput::splitXtream(const QString& text) {
  const QUrl link(withScheme(text));
  if (!link.isValid() || link.host().isEmpty()) return std::nullopt;
  const XtreamLink parts{serverOf(link), parameter(link, u"username").trimmed(),
                         parameter(link, u"password")};
  if (parts.user.isEmpty() || parts.pass.isEmpty()) return std::nullopt;
  return parts;
}

QString SourceInput::defaultName(const QString& address) {
  static const Pattern query(uR"([?#][\s\S]*)");
  static const Pattern userInfo(uR"(^(\w+://)?[^/]*@)");
  static const Pattern scheme(u"^https?://");
  const QString plain = userInfo.replaced(query.replaced(withScheme(address), u""), u"$1");
  // Some providers put the login into the path, as in "/playlist/user/password/m3u_plus".
  const QUrl link(withScheme(plain));
  const bool pathMayHoldLogin = link.path().split(u'/', Qt::SkipEmptyParts).size() > 2;
  return pathMayHoldLogin ? link.authority() : scheme.replaced(plain, u"");
}
