#pragma once

#include "relay/worker/title_reader.h"

/// Serves the stored titles to the media engine on the loopback interface. A range is always
/// answered up to the file's end, and the newest request ends the one before: so there is one
/// reader, and at most one connection to the provider.
class RelayServer {
public:
  RelayServer(const PieceStore& store, TitleReader::Callbacks callbacks);

  /// Begins to listen when it must; empty when it can't.
  QString localUrl(const PieceSet& set);
  bool isInGap() const;

private:
  ServedReply answer(HttpCall& call);

  const PieceStore& _store;
  const TitleReader::Callbacks _callbacks;
  std::weak_ptr<HttpCall> _call;
  std::weak_ptr<TitleReader> _reader;
  HttpServer _server;
};
