#include "sources/m3u_ids.h"

#include "base/files.h"

#include <QtEndian>

#include <algorithm>
#include <cstring>
#include <span>

namespace {

/// A provider leaves a group out for a day, and brings it back.
constexpr size_t mostGone = 100'000;
constexpr QByteArrayView fileMark = "tavlo playlist ids 2\n";
constexpr QByteArrayView formerMark = "tavlo playlist ids 1\n"; // its rows end before the parts

/// Once or twice a year a panel numbers its titles anew, and most addresses are other titles' then.
/// What has a name that nobody had before was only renamed.
bool areNumberedAnew(const QList<M3uIds::Mark>& today, const auto& before,
                     const QHash<quint64, size_t>& byAddress) {
  QSet<quint64> names;
  names.reserve(qsizetype(before.size()));
  for (const auto& row : before) names << row.mark.likeness;
  // On some evenings half of a list is called "no event": each name counts once, and one alone
  // tells nothing.
  QSet<quint64> stayed, moved;
  for (const M3uIds::Mark& mark : today) {
    const auto known = byAddress.constFind(mark.address);
    if (known == byAddress.cend()) continue;
    if (before[*known].mark.likeness == mark.likeness)
      stayed << mark.likeness;
    else if (names.contains(mark.likeness))
      moved << mark.likeness;
  }
  return moved.size() > std::max<qsizetype>(1, stayed.size());
}

/// Who has a part of an address.
struct Holder {
  std::optional<size_t> place;
  bool isAlone = true;

  void add(size_t other) {
    isAlone &= !place || *place == other;
    place = other;
  }
};

} // namespace

quint64 M3uIds::numberOf(const QString& text, QCryptographicHash& md5) {
  md5.reset();
  md5.addData(text.toUtf8());
  return qFromBigEndian<quint64>(md5.result().constData()) >> 8;
}

quint64 M3uIds::likenessOf(std::initializer_list<QStringView> texts) {
  // FNV-1a: it is stored, so it must not depend on the version of a library.
  quint64 number = 14'695'981'039'346'656'037U;
  const auto add = [&](char16_t unit) { number = (number ^ unit) * 1'099'511'628'211U; };
  for (const QStringView text : texts) {
    for (const QChar letter : text) add(letter.unicode());
    add(u'\n');
  }
  return number;
}

M3uIds::Parts M3uIds::partsOf(QStringView address) {
  constexpr quint32 start = 2'166'136'261U; // FNV-1a again
  Parts parts{};
  size_t count = 0;
  quint32 number = start;
  const auto finish = [&] {
    if (number != start) parts[count++ % parts.size()] = number;
    number = start;
  };
  for (const QChar letter : address) {
    if (letter == u'/' || letter == u'?' || letter == u'&')
      finish();
    else
      number = (number ^ letter.unicode()) * 16'777'619U;
  }
  finish();
  return parts;
}

QString M3uIds::textOf(quint64 number) {
  QString text = u"m3u_00000000000000"_qs;
  for (qsizetype place = text.size() - 1; place >= 4; --place, number >>= 4)
    text[place] = QChar(u"0123456789abcdef"[number & 15]);
  return text;
}

std::optional<quint64> M3uIds::numberIn(const QString& id) {
  bool isNumber = false;
  const quint64 number = QStringView(id).mid(4).toULongLong(&isNumber, 16);
  return isNumber && id == textOf(number) ? std::optional(number) : std::nullopt;
}

QSet<quint64> M3uIds::ids() const {
  QSet<quint64> ids;
  ids.reserve(qsizetype(_rows.size()));
  for (const Row& row : _rows) ids << row.id;
  return ids;
}

QHash<quint64, quint64> M3uIds::update(const QList<Mark>& today) {
  std::vector<Row> before = std::exchange(_rows, {});
  QHash<quint64, size_t> byAddress;
  byAddress.reserve(qsizetype(before.size()));
  for (size_t place = 0; place < before.size(); ++place)
    byAddress.insert(before[place].mark.address, place);
  if (areNumberedAnew(today, before, byAddress)) {
    // Then an address tells nothing of who was there, today or later.
    for (Row& row : before) row.mark = {.likeness = row.mark.likeness};
    byAddress.clear();
  }

  std::vector<bool> isHere(before.size());
  std::vector<size_t> strangers;
  _rows.reserve(size_t(today.size()));
  QSet<quint64> met;
  met.reserve(today.size());
  for (const Mark& mark : today) {
    if (met.contains(mark.address)) continue; // one stream under two names
    met.insert(mark.address);
    const auto known = byAddress.constFind(mark.address);
    if (known == byAddress.cend()) strangers.push_back(_rows.size());
    if (known != byAddress.cend()) isHere[*known] = true;
    _rows.push_back({known == byAddress.cend() ? 0 : before[*known].id, mark});
  }
  if (!strangers.empty()) recognize(strangers, before, isHere);

  const size_t here = _rows.size();
  for (size_t place = 0; place < before.size() && _rows.size() < here + mostGone; ++place)
    if (!isHere[place]) _rows.push_back(before[place]);
  _isChanged |= !std::ranges::equal(_rows, before);

  QHash<quint64, quint64> moved;
  for (const Row& row : std::span(_rows).first(here))
    if (row.id != row.mark.address) moved.insert(row.mark.address, row.id);
  return moved;
}

/// Gives ids to the rows at those places, whose addresses are new.
void M3uIds::recognize(const std::vector<size_t>& strangers, const std::vector<Row>& before,
                       std::vector<bool>& isHere) {
  QHash<quint64, Alike> alike;
  for (const size_t stranger : strangers)
    alike[_rows[stranger].mark.likeness].strangers.push_back(stranger);
  QHash<quint64, size_t> byId;
  for (size_t place = 0; place < before.size(); ++place) {
    byId.insert(before[place].id, place);
    const auto found = alike.find(before[place].mark.likeness);
    if (found == alike.end()) continue;
    if (isHere[place])
      found->others.push_back(place);
    else
      found->gone.push_back(place);
  }
  const auto takeOver = [&](size_t stranger, size_t place) {
    _rows[stranger].id = before[place].id;
    isHere[place] = true;
  };
  for (const Alike& each : std::as_const(alike))
    for (const auto& [stranger, place] : pairsAmong(each, before)) takeOver(stranger, place);

  for (const size_t stranger : strangers) {
    const auto first = byId.constFind(_rows[stranger].mark.address);
    if (_rows[stranger].id == 0 && first != byId.cend() && !isHere[*first] &&
        before[*first].mark.address != 0)
      takeOver(stranger, *first); // back at its first address, under another name
  }

  for (const size_t stranger : strangers) {
    Row& row = _rows[stranger];
    if (row.id != 0) continue;
    // Nobody will ever tell it from those that are gone.
    for (const size_t place : alike[row.mark.likeness].gone) isHere[place] = true;
    // Another entry may have moved away from this address.
    for (row.id = row.mark.address; byId.contains(row.id);) ++row.id;
  }
}

std::vector<std::pair<size_t, size_t>> M3uIds::pairsAmong(const Alike& alike,
                                                          const std::vector<Row>& before) const {
  const auto& [strangers, gone, others] = alike;
  std::vector<std::pair<size_t, size_t>> pairs;
  // Where the addresses tell nothing their order does, as long as all are there.
  if (strangers.size() == gone.size() && others.empty() &&
      (gone.size() == 1 || before[gone[0]].mark.address == 0)) {
    for (size_t place = 0; place < gone.size(); ++place)
      pairs.emplace_back(strangers[place], gone[place]);
    return pairs;
  }
  QHash<quint32, std::pair<Holder, Holder>> holders;
  for (const size_t stranger : strangers)
    for (const quint32 part : _rows[stranger].mark.parts) holders[part].first.add(stranger);
  for (const size_t place : gone)
    for (const quint32 part : before[place].mark.parts) holders[part].second.add(place);
  for (const size_t place : others)
    for (const quint32 part : before[place].mark.parts) holders.remove(part);
  holders.remove(0);
  QHash<size_t, Holder> ofStranger, ofGone;
  for (const auto& [now, then] : std::as_const(holders)) {
    if (!now.place || !then.place || !now.isAlone || !then.isAlone) continue;
    ofStranger[*now.place].add(*then.place);
    ofGone[*then.place].add(*now.place);
  }
  for (const auto& [stranger, then] : ofStranger.asKeyValueRange())
    if (then.isAlone && ofGone[*then.place].isAlone) pairs.emplace_back(stranger, *then.place);
  return pairs;
}

M3uIds M3uIds::read(const QString& path) {
  M3uIds ids;
  const QByteArray bytes = Files::read(path).valueOr({});
  const bool isFormer = bytes.startsWith(formerMark);
  if (!isFormer && !bytes.startsWith(fileMark)) return ids;
  const QByteArrayView rows = QByteArrayView(bytes).sliced(fileMark.size());
  const auto size = qsizetype(isFormer ? sizeof(Row) - sizeof(Parts) : sizeof(Row));
  if (rows.size() % size != 0) return ids;
  ids._rows.resize(size_t(rows.size() / size));
  for (qsizetype place = 0; place < rows.size() / size; ++place)
    std::memcpy(&ids._rows[size_t(place)], rows.data() + place * size, size_t(size));
  return ids;
}

Result<> M3uIds::write(const QString& path) {
  if (!std::exchange(_isChanged, false)) return {};
  QByteArray bytes = fileMark.toByteArray();
  bytes.append(reinterpret_cast<const char*>(_rows.data()), qsizetype(_rows.size() * sizeof(Row)));
  return Files::writeAtomic(path, bytes);
}
