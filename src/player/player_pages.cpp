#include "player/player_pages.h"

#include "ui/pages/pages.h"

void addPlayerPages(Pages& pages) {
  const QString module = u"Tavlo.Player"_qs;
  pages.add("player", module, "PlayerScreen");
  pages.add("subtitle_style", module, "SubtitleStyleSheet");
  pages.add("party_code", module, "PartyCodeDialog");
  pages.add("party_chat", module, "ChatPanel");
  pages.add("technical_info", module, "TechnicalInfoSheet");
}
