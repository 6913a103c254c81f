#pragma once

/// Sets the hooks through which a folder calls one that lies below it.
void connectServices();
/// Tells the page stack the names of all screens.
void addAllPages();
