#pragma once

#include <QString>
#include <optional>

/// Makes sense of addresses as people type and paste them.
namespace SourceInput {

struct XtreamLink {
  QString server;
  QString user;
  QString pass;

  bool operator==(const XtreamLink&) const = default;
};

/// The trimmed text, with its scheme mended, and with "http://" before a bare host.
QString withScheme(const QString& text);
/// The parts of a provider's link, "…/get.php?username=…&password=…"; none for any other text.
std::optional<XtreamLink> splitXtream(const QString& text);
/// What a source is called when its owner doesn't say: host and path, never a login.
QString defaultName(const QString& address);

} // namespace SourceInput
