/*
 * Records which bytes of which files lie on the disk, and works out what is still to be fetched. A
 * PieceSet maps each piece's first byte to its file and length; the PieceStore keeps the sets in
 * order of use, the latest at the back. Sets are shared, so one that is dropped lives on for
 * whoever still holds it.
 */
#include "relay/worker/piece_store.h"

#include "base/random_token.h"

#include <QFile>
#include <algorithm>

namespace {

constexpr qint64 smallestDownload = 64 * 1024;

} // namespace

StoredTitle PieceSet::view() const {
  StoredTitle title{.url = url, .total = total, .refused = refused};
  for (const auto& [from, piece] : pieces) title.pieces.append({from, from + piece.bytes});
  return title;
}

// Steps back from the first piece beyond `position` to the last that begins at or before it, which
// may end too early.
std::optional<ByteSpan> PieceSet::pieceAt(qint64 position) const {
  const auto later = pieces.upper_bound(position);
  if (later == pieces.begin()) return std::nullopt;
  const auto& [from, piece] = *std::prev(later);
  if (position >= from + piece.bytes) return std::nullopt;
  return ByteSpan{from, from + piece.bytes};
}

std::optional<qint64> PieceSet::nextPieceAfter(qint64 position) const {
  const auto later = pieces.upper_bound(position);
  return later == pieces.end() ? std::nullopt : std::optional(later->first);
}

// With 0-1 and 3-4 MiB stored, 9 MiB from 512 KiB on give the hole 1-3 MiB. A hole that a next
// piece closes counts however small it is; the least size applies to open ones. If all is stored
// the length is 0 or less, so there is none.
std::optional<ByteSpan> PieceSet::firstHole(qint64 from, qint64 most) const {
  const ByteSpan hole{from + view().coveredFrom(from), from + most};
  if (total && hole.from >= *total) return std::nullopt;
  if (const auto next = nextPieceAfter(hole.from); next && *next <= hole.end)
    return ByteSpan{hole.from, *next};
  return hole.length() < smallestDownload ? std::nullopt : std::optional(hole);
}

// A piece must begin at `from`, or `at` throws. Only the record shrinks; the file is left as it is
// until nothing remains.
void PieceSet::shorten(qint64 from, qint64 bytes) {
  Piece& piece = pieces.at(from);
  piece.bytes = bytes;
  if (bytes > 0) return;
  QFile::remove(piece.path);
  pieces.erase(from);
}

void PieceSet::dropOutside(const QList<ByteSpan>& wanted) {
  // Goes through the copy that `view` makes, because `shorten` erases from the map.
  for (const ByteSpan& piece : view().pieces)
    if (std::ranges::none_of(wanted, [&](const ByteSpan& span) { return span.overlaps(piece); }))
      shorten(piece.from, 0);
}

std::shared_ptr<PieceSet> PieceStore::byUrl(const QString& url) const {
  const auto found = std::ranges::find(_sets, url, &PieceSet::url);
  return found == _sets.end() ? nullptr : *found;
}

std::shared_ptr<PieceSet> PieceStore::byToken(const QString& token) const {
  const auto found = std::ranges::find(_sets, token, &PieceSet::token);
  return found == _sets.end() ? nullptr : *found;
}

qint64 PieceStore::bytes() const {
  qint64 sum = 0;
  for (const auto& set : _sets) sum += set->view().bytes();
  return sum;
}

std::shared_ptr<PieceSet> PieceStore::use(const QString& url) {
  auto set = byUrl(url);
  if (!set) set = std::make_shared<PieceSet>(PieceSet{.url = url, .token = randomToken()});
  // Taken out and put back at the end, which makes it the latest; a new set isn't in the list yet.
  std::erase(_sets, set);
  return _sets.emplace_back(std::move(set));
}

void PieceStore::drop(const QString& url) {
  const auto set = byUrl(url);
  if (!set) return;
  // With no span wanted, each piece and its file goes.
  set->dropOutside({});
  std::erase(_sets, set);
}
