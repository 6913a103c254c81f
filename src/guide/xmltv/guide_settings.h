#pragma once

#include "base/waiting.h"
#include "store/source.h"

/// The label of the control that leads to `editExternalGuide`.
QString externalGuideLabel();

/// Lets the user set or remove the address of the source's XMLTV guide, fetches that guide behind a
/// spinner and tells how it went. It falls silent once the page that was on top has closed.
QCoro::Task<> editExternalGuide(Source source);
