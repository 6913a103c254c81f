#pragma once

class PlayerSession;
class SleepTimer;

/// The panel of all that has no button of its own. Its sub-menus open over it.
void showSettingsMenu(PlayerSession& session, SleepTimer& sleepTimer);
