#include "app/unset_hooks.h"

#include "playback/hooks.h"
#include "player/hooks.h"

// Whoever builds one of these services calls it directly, deletes its hook and takes it off here.
// A new gap gets no hook, only its line of text.
std::vector<UnsetHook> unsetHooks() {
  return {
      {"account: a phone's text (RemoteText) is to go into the account screen's e-mail field"},
      {"sending a film to a television: a row under More"},
      {"home: the watch party's shortcut; a continue card's \"Resume on the TV\""},
      {"watch party", bool(playbackHooks::partyActive)},
      {"end cards", bool(playerHooks::presentEnding)},
  };
}
