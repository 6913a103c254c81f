#pragma once

#include <Qt>

class Player;

/// Looks a key up in the player's table and does what it says. False when the key is to travel on.
bool handlePlayerKey(Player& player, int key, Qt::KeyboardModifiers modifiers, bool repeat);
