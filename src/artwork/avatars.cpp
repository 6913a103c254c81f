/*
 * Decides how a profile is pictured. An avatar text is first matched against the built-in choices,
 * which are drawn from the program's resources; another web address is used as it is, and anything
 * else yields no picture. For that last case there are letters and a background colour.
 */
#include "artwork/avatars.h"

#include "base/address.h"
#include "base/endpoints.h"
#include "store/profile.h"

#include <QTextBoundaryFinder>

QString ProfileAvatarChoice::address() const {
  return Endpoints::get().site + u"/avatars/"_qs + filename();
}

const QList<ProfileAvatarChoice>& ProfileAvatarChoice::builtIn() {
  // Built once and kept, so the pointers that `find` returns stay valid. The id is the label in
  // lower case: "Milo" gives `milo` and the file `tavlo-v1-milo.png`.
  static const auto all = [] {
    QList<ProfileAvatarChoice> choices;
    for (const QString label :
         {"Milo",     "Nova",     "Rio",   "Orbit", "Luna",  "Kai",   "Miso",   "Pepper",
          "Biscotte", "Noisette", "Poppy", "Teddy", "Bao",   "Olive", "Archie", "Koda",
          "Aya",      "Sacha",    "Ines",  "Idris", "Pixel", "Cosmo", "Azur",   "Prune"})
      choices.append({label.toLower(), label});
    return choices;
  }();
  return all;
}

const ProfileAvatarChoice* ProfileAvatarChoice::find(const QString& avatar) {
  // Only the end of an address is compared, so a stored one is still recognised when the site's
  // host has changed.
  for (const auto& choice : builtIn())
    if (avatar == choice.id || avatar.endsWith(u"/avatars/"_qs + choice.filename())) return &choice;
  return nullptr;
}

QVariantList Avatars::builtIn() {
  QVariantList choices;
  for (const auto& choice : ProfileAvatarChoice::builtIn()) choices << QVariant::fromValue(choice);
  return choices;
}

QString Avatars::picture(const QString& avatar) {
  if (const auto* choice = ProfileAvatarChoice::find(avatar))
    return u"qrc:/assets/avatars/%1.svg"_qs.arg(choice->id);
  return Address::isHttp(avatar) ? avatar : QString();
}

QString Avatars::letters(const QString& name, const QString& icon) {
  if (!icon.isEmpty()) return icon;
  const auto bare = name.trimmed();
  if (bare.isEmpty()) return u"?"_qs;
  // Takes a whole grapheme and not one `QChar`, or an emoji, or a letter with a separate accent,
  // would be cut apart. The text isn't empty here, so there is a boundary to find.
  return bare.first(QTextBoundaryFinder(QTextBoundaryFinder::Grapheme, bare).toNextBoundary())
      .toUpper();
}

QColor Avatars::ground(const QString& name, const QString& color) {
  return QColor::fromRgba(Profile{.name = name, .color = color}.colorValue());
}
