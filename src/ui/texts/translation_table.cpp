#include "ui/texts/translation_table.h"

#include <QFile>
#include <QJsonDocument>
#include <QJsonObject>

#include <algorithm>

namespace {

/// A template with less text of its own would fit nearly anything.
constexpr qsizetype leastWeight = 3;
constexpr qsizetype memoLimit = 512;

bool isPlaceholderAt(QStringView text, qsizetype at) {
  return text[at] == u'%' && at + 1 < text.size() && text[at + 1].isDigit();
}

} // namespace

TranslationTable::Template TranslationTable::Template::compile(const QString& english,
                                                               const QString& translated) {
  Template result{.literals = {QString()}, .numbers = {}, .translated = translated};
  for (qsizetype at = 0; at < english.size(); ++at) {
    if (isPlaceholderAt(english, at)) {
      result.numbers += english[++at];
      result.literals += QString();
    } else {
      result.literals.last() += english[at];
    }
  }
  for (const auto& literal : std::as_const(result.literals))
    result.weight += literal.trimmed().size();
  return result;
}

std::optional<QString> TranslationTable::Template::fill(QStringView text) const {
  if (!text.startsWith(literals.first())) return std::nullopt;
  text = text.sliced(literals.first().size());
  if (!text.endsWith(literals.last())) return std::nullopt;
  text.chop(literals.last().size());

  // Each value is as short as possible; the last one takes the rest.
  QHash<QChar, QStringView> values;
  for (qsizetype i = 1; i < numbers.size(); ++i) {
    const auto end = text.indexOf(literals[i]);
    if (end < 0) return std::nullopt;
    values[numbers[i - 1]] = text.first(end);
    text = text.sliced(end + literals[i].size());
  }
  values[numbers.back()] = text;

  QString result;
  for (qsizetype at = 0; at < translated.size(); ++at) {
    if (isPlaceholderAt(translated, at) && values.contains(translated[at + 1]))
      result += values[translated[++at]];
    else
      result += translated[at];
  }
  return result;
}

TranslationTable::TranslationTable(QHash<QString, QString> sentences)
    : _sentences(std::move(sentences)) {
  for (auto entry = _sentences.cbegin(); entry != _sentences.cend(); ++entry) {
    if (!entry.key().contains(u'%')) continue;
    auto compiled = Template::compile(entry.key(), entry.value());
    if (!compiled.numbers.isEmpty() && compiled.weight >= leastWeight)
      _templates.push_back(std::move(compiled));
  }
  std::ranges::sort(_templates, [](const Template& a, const Template& b) {
    return a.weight != b.weight ? a.weight > b.weight : a.translated < b.translated;
  });
}

TranslationTable TranslationTable::read(const QString& file) {
  QHash<QString, QString> sentences;
  if (QFile source(file); source.open(QIODevice::ReadOnly)) {
    const auto entries = QJsonDocument::fromJson(source.readAll()).object();
    for (auto entry = entries.begin(); entry != entries.end(); ++entry)
      sentences.insert(entry.key(), entry.value().toString());
  }
  return TranslationTable(std::move(sentences));
}

std::optional<QString> TranslationTable::translate(const QString& english) {
  if (const auto whole = _sentences.constFind(english); whole != _sentences.cend()) return *whole;
  if (const auto known = _memo.constFind(english); known != _memo.cend()) return *known;

  std::optional<QString> result;
  for (auto next = _templates.cbegin(); !result && next != _templates.cend(); ++next)
    result = next->fill(english);
  if (_memo.size() >= memoLimit) _memo.clear();
  _memo.insert(english, result);
  return result;
}
