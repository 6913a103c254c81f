#pragma once

/// Turns what nobody handled into crash reports: errors in QML ("framework"), critical messages of
/// Qt ("platform") and exceptions that left a task ("zone"). Earlier handlers are still told.
/// A display that goes away, as at the end of the desktop's session, ends the process in order.
void installErrorHooks();
