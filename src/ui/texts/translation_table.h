#pragma once

#include <QHash>
#include <QString>
#include <QStringList>

#include <optional>
#include <vector>

/// The translations of English sentences into one language.
/// A sentence with placeholders ("%1 min left") also translates texts whose values are already
/// filled in ("5 min left").
class TranslationTable {
public:
  explicit TranslationTable(QHash<QString, QString> sentences);

  /// Reads a JSON object of English sentences and their translations; empty when it can't be read.
  static TranslationTable read(const QString& file);

  /// The whole sentence when the table has it, else the template with the most text of its own
  /// that fits.
  std::optional<QString> translate(const QString& english);

private:
  /// An English sentence cut at its placeholders: one literal more than there are numbers.
  struct Template {
    QStringList literals;
    QString numbers;
    QString translated;
    qsizetype weight = 0;

    static Template compile(const QString& english, const QString& translated);
    std::optional<QString> fill(QStringView text) const;
  };

  QHash<QString, QString> _sentences;
  std::vector<Template> _templates;
  QHash<QString, std::optional<QString>> _memo;
};
