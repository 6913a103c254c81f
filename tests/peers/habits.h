#pragma once

#include "peers/fault.h"

/// What an overloaded provider answers, with status 200.
inline Fault busyAnswer() { return {.body = R"({"error":"busy"})", .type = "application/json"}; }
