#pragma once

#include "peers/fault.h"

/// What a router without a line answers in everybody's name, with status 200.
inline Fault routersPage() {
  return {.body = "<!DOCTYPE html><html><body>No internet connection</body></html>",
          .type = "text/html"};
}

/// What an overloaded provider answers, with status 200.
inline Fault busyAnswer() { return {.body = R"({"error":"busy"})", .type = "application/json"}; }
