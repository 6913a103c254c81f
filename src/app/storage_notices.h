#pragma once

/// Tells what has happened to the stored state since the last run, and from now on every change
/// that the disk doesn't take. Called once, when there is a window.
void tellOfStorageTroubles();
