#pragma once

#include "peers/logins.h"
#include "peers/services/service.h"

/// The household's guide as XMLTV: "/xmltv.php" for a login, and every `GuideFile` without one.
class Guides final : public Service {
public:
  explicit Guides(const DemoHousehold& household) : _household(household) {}

  static QString pathOf(GuideFile file);
  /// A guide for the channel at this place in the household's list, and none that isn't there.
  static QString pathOfShare(int place);

  std::optional<ServedReply> answer(const ServedRequest& request, HttpCall& call) override;

private:
  ServedReply reply(GuideFile file) const;
  ServedReply share(int place) const;

  const DemoHousehold& _household;
};
