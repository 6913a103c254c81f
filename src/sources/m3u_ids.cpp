#include "sources/m3u_ids.h"

#include "base/files.h"

#include <QSet>
#include <QtEndian>

#include <algorithm>
#include <cstring>
#include <span>

namespace {

/// A provider leaves a group out for a day, and brings it back.
constexpr size_t mostGone = 100'000;
constexpr QByteArrayView fileMark = "tavlo playlist ids 1\n";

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

bool M3uIds::knows(quint64 id) const {
  return std::ranges::find(_rows, id, &Row::id) != _rows.end();
}

void M3uIds::adopt(quint64 id, quint64 address) {
  const auto known =
      std::ranges::find_if(_rows, [&](const Row& row) { return row.mark.address == address; });
  if (known != _rows.end())
    known->id = id;
  else
    _rows.push_back({id, {.address = address}});
  _isChanged = true;
}

QHash<quint64, quint64> M3uIds::update(const QList<Mark>& today) {
  const std::vector<Row> before = std::exchange(_rows, {});
  QHash<quint64, size_t> byAddress;
  byAddress.reserve(qsizetype(before.size()));
  for (size_t place = 0; place < before.size(); ++place)
    byAddress.insert(before[place].mark.address, place);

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
  QHash<quint64, size_t> byId;
  QHash<quint64, QList<size_t>> gone; // several entries may be alike: they keep their order
  for (size_t place = 0; place < before.size(); ++place) {
    byId.insert(before[place].id, place);
    if (!isHere[place]) gone[before[place].mark.likeness] << place;
  }
  const auto takeOver = [&](Row& row, size_t place) {
    row.id = before[place].id;
    isHere[place] = true;
  };
  for (const size_t stranger : strangers) {
    Row& row = _rows[stranger];
    const auto first = byId.constFind(row.mark.address);
    if (first != byId.cend() && !isHere[*first]) {
      takeOver(row, *first); // back at its first address
      continue;
    }
    const auto alike = gone.find(row.mark.likeness);
    while (alike != gone.end() && !alike->isEmpty() && row.id == 0)
      if (const size_t place = alike->takeFirst(); !isHere[place]) takeOver(row, place);
    // Another entry may have moved away from this address.
    if (row.id == 0)
      for (row.id = row.mark.address; byId.contains(row.id);) ++row.id;
  }
}

M3uIds M3uIds::read(const QString& path) {
  M3uIds ids;
  const QByteArray bytes = Files::read(path).valueOr({});
  if (!bytes.startsWith(fileMark)) return ids;
  const QByteArrayView rows = QByteArrayView(bytes).sliced(fileMark.size());
  if (rows.size() % qsizetype(sizeof(Row)) != 0) return ids;
  ids._rows.resize(size_t(rows.size()) / sizeof(Row));
  std::memcpy(ids._rows.data(), rows.data(), size_t(rows.size()));
  return ids;
}

Result<> M3uIds::write(const QString& path) {
  if (!std::exchange(_isChanged, false)) return {};
  QByteArray bytes = fileMark.toByteArray();
  bytes.append(reinterpret_cast<const char*>(_rows.data()), qsizetype(_rows.size() * sizeof(Row)));
  return Files::writeAtomic(path, bytes);
}
