#pragma once

// What every test includes. Each test runs in a process of its own, with an application object and
// an empty data folder; a warning of Qt or QML, or an exception that nobody catches, fails it.

#include "base/result.h"
#include "support/waits.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

inline void PrintTo(const QString& text, std::ostream* out) {
  *out << '"' << text.toStdString() << '"';
}
inline void PrintTo(const QByteArray& bytes, std::ostream* out) {
  *out << '"' << bytes.toStdString() << '"';
}
inline std::ostream& operator<<(std::ostream& out, const QString& text) {
  return out << text.toStdString();
}

/// Warnings that hold this text don't fail the current test.
void allowWarning(const QString& text);
