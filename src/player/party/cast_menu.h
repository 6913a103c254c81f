#pragma once

#include "base/waiting.h"

#include <QPointer>

class PlayerSession;

/// Stops the cast that runs; else looks for Chromecasts and offers to hand one the title.
QCoro::Task<> showCastMenu(QPointer<PlayerSession> session);
