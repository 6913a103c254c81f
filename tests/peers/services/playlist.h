#pragma once

#include <map>

#include "peers/logins.h"
#include "peers/services/service.h"

/// The household as an M3U playlist: "/get.php". It lists all channels and films and the first
/// season of some series, then a few odd entries: a comma inside quotes, no group, a group given
/// by "#EXTGRP", a repeated address.
class Playlist final : public Service {
public:
  explicit Playlist(const DemoProvider& provider) : _provider(provider) {}

  std::optional<ServedReply> answer(const ServedRequest& request, HttpCall& call) override;

private:
  QString channels(Account account) const;
  QString titles(Account account) const;
  QString oddEntries(Account account) const;

  const DemoProvider& _provider;
  std::map<Account, QByteArray> _written;
};
