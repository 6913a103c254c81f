#pragma once

#include "base/json.h"

#include <QByteArray>
#include <QString>
#include <QVarLengthArray>

#include <initializer_list>
#include <span>
#include <string_view>

/// A provider's own fields of one item: an ordered JSON object.
///
/// It is kept as one shared block of compact JSON text, because a catalog holds a hundred thousand
/// of them: a copy costs nothing, and it goes into and out of the database as it stands. A look-up
/// walks the members. A member that is null counts as absent.
class RawFields {
public:
  RawFields() = default;
  /// Anything but an object gives no fields.
  RawFields(const Json& object); // NOLINT(google-explicit-constructor)
  /// Takes over what `toText` gave earlier. Damaged text reads as the members before the damage.
  static RawFields fromText(QByteArray compactObject);

  bool isEmpty() const { return _text.isEmpty(); }
  bool has(std::string_view key) const { return !find(key).empty(); }
  /// The member's text form; empty when it is absent.
  QString text(std::string_view key) const;
  /// The text form of the first of these members that is present, even when that is empty.
  QString firstText(std::initializer_list<std::string_view> keys,
                    const QString& fallback = {}) const;
  /// The member itself; null when it is absent.
  Json value(std::string_view key) const;

  /// Replaces the member in its place, or appends it.
  void set(std::string_view key, const Json& value);
  void setText(std::string_view key, QStringView value);
  void remove(std::initializer_list<std::string_view> keys);
  void keepOnly(std::span<const std::string_view> keys);

  Json toJson() const;
  /// The object as compact JSON in UTF-8; empty when there are no fields.
  const QByteArray& toText() const { return _text; }

  bool operator==(const RawFields&) const = default;

  /// For many look-ups in the same fields, which must outlive it: the members are walked once.
  class Index {
  public:
    explicit Index(const RawFields& fields);
    QString firstText(std::initializer_list<std::string_view> keys,
                      const QString& fallback = {}) const;

  private:
    QVarLengthArray<std::pair<std::string_view, std::string_view>, 32> _values;
  };

private:
  /// The member's value as JSON text; empty when it is absent or null.
  std::string_view find(std::string_view key) const;
  void setEncoded(std::string_view key, std::string_view value);

  QByteArray _text;
};

/// Appends `text` as a JSON string, with its quotes.
void appendJsonString(std::string& out, std::string_view utf8);
void appendJsonString(std::string& out, QStringView text);
