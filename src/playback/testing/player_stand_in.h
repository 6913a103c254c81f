#pragma once

#include "playback/play_request.h"
#include "ui/pages/pages.h"

#include <QTemporaryFile>

/// Takes the player's place in tests of the screens that open it: notes what it is asked to play,
/// and is left at once. It needs a `TestWindow` with a page in it.
struct PlayerStandIn : QObject {
  PlayerStandIn() {
    if (_page.open()) _page.write("import Tavlo.Ui\nPage { property var request }\n");
    _page.close();
    Pages::get().add(u"player"_qs, QUrl::fromLocalFile(_page.fileName()));
    connect(&Pages::get(), &Pages::changed, this, &PlayerStandIn::take, Qt::QueuedConnection);
  }

  std::vector<PlayRequest> played;

private:
  void take() {
    Page* page = Pages::get().find(u"player"_qs);
    if (!page) return;
    played.push_back(page->property("request").value<PlayRequest>());
    page->close();
  }

  QTemporaryFile _page;
};
