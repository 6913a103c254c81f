#pragma once

/// Keeps freed memory from piling up. The GNU C library gives every new thread a heap of its own,
/// up to eight per core, and each keeps what it once needed: with some twenty threads per media
/// engine, quick zapping fills them all in turn. Elsewhere these do nothing.
namespace Heap {

/// Has all threads share a few heaps. Call it before threads are started.
void shareAmongThreads();
/// Hands free pages back to the system. It takes milliseconds: not on the interface thread.
void giveBack();

} // namespace Heap
