/*
 * Caps glibc at four heaps and returns free pages on request.
 */
#include "base/heap.h"

#include <cstdlib>
#ifdef __GLIBC__
#include <malloc.h>
#endif

void Heap::shareAmongThreads() {
#ifdef __GLIBC__
  mallopt(M_ARENA_MAX, 4);
#endif
}

void Heap::giveBack() {
#ifdef __GLIBC__
  malloc_trim(0);
#endif
}
