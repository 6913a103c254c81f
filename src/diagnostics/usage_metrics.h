#pragma once

#include <QCoroTask>
#include <QString>

/// Reports how long the program is used, every two minutes, once that is allowed.
namespace UsageMetrics {

void setEnabled(bool on);
void start(const QString& version, const QString& deviceId);
/// Reports the whole seconds since the last record.
void tick();
/// Reports the last seconds and stops. Done when the backend has them, or has failed.
QCoro::Task<> finish();

} // namespace UsageMetrics

/// Measures, once per installation, the time from the end of set-up to the first picture.
namespace SetupFunnel {

void markSetup();
/// `kind`: "live", "vod" or "series".
void playbackStarted(const QString& kind);

} // namespace SetupFunnel

namespace ScreenOpens {

/// Sends "screen_open", at most once per name in ten minutes; says whether it did.
bool record(const QString& name, const QString& from);

} // namespace ScreenOpens
