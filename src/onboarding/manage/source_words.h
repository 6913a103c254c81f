#pragma once

#include "catalog/source_doctor.h"

/// What is known about a source, in the interface's language.
namespace SourceWords {

QString kind(SourceType type);
/// "12.5 Mb/s"
QString speed(double mbps);

QString verdict(const SourceDiagnosis& found);
QStringList details(const SourceDiagnosis& found);

} // namespace SourceWords
