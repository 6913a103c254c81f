#pragma once

#include "base/json.h"

class Store;

/// The whole household as one JSON document: for a file that moves it to another computer, and for
/// parking it while another account uses this one. It holds the sources' passwords in the clear.
namespace Backup {

enum Purpose {
  ForAFile,
  ForTheVault, ///< with the settings that are secrets
};
Json exportFrom(Store& store, Purpose purpose = ForAFile);

enum class Verdict { Good, Foreign, Newer };
Verdict judge(const Json& document);

/// Adds what is missing and keeps what exists. Only the settings are the backup's afterwards, but
/// of one with an entry for each child, category or channel only the entries that the backup has.
/// False, with nothing changed, unless the document is `Good`.
[[nodiscard]] bool importInto(Store& store, const Json& document);

} // namespace Backup
