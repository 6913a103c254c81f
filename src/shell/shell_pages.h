#pragma once

class Pages;

/// "shell" (`startSection`), "keyboard_help" and "remote_help" (`place`, `seekStep`). From here on
/// a menu key that nothing uses shows the help for the remote control.
void addShellPages(Pages& pages);
