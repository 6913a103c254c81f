#pragma once

#include "peers/habits.h"
#include "peers/services/service.h"

/// Changes the panel for a person while it runs: "/desk/panel/new-ids" has it take on that
/// habit.
class PanelDesk final : public Service {
public:
  explicit PanelDesk(Peers& peers) : _peers(peers) {}

  std::optional<ServedReply> answer(const ServedRequest& request, HttpCall&) override {
    constexpr QLatin1String root("/desk/panel/");
    const QString path = request.path();
    if (!path.startsWith(root)) return std::nullopt;
    if (adoptHabit(_peers, path.sliced(root.size())))
      return ServedReply::of("text/plain", "Done.\n");
    return ServedReply::of("text/plain", habitNames().join(u'\n').toUtf8() + '\n', 404);
  }

private:
  Peers& _peers;
};
