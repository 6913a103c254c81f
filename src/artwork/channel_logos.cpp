/*
 * Finds a logo for a TV channel, or what to draw without one. `candidate` chooses between the
 * provider's cover and an address that `guess` derives from the channel's name and country.
 * Whoever loads the picture reports failures to `noteFailed`, and they steer the next choice; they
 * are kept until the program ends. `initials` and `ground` need nothing but the name.
 */
#include "artwork/channel_logos.h"

#include "base/address.h"
#include "base/endpoints.h"
#include "media/channel_country.h"

#include <QHash>
#include <algorithm>

namespace {

/// With whether each may return: its server was merely out of reach.
QHash<QString, bool>& failedAddresses() {
  static QHash<QString, bool> addresses;
  return addresses;
}

QString folderOf(const QString& country) {
  static const QHash<QString, QString> folders{
      {"FR", "france"},  {"UK", "united-kingdom"}, {"US", "united-states"}, {"ES", "spain"},
      {"DE", "germany"}, {"IT", "italy"},          {"BE", "belgium"},       {"CH", "switzerland"},
      {"CA", "canada"},  {"PT", "portugal"},       {"NL", "netherlands"},   {"TR", "turkey"},
      {"PL", "poland"},  {"AT", "austria"},        {"IE", "ireland"},       {"GR", "greece"},
      {"SE", "sweden"},  {"NO", "norway"},         {"DK", "denmark"},       {"FI", "finland"},
      {"RO", "romania"}, {"BR", "brazil"},         {"MX", "mexico"},        {"IN", "india"}};
  return folders.value(country);
}

bool isDigit(QChar c) { return c >= u'0' && c <= u'9'; }

bool isAsciiLetterOrDigit(QChar c) { return c.unicode() < 0x80 && c.isLetterOrNumber(); }

bool isLatinLetterOrDigit(QChar c) { return isAsciiLetterOrDigit(c) || (c >= u'À' && c <= u'ÿ'); }

/// "M6 Boutique & Co+" gives "m6-boutique-and-co-plus".
QString slugOf(const QString& name) {
  // The two strings belong together by position, so a letter added to one needs its partner at the
  // same place in the other.
  constexpr QStringView accented = u"àâäáçéèêëîïíôöóùûüúñ";
  constexpr QStringView plain = u"aaaaceeeeiiiooouuuun";
  // Both signs become words before the loop, which would turn them into spaces: "Canal+" gives
  // "canal-plus", not "canal".
  auto slug = name.toLower().replace(u'+', u" plus "_qs).replace(u'&', u" and "_qs);
  for (auto& c : slug) {
    if (const auto at = accented.indexOf(c); at >= 0) c = plain[at];
    if (!isAsciiLetterOrDigit(c)) c = u' ';
  }
  // `simplified` trims the ends and joins runs of spaces, so the slug has no double hyphen and
  // none at its ends.
  return slug.simplified().replace(u' ', u'-');
}

QStringList wordsOf(QString name) {
  std::ranges::replace_if(name, [](QChar c) { return QStringView(u"-_/.").contains(c); }, u' ');
  auto words = name.simplified().split(u' ');
  // Drops words made of signs alone, such as a lone "|". A name without any Latin letter or digit
  // leaves no words at all.
  words.removeIf(
      [](const QString& word) { return std::ranges::none_of(word, isLatinLetterOrDigit); });
  return words;
}

} // namespace

QString ChannelLogos::guess(const QString& name) {
  const auto host = Endpoints::get().logos;
  if (host.isEmpty()) return {};
  const auto country = ChannelCountry::of(name);
  const auto folder = folderOf(country);
  // A country that isn't in the table has no folder, and then no guess is made.
  const auto slug = folder.isEmpty() ? QString() : slugOf(ChannelCountry::bareName(name));
  if (slug.isEmpty()) return {};
  // For the country FR and the bare name "M6 Boutique" the path ends in
  // `france/m6-boutique-fr.png`.
  return u"%1/gh/tv-logo/tv-logos@main/countries/%2/%3-%4.png"_qs.arg(host, folder, slug,
                                                                      country.toLower());
}

QString ChannelLogos::candidate(const QString& name, const QString& cover) {
  // The usual case, settled without working out a guess.
  if (Address::isHttp(cover) && !failedAddresses().contains(cover)) return cover;
  QStringList addresses{Address::isHttp(cover) ? cover : QString(), guess(name)};
  addresses.removeAll(QString());
  // An address that hasn't failed wins over one that has. If the cover's server was out of reach,
  // the guess gets its turn; if that fails for good, the loop below returns to the cover.
  for (const QString& address : std::as_const(addresses))
    if (!failedAddresses().contains(address)) return address;
  for (const QString& address : std::as_const(addresses))
    if (failedAddresses().value(address)) return address; // the picture goes on trying
  return {};
}

void ChannelLogos::noteFailed(const QString& address, bool mayReturn) {
  // A later report on the same address replaces the earlier one, so the last failure decides
  // whether it may return.
  failedAddresses().insert(address, mayReturn);
}

QString ChannelLogos::initials(const QString& name) {
  auto words = wordsOf(ChannelCountry::bareName(name));
  QString initials;
  // A single word stays whole up to four characters and is otherwise cut to three: "Arte" gives
  // "ARTE", "Canal+" gives "CAN".
  if (words.size() == 1) {
    initials =
        words.first().removeIf([](QChar c) { return !isLatinLetterOrDigit(c) && c != u'+'; });
    if (initials.size() > 4) initials.truncate(3);
  } else {
    // At most three words count, and numbers stay whole: "France 24" gives "F24". A character
    // outside the basic plane takes two units, and half of it would be no valid text. Without
    // words the result is empty.
    for (const auto& word : words.mid(0, 3))
      initials +=
          std::ranges::all_of(word, isDigit) ? word : word.left(word[0].isHighSurrogate() ? 2 : 1);
  }
  return initials.toUpper();
}

QColor ChannelLogos::ground(const QString& name) {
  // Not `qHash`, which differs between machines.
  const int hue = qChecksum(name.toUtf8()) % 360;
  // The hue runs from 0 to 359, so the quotient stays below 1, within the range that `fromHslF`
  // takes. Saturation and lightness are fixed, so grounds differ in hue alone.
  return QColor::fromHslF(float(hue) / 360, 0.35F, 0.28F);
}
