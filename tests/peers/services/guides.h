#pragma once

#include "peers/logins.h"
#include "peers/services/service.h"

/// The household's guide as XMLTV: "/xmltv.php" for a login, and every `GuideFile` without one.
class Guides final : public Service {
public:
  explicit Guides(const DemoHousehold& household) : _household(household) {}

  static QString pathOf(GuideFile file);

  std::optional<ServedReply> answer(const ServedRequest& request, HttpCall& call) override;

private:
  ServedReply reply(GuideFile file) const;

  const DemoHousehold& _household;
};
