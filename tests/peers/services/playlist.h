#pragma once

#include <map>

#include "peers/habits.h"
#include "peers/services/lines.h"
#include "peers/services/panel_ids.h"
#include "peers/services/service.h"

/// The household as an M3U playlist: "/get.php". It lists all channels and films and the first
/// season of some series, then a few odd entries: a comma inside quotes, no group, a group given
/// by "#EXTGRP", a repeated address. `PlaylistHabits` has how it is written.
class Playlist final : public Service {
public:
  Playlist(const DemoProvider& provider, Lines& lines, const PanelIds& ids)
      : _provider(provider), _lines(lines), _ids(ids) {}

  void setHabits(PlaylistHabits habits);
  /// The panel makes the playlist, too: it has the same ids, and halves.
  void setPanelHabits(const PanelHabits& habits);

  std::optional<ServedReply> answer(const ServedRequest& request, HttpCall& call) override;

private:
  /// Whether a stream is asked for as the list has said.
  bool mayPlay(const ServedRequest& request) const;
  bool isGuarded(int id) const { return _habits.wantsHeaders && id % 2 == 0; }
  QByteArray write(Account account, const Login& login) const;
  QString header(const Login& login) const;
  QString channels(Account account) const;
  QString titles(Account account) const;
  QString oddEntries(Account account) const;
  QString namesakes(Account account) const;

  /// "/movie/USER/PASSWORD/1234.mkv"
  QString pathOf(const QString& kind, Account account, int id, const QString& extension) const;
  /// Empty for one that is dropped.
  QString groupOf(const QString& name) const;
  QString attribute(const char* name, const QString& value) const;
  /// An entry that plays what lies at `path`.
  QString entry(const QString& attributes, const QString& title, QString path, int id) const;

  const DemoProvider& _provider;
  Lines& _lines;
  const PanelIds& _ids;
  PlaylistHabits _habits;
  bool _isHalved = false;
  int _token = 0;
  std::map<Account, QByteArray> _written;
};
