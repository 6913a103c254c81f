#pragma once

// The rules of grouping, one pattern and one step at a time, with no thought of speed. The program
// takes shortcuts; the tests hold them against this.

#include "media/media_item.h"

namespace Plain {

QString foldTitle(const QString& text);
/// As `Quality::dedupe` with `keepOrder`.
QList<VariantGroup> dedupe(const QList<MediaItem>& items);

} // namespace Plain
