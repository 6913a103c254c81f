#include "app/unset_hooks.h"

#include "playback/hooks.h"
#include "player/hooks.h"

// Whoever builds one of these services calls it directly, deletes its hook and takes it off here.
// A new gap gets no hook, only its line of text.
std::vector<UnsetHook> unsetHooks() {
  return {
      {"account: a phone's text (RemoteText) is to go into the account screen's e-mail field"},
      {"sending a film to a television: a row under More"},
      {"recommending a title to somebody: a row under More, and its sheet"},
      {"taste: a film's match badge, and the signals of playing it"},
      {"taste: the discover section's surprise is to leave out the passed titles"},
      {"home: the row \"because\", its suggestions and the passed titles wait for the taste profile"},
      {"home: the row \"recos\" waits for recommendations"},
      {"home: the watch party's shortcut; a continue card's \"Resume on the TV\""},
      {"watch party", bool(playbackHooks::partyActive)},
      {"taste profile: AiSearch is to add its summary to the system message"},
      {"end cards", bool(playerHooks::presentEnding)},
      {"rank", bool(playerHooks::reportRank)},
  };
}
