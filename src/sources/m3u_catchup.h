#pragma once

#include "base/json.h"

#include <QDateTime>
#include <QList>

/// The `name="value"` pairs of one playlist line. They look into the playlist's text.
class M3uAttributes {
public:
  /// A later value replaces an earlier one of the same name.
  void set(QStringView name, QStringView value) { _pairs.append({name, value}); }
  std::optional<QStringView> find(QStringView name) const;
  QStringView value(QStringView name) const { return find(name).value_or(QStringView()); }
  void clear() { _pairs.clear(); }

private:
  QList<std::pair<QStringView, QStringView>> _pairs;
};

/// The address of a past programme of a playlist's channel.
namespace M3uCatchup {

/// An object with "catchup" and, where given, "catchup-source" and "catchup-days"; an empty one for
/// a channel without archive, or whose archive has no address. What the entry doesn't say, the
/// playlist's header does.
Json fieldsOf(const M3uAttributes& entry, const M3uAttributes& header, const QString& stream);

/// None when the mode is unknown or lacks what it needs.
std::optional<QString> urlFor(const QString& stream, const Json& fields, const QDateTime& start,
                              const QDateTime& end);

} // namespace M3uCatchup
