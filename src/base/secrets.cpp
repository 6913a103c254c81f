/*
 * Keeps one list for the whole process of values to hide, behind a mutex, and puts three asterisks
 * in their place in a text. Each value is stored together with its encoded spellings, so masking
 * is a plain search.
 */
#include "base/secrets.h"

#include "base/address.h"

#include <QUrl>
#include <mutex>

namespace {

constexpr qsizetype shortestSecret = 3;
constexpr qsizetype shortestWithinWords = 6;

struct KnownSecrets {
  std::mutex mutex;
  QStringList values; ///< the longest first, since one may hold another
};

/// Never destroyed: threads log until the process ends.
KnownSecrets& knownSecrets() {
  static auto* const known = new KnownSecrets;
  return *known;
}

bool standsAlone(const QString& text, qsizetype at, qsizetype length) {
  const auto isWordAt = [&](qsizetype i) {
    return i >= 0 && i < text.size() && text[i].isLetterOrNumber();
  };
  return !isWordAt(at - 1) && !isWordAt(at + length);
}

} // namespace

void Secrets::remember(const QStringList& values) {
  KnownSecrets& known = knownSecrets();
  const std::scoped_lock lock(known.mutex);
  for (const QString& value : values)
    if (value.size() >= shortestSecret)
      known.values << value << QString::fromLatin1(QUrl::toPercentEncoding(value))
                   << Address::inPath(value);
  known.values.removeDuplicates();
  // With "secret" and "secret-word" both known, masking the shorter first would leave "***-word"
  // behind.
  std::ranges::sort(known.values, std::greater(), &QString::size);
}

QString Secrets::masked(QString text) {
  KnownSecrets& known = knownSecrets();
  const std::scoped_lock lock(known.mutex);
  for (const QString& value : std::as_const(known.values))
    for (qsizetype at = text.indexOf(value); at >= 0;) {
      const bool masks = value.size() >= shortestWithinWords || standsAlone(text, at, value.size());
      if (masks) text.replace(at, value.size(), u"***"_qs);
      // Goes on behind the mask, or one character further if nothing was masked: for "abc" in
      // "xabc abc" the hit at 1 is part of a word, the one at 5 is masked.
      at = text.indexOf(value, at + (masks ? 3 : 1));
    }
  return text;
}
