/*
 * Pairs a backup's sources with this device's by their signature, and rewrites what the backup
 * keeps about a paired one: the ids in keys, setting names and texts, and the credentials sealed
 * under its address key. A source without a twin is added if its id is free; it keeps that id, so
 * nothing about it is translated.
 */
#include "account/backup/source_mapping.h"

#include "store/source_list.h"

namespace {

/// Seals under `to` what was sealed under `from`; the marks inside stay as they are.
QString resealed(const QString& storedJson, const QByteArray& from, const QByteArray& to) {
  if (from == to || !storedJson.contains(u"{tavlo:sealed=")) return storedJson;
  const CredentialMarks opener(Source{.addressKey = from});
  const CredentialMarks sealer(Source{.addressKey = to});
  // Splitting at the quotes makes each JSON string a piece. Only a piece that the opener changes
  // is sealed again, and joining puts the quotes back.
  QStringList pieces = storedJson.split(u'"');
  for (QString& piece : pieces)
    if (const QString opened = opener.fill(piece); opened != piece) piece = sealer.hide(opened);
  return pieces.join(u'"');
}

} // namespace

SourceMapping::SourceMapping(const QList<Source>& ofBackup, const QList<Source>& local) {
  for (const Source& source : ofBackup) {
    // Includes what was added so far, so a second entry with the same signature is paired with the
    // first instead of being added again.
    const QList<Source> all = local + _added;
    if (const auto twin = std::ranges::find(all, source.signature(), &Source::signature);
        twin != all.end())
      _known << Twins{source, *twin};
    else if (!source.id.isEmpty() && std::ranges::count(all, source.id, &Source::id) == 0)
      _added << SourceList::withAddressKey(source);
  }
}

QString SourceMapping::localKey(QString preferenceKey) const {
  for (const auto& [ofBackup, local] : _known) {
    // The underscores keep id `1` from matching inside `_12_`. With `a` known here as `b`,
    // `tavlo_x_a_y` becomes `tavlo_x_b_y`.
    const qsizetype at = preferenceKey.indexOf(u'_' + ofBackup.id + u'_');
    if (at >= 0 && ofBackup.id != local.id)
      return preferenceKey.replace(at + 1, ofBackup.id.size(), local.id);
  }
  return preferenceKey;
}

QString SourceMapping::localSetting(const QString& name) const {
  for (const auto& [ofBackup, local] : _known)
    if (name.endsWith(u'|' + ofBackup.id)) return name.chopped(ofBackup.id.size()) + local.id;
  return name;
}

QString SourceMapping::localText(QString storedJson) const {
  for (const auto& [ofBackup, local] : _known) {
    // Expects compact JSON, with no space after the colon. The id must be the whole value, so an
    // equal text elsewhere stays.
    storedJson.replace("\"src\":" + json::dump(ofBackup.id), "\"src\":" + json::dump(local.id));
    storedJson.replace(u'@' + ofBackup.id + u'}', u'@' + local.id + u'}');
    storedJson = resealed(storedJson, ofBackup.addressKey, local.addressKey);
  }
  return storedJson;
}
