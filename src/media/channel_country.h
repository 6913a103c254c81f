#pragma once

#include <QList>
#include <QString>
#include <QStringList>

#include <functional>

/// Reads the country tag in front of a channel's name: "FR| TF1 HD", "[UK] BBC One".
class ChannelCountry {
public:
  struct Count {
    QString code;
    int count = 0;
    bool operator==(const Count&) const = default;
  };
  /// Gives an English text in the language of the interface.
  using Translator = std::function<QString(const QString& english)>;

  /// Two or three capitals; empty when the name has no country tag.
  static QString of(const QString& name);
  /// The name without its tag, brackets, quality words and bars.
  static QString bareName(const QString& name);
  /// It is no channel, but heads a group of them in the provider's list: "##### Sport #####".
  static bool isHeading(const QString& name);
  /// The codes that are not empty: the most frequent first, equals in alphabetical order.
  static QList<Count> tally(const QStringList& codes);
  /// "Germany (DE)"; the code alone when it is unknown.
  static QString label(const QString& code, bool french, const Translator& translate = {});
};
