#pragma once

#include <QSet>
#include <QString>

/// The sections that the program has, for screens that lead to one (`Section::sectionRequested`)
/// and can't know the shell.
namespace SectionNames {

inline QSet<QString> all;

inline bool has(const QString& name) { return all.contains(name); }

} // namespace SectionNames
