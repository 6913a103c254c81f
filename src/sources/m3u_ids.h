#pragma once

#include "base/result.h"

#include <QCryptographicHash>
#include <QHash>
#include <QList>
#include <QSet>

#include <array>
#include <optional>
#include <vector>

/// The ids of a playlist's entries over time. An entry's id is made of the address at which it was
/// first seen, and the household keeps favourites, places and all else by it. Many playlists give
/// every address a new token at each fetch: what is gone under its address is then the entry of the
/// same name, group and guide id, and goes on under its id. Of several such it is the one that has
/// kept a part of the address which no other has; where there is none, nobody can tell.
/// On a day when the addresses are other entries' than before, all go by name, and by their order.
class M3uIds {
public:
  /// Numbers for the last parts of an address; 0 for none.
  using Parts = std::array<quint32, 8>;
  /// What an entry is known by.
  struct Mark {
    quint64 address = 0;  ///< the number in the id that its address alone would give
    quint64 likeness = 0; ///< made of name, group and guide id
    Parts parts{};
    bool operator==(const Mark&) const = default;
  };
  /// Of 56 bits: what an id is made of. `md5` is used again and again, since a new one is costly.
  static quint64 numberOf(const QString& text, QCryptographicHash& md5);
  static quint64 likenessOf(std::initializer_list<QStringView> texts);
  static Parts partsOf(QStringView address);
  /// "m3u_" and 14 hexadecimal digits.
  static QString textOf(quint64 number);
  static std::optional<quint64> numberIn(const QString& id);
  /// An episode's id stands behind its series' and "_".
  static QString episodeIdOf(const QString& entryId) { return entryId.section(u'_', -1); }

  /// Of today's entries, and of those that are gone.
  QSet<quint64> ids() const;
  /// Notes the entries of today, in the playlist's order. Gives, by the address's number, the ids
  /// that are others than that.
  QHash<quint64, quint64> update(const QList<Mark>& today);

  // These block. A file that is missing or damaged knows nothing.

  static M3uIds read(const QString& path);
  /// Only if something has changed.
  Result<> write(const QString& path);

private:
  struct Row {
    quint64 id = 0;
    Mark mark;
    bool operator==(const Row&) const = default;
  };

  /// Entries of one likeness, by their places.
  struct Alike {
    std::vector<size_t> strangers; ///< of today, at new addresses
    std::vector<size_t> gone;      ///< of before
    std::vector<size_t> others;    ///< of before, that are where they were
  };

  /// A stranger and who it was before.
  std::vector<std::pair<size_t, size_t>> pairsAmong(const Alike& alike,
                                                    const std::vector<Row>& before) const;
  void recognize(const std::vector<size_t>& strangers, const std::vector<Row>& before,
                 std::vector<bool>& isHere);

  std::vector<Row> _rows; ///< today's entries first, then those that are gone, the latest first
  bool _isChanged = false;
};
