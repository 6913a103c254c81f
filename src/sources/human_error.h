#pragma once

#include "base/result.h"

/// A source's failure as one plain sentence in the interface's language. It holds no credentials.
QString humanError(const Failure& failure);
