#pragma once

#include "media/episode.h"

/// Some providers don't count their episodes. Those without a number get the one in their title, or
/// else that of their place in the season.
void numberEpisodes(QList<Episode>& episodes);
