/*
 * Replaces logins in addresses with marks and puts them back. The constructors collect the secrets
 * of one or more sources in their various spellings, with a mark for each. `hide` swaps secrets
 * for marks and then, if there is a key, seals what may still hold a login; `fill` goes the other
 * way, unsealing first. `hideIn` and `fillIn` do this for the strings inside a JSON value.
 */
#include "store/credential_marks.h"

#include "base/address.h"
#include "base/pattern.h"
#include "store/storage/cipher.h"

#include <QUrl>

namespace {

constexpr QStringView markStart = u"{tavlo:";
constexpr QStringView sealStart = u"{tavlo:sealed=";
constexpr QByteArrayView sealLabel = "address";
constexpr auto sealAlphabet = QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals;

/// An address, or the query of one. Plain pictures are spared: a catalog has one for every title.
bool mayHoldALogin(const QString& text) {
  static const Pattern plainPicture(uR"(^https?://[^@?#]*\.(?:png|jpe?g|webp|gif|svg)$)",
                                    Pattern::IgnoreCase);
  static const Pattern address(uR"(://|[?&]\w+=)");
  return !plainPicture.test(text) && address.test(text);
}

/// The parts of an address that are a login, as they are written there.
QStringList loginIn(const QString& address) {
  // The last but one wants both letters and digits in at least 12 characters, so a long word or a
  // long number by itself isn't taken for a token.
  static const Pattern places[] = {
      Pattern(uR"(://([^/?#:@]*):?([^/?#]*)@)"),
      Pattern(uR"([?&](?:u|user|username|login)=([^&#]*))", Pattern::IgnoreCase),
      Pattern(uR"([?&](?:p|pw|pwd|pass|passwd|password)=([^&#]*))", Pattern::IgnoreCase),
      Pattern(uR"([?&](?:\w*token|\w*key|auth|secret|mac)=([^&#]*))", Pattern::IgnoreCase),
      Pattern(uR"(/(?:playlist|get|m3u|xmltv)/([^/?#]+)/([^/?#.]+)(?=[/?#.]|$))"),
      Pattern(uR"([^/]/((?=[A-Za-z]*\d)(?=\d*[A-Za-z])[A-Za-z\d]{12,})(?=[/?#.]|$))"),
      Pattern(uR"([|&](?:Cookie|Authorization)=([^&]*))", Pattern::IgnoreCase),
  };
  QStringList login;
  for (const Pattern& place : places)
    for (const Match& match : place.matches(address)) login << match.text(1) << match.text(2);
  // An empty text would be found everywhere, and "://anna@" gives an empty password.
  login.removeAll(QString());
  return login;
}

/// The ways in which clients and providers write a secret into an address.
QStringList spellings(const QString& secret) {
  // For "a b" these are "a%20b", "a+b" and, encoded twice, "a%2520b". Their places number the
  // marks in `addSource`, so another order would fill stored marks with the wrong spelling.
  const QString strict = QUrl::toPercentEncoding(secret);
  return {secret, Address::encoded(secret), strict, QString(strict).replace("%20", "+"),
          QUrl::toPercentEncoding(strict)};
}

/// "anna" is a secret in "/anna/" and in "%2Fanna%2F", but not in "savannah".
bool standsAlone(QStringView text, qsizetype from, qsizetype to) {
  // In "%2Fanna" the letter before is the end of an escape, which has its % three places back.
  const bool starts =
      from == 0 || !text[from - 1].isLetterOrNumber() || (from >= 3 && text[from - 3] == u'%');
  return starts && (to == text.size() || !text[to].isLetterOrNumber());
}

// Keeps a secret such as "user" from being found inside the mark "{tavlo:user}".
bool liesInMark(QStringView text, qsizetype at) {
  const qsizetype start = text.lastIndexOf(markStart, at);
  return start >= 0 && text.indexOf(u'}', start) >= at;
}

// Keys of objects stay as they are, and strings with neither "/" nor "=" are left out.
template <class Change> void changeAddresses(Json& value, const Change& change) {
  if (value.is_structured()) {
    for (Json& inner : value) changeAddresses(inner, change);
  } else if (value.is_string() &&
             value.get_ref<const std::string&>().find_first_of("/=") != std::string::npos) {
    value = change(json::text(value));
  }
}

} // namespace

CredentialMarks::CredentialMarks(const Source& source) { addSource(source, {}); }

// The source's id in the mark keeps sources apart: "{tavlo:pass@7}" isn't filled with the password
// of source 8.
CredentialMarks::CredentialMarks(const QList<Source>& sources) {
  for (const Source& source : sources) addSource(source, u'@' + source.id);
}

void CredentialMarks::addSource(const Source& source, const QString& owner) {
  if (!source.addressKey.isEmpty()) _keys << source.addressKey;
  const auto add = [&](const QString& name, const QStringList& texts) {
    for (qsizetype way = 0; way < texts.size(); ++way) {
      // The first spelling gives "{tavlo:pass}", the second "{tavlo:pass-1}"; an empty one is
      // skipped without moving the numbers.
      const QString suffix = way == 0 ? QString() : u'-' + QString::number(way);
      if (!texts[way].isEmpty())
        _secrets << Secret{texts[way], markStart.toString() + name + suffix + owner + u'}'};
    }
  };
  add(u"pass"_qs, spellings(source.pass));
  add(u"user"_qs, spellings(source.user));
  add(u"pathpass"_qs, {Address::inPath(source.pass)});
  add(u"pathuser"_qs, {Address::inPath(source.user)});
  add(u"mac"_qs, spellings(source.mac) << source.mac.toLower() << source.mac.toUpper());
  int count = 0;
  for (const QString& written : loginIn(source.url))
    add(u"login"_qs + QString::number(++count),
        spellings(QUrl::fromPercentEncoding(written.toUtf8())) << written);
  // Longest first, or "anna" would be replaced inside "anna-2" and leave the rest in view.
  std::ranges::stable_sort(_secrets, std::greater(),
                           [](const Secret& secret) { return secret.text.size(); });
}

QString CredentialMarks::hide(QString text) const {
  if (text.startsWith(sealStart)) return text;
  QStringView previous;
  for (const auto& [secret, mark] : _secrets) {
    if (std::exchange(previous, secret) == secret) continue; // most spellings are alike
    for (qsizetype at = text.indexOf(secret); at >= 0; at = text.indexOf(secret, at + 1))
      if (standsAlone(text, at, at + secret.size()) && !liesInMark(text, at))
        text.replace(at, secret.size(), mark);
  }
  // Marks are sealed along with the address, so `fill` gives it the source's present login after
  // opening.
  return !_keys.isEmpty() && mayHoldALogin(text) ? sealed(text) : text;
}

QString CredentialMarks::fill(QString text) const {
  if (text.startsWith(sealStart)) text = unsealed(text);
  for (qsizetype at = text.indexOf(markStart); at >= 0; at = text.indexOf(markStart, at + 1)) {
    const auto found = std::ranges::find_if(_secrets, [&](const Secret& secret) {
      return QStringView(text).sliced(at).startsWith(secret.mark);
    });
    if (found == _secrets.end()) continue;
    text.replace(at, found->mark.size(), found->text);
    // Goes on behind the filled text, so a login that looks like a mark isn't filled in turn.
    at += found->text.size() - 1;
  }
  return text;
}

/// Empty when sealing fails: the address is lost rather than shown.
QString CredentialMarks::sealed(const QString& text) const {
  const auto bytes = Cipher::sealRepeatably(_keys.first(), sealLabel, text.toUtf8());
  if (!bytes) return {};
  return sealStart.toString() + QString::fromLatin1(bytes->toBase64(sealAlphabet)) + u'}';
}

/// Stays as it is when no key fits.
QString CredentialMarks::unsealed(const QString& text) const {
  const QByteArray bytes =
      QByteArray::fromBase64(text.chopped(1).mid(sealStart.size()).toLatin1(), sealAlphabet);
  // Sealing takes the first key, but with several sources the address may have been sealed with
  // another's.
  for (const QByteArray& key : _keys)
    if (const auto plain = Cipher::open(key, sealLabel, bytes)) return QString::fromUtf8(*plain);
  return text;
}

Json CredentialMarks::hideIn(Json value) const {
  changeAddresses(value, [this](QString text) { return hide(text); });
  return value;
}

Json CredentialMarks::fillIn(Json value) const {
  changeAddresses(value, [this](QString text) { return fill(text); });
  return value;
}

bool CredentialMarks::showsLogin(const QString& address) {
  static const Pattern mark(uR"(\{tavlo:[^}]*\})");
  // Marks are cut out first, as "password={tavlo:pass}" would itself pass for a login.
  return !loginIn(mark.replaced(address, u"")).isEmpty();
}
