#include "app/deferred_work.h"

DeferredWork::DeferredWork() {}
