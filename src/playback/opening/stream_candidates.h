#pragma once

#include <QStringList>

/// The address itself, then what a panel may serve in its place: the other forms of a channel, or
/// the other common containers of a film or an episode. Never empty.
QStringList candidatesFor(const QString& address);
/// Which of a channel's forms is so rare that it is tried only where the others are unknown.
constexpr int rarestLiveForm = 2;

/// One of `XtreamService::livePreferredFormat` for a panel's live address; else empty.
QString liveFormatOf(const QString& url);
