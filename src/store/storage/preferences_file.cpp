/*
 * Keeps the preferences as one JSON object, in which our own members carry a prefix and the others
 * are carried along. A save has three steps: `prepare` writes the next content to ".tmp", `backUp`
 * copies the present file to ".bak", and `commit` puts ".tmp" in the file's place. `backUp` has to
 * run before `commit`, or the backup would hold the new content too. `find` relies on this: a
 * whole ".tmp" is newer than the file, and ".bak" is older.
 */
#include "store/storage/preferences_file.h"

#include "base/app_log.h"
#include "base/files.h"
#include "store/storage/stored_json.h"

namespace {

constexpr std::string_view keyPrefix = "tavlo.";

// Integers are tested before numbers in general, which include them, so 5 stays whole and doesn't
// become 5.0. An object gives an invalid variant, which sends it to the foreign members.
QVariant variantOf(const Json& value) {
  if (value.is_string()) return json::text(value);
  if (value.is_boolean()) return value.get<bool>();
  if (value.is_number_integer()) return value.get<qint64>();
  if (value.is_number()) return value.get<double>();
  if (value.is_array()) return json::texts(value);
  return {};
}

Json jsonOf(const QVariant& value) {
  switch (value.typeId()) {
  case QMetaType::Bool: return value.toBool();
  case QMetaType::LongLong: return value.toLongLong();
  case QMetaType::Double: return value.toDouble();
  case QMetaType::QStringList: return value.toStringList();
  default: return value.toString();
  }
}

/// Fails with `NotFound`, with `Storage` when it can't be read, or with `Unreadable` for damage.
Result<PreferencesFile::Content> readContent(const QString& path) {
  const auto bytes = Files::read(path);
  if (!bytes) return bytes.failure();
  const auto document = json::parse(*bytes);
  if (!document || !document->is_object()) return Failure(Failure::Unreadable);

  PreferencesFile::Content content;
  for (const auto& [key, value] : document->items()) {
    // A null counts as absent: it joins neither group, so the next `prepare` drops it.
    if (value.is_null()) continue;
    if (const QVariant ours = variantOf(value); ours.isValid() && key.starts_with(keyPrefix))
      content.values.insert(QString::fromStdString(key.substr(keyPrefix.size())), ours);
    else
      content.foreign[key] = value;
  }
  return content;
}

} // namespace

PreferencesFile::Found PreferencesFile::find() const {
  if (auto interrupted = readContent(_path + ".tmp"))
    return {.content = *std::move(interrupted), .isRecovered = true};
  auto file = readContent(_path);
  if (file) return {.content = *std::move(file)};

  const Failure::Kind why = file.failure().kind;
  if (why == Failure::Unreadable) {
    AppLog::add("store", "the preferences are damaged, and are moved aside");
    std::ignore = Files::replace(_path, _path + ".corrupt-" + QString::number(Clock::nowMs()));
  }
  auto backup = readContent(_path + ".bak");
  // With neither file nor backup, as at a first start, all flags stay false and the content is
  // empty. A backup that exists but can't be read also counts as locked, so that its content isn't
  // declared lost.
  const bool isLocked =
      why == Failure::Storage || (!backup && backup.failure().kind == Failure::Storage);
  const bool isRecovered = backup && !isLocked;
  const bool isLost = why == Failure::Unreadable && !backup && !isLocked;
  return {.content = std::move(backup).valueOr({}),
          .isRecovered = isRecovered,
          .isOutdated = isRecovered,
          .isLost = isLost,
          .isLocked = isLocked};
}

Result<> PreferencesFile::prepare(const Content& content) const {
  Json document = content.foreign;
  const QString prefix = QString::fromUtf8(keyPrefix);
  for (const auto& [key, value] : content.values.asKeyValueRange())
    Stored::append(document, prefix + key, jsonOf(value));
  return Files::writeAtomic(_path + ".tmp", json::bytes(document), Files::Access::OwnerOnly);
}

bool PreferencesFile::backUp() const {
  // Without this parse a damaged file would replace the last good backup.
  const auto bytes = Files::read(_path);
  return bytes && json::parse(*bytes).value_or(Json()).is_object() &&
         Files::writeAtomic(_path + ".bak", *bytes, Files::Access::OwnerOnly);
}

Result<> PreferencesFile::commit() const { return Files::replace(_path + ".tmp", _path); }
