/*
 * Registers the shell's pages and answers an unused menu key with the help that fits the place.
 */
#include "shell/shell_pages.h"

#include "diagnostics/telemetry.h"
#include "ui/pages/pages.h"

void addShellPages(Pages& pages) {
  pages.add("shell", "Tavlo.Shell", "SectionShell");
  pages.add("keyboard_help", "Tavlo.Shell", "KeyboardHelp");
  pages.add("remote_help", "Tavlo.Shell", "RemoteHelp");
  QObject::connect(&pages, &Pages::menuKeyUnused, &pages, [&pages] {
    if (pages.find("remote_help")) return;
    const QString screen = Telemetry::screen();
    const Page* shell = pages.find("shell");
    // A covered shell gives "page", even if the reported screen is still "live".
    const bool inSection = shell && !shell->isCovered();
    const bool live = screen == u"live";
    pages.push("remote_help", {{"place", !inSection ? "page" : live ? "live" : "browse"}});
  });
}
