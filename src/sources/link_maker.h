#pragma once

#include <QCoroTask>
#include <QString>
#include <functional>

/// Asks a provider anew for the address of one stream, since a portal's link works once. It answers
/// within a time limit, and empty when there is no address. Its task may outlive it.
using LinkMaker = std::function<QCoro::Task<QString>()>;
