#pragma once

#include "ui/testing/remote.h"

/// Plays one step of a script; false when it couldn't be done.
///
///   Down*3, OK, hold:OK …   keys, as `Remote` names them
///   choose=NAME             goes by arrows to that tile, once it is there, and presses OK
///   goto=NAME               the same without OK
///   control=NAME            the same in the player, whose controls it wakes as often as needed
///   click=NAME, menu=NAME   the same with the mouse's left or right button
///   point=X,Y               moves the mouse there
///   wheel=NOTCHES           turns its wheel down in the middle of the window
///   open=PAGE               closes all pages but the lowest, and opens that one if it names any
///   film, series            opens the page of the source's first one, or with =NAME of another
///   seek=SECONDS, stall=MS  the player seeks, or its engine stands still for so long
///   fill=TEXT               edits the focused field
///   see=TEXT                waits until that text is on the screen
///   plays                   waits until the player has played for a second
///   wait=MS                 lets real time pass
///   shot=FILE               saves a picture
///   read                    prints every text that is on the screen
///   texts                   lists texts that are cut, outside, or lie over each other
///   saved                   waits until the store is on the disk
///   synced                  waits until the account has it too
///   kill                    ends the process on the spot
bool playStep(Remote& remote, const QString& step);
