#include "media/html_entities.h"

#include "base/charset.h"
#include "base/pattern.h"

#include <QHash>

namespace {

/// Pages written for Windows number the signs of its own charset.
QString numberedEntity(QStringView number) {
  char32_t code = number.front().isDigit() ? number.toUInt() : number.sliced(1).toUInt(nullptr, 16);
  if (code == u'\t' || code == u'\n' || code == u'\r') return u" "_qs;
  if (code <= 0xff) code = fromLatin1(QByteArray(1, char(code))).front().unicode();
  return code <= QChar::LastValidCodePoint && QChar::isPrint(code) ? QString::fromUcs4(&code, 1)
                                                                   : QString();
}

QString namedEntity(QStringView name) {
  static const QHash<QStringView, QChar> signs{
      {u"amp", u'&'},    {u"lt", u'<'},    {u"gt", u'>'},     {u"quot", u'"'},   {u"apos", u'\''},
      {u"nbsp", u' '},   {u"lsquo", u'‘'}, {u"rsquo", u'’'},  {u"ldquo", u'“'},  {u"rdquo", u'”'},
      {u"laquo", u'«'},  {u"raquo", u'»'}, {u"ndash", u'–'},  {u"mdash", u'—'},  {u"hellip", u'…'},
      {u"deg", u'°'},    {u"iexcl", u'¡'}, {u"iquest", u'¿'}, {u"szlig", u'ß'},  {u"middot", u'·'},
      {u"aelig", u'æ'},  {u"AElig", u'Æ'}, {u"oelig", u'œ'},  {u"OElig", u'Œ'},  {u"oslash", u'ø'},
      {u"Oslash", u'Ø'}, {u"bdquo", u'„'}, {u"sbquo", u'‚'},  {u"lsaquo", u'‹'}, {u"rsaquo", u'›'},
      {u"ordf", u'ª'},   {u"ordm", u'º'},  {u"euro", u'€'},   {u"bull", u'•'},   {u"times", u'×'},
      {u"copy", u'©'},   {u"reg", u'®'},   {u"trade", u'™'}};
  static const QHash<QStringView, QChar> accents{
      {u"grave", u'\u0300'}, {u"acute", u'\u0301'}, {u"circ", u'\u0302'},  {u"tilde", u'\u0303'},
      {u"uml", u'\u0308'},   {u"ring", u'\u030a'},  {u"caron", u'\u030c'}, {u"cedil", u'\u0327'}};
  if (signs.contains(name)) return signs.value(name);
  if (!accents.contains(name.sliced(1))) return {};
  const QString letter = (QString(name.front()) + accents.value(name.sliced(1)))
                             .normalized(QString::NormalizationForm_C);
  return letter.size() == 1 ? letter : QString();
}

} // namespace

QString withoutEntities(QString name) {
  if (!name.contains(u'&')) return name;
  // Some names have been escaped more than once on their way.
  static const Pattern entity(uR"(&(?:amp;)*(?:#(\d{1,7}|[xX][\da-fA-F]{1,6})|([A-Za-z]{2,6}));)");
  QString plain;
  qsizetype done = 0;
  for (const Match& found : entity.matches(name)) {
    QString meant =
        found.view(1).isEmpty() ? namedEntity(found.view(2)) : numberedEntity(found.view(1));
    if (meant.isEmpty()) meant = found.text().replace(u"&amp;"_qs, u"&"_qs);
    plain += name.sliced(done, found.start() - done) + meant;
    done = found.end();
  }
  return plain + name.sliced(done);
}
