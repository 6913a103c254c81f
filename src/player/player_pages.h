#pragma once

class Pages;

/// The player, which is opened through `openPlayer`, and its panels.
void addPlayerPages(Pages& pages);
