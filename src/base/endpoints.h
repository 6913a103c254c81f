#pragma once

#include <QString>

/// The hosts that the program talks to by itself. They come from "endpoints.json" (in the data
/// folder, else beside the program) and from the environment, which wins; never from the source.
/// Without a backend the program still browses and plays everything.
struct Endpoints {
  QString backend;   ///< "backend", TAVLO_BACKEND: scheme and host, without a closing "/"
  QString token;     ///< "token", TAVLO_TOKEN: sent as X-Token
  QString rootsFile; ///< "roots", TAVLO_ROOTS: a PEM file, the only roots trusted for the backend
  QString site;      ///< "site", TAVLO_SITE: the product's web site
  QString logos;     ///< "logos", TAVLO_LOGOS: the host of the public channel logos

  bool hasBackend() const { return !backend.isEmpty(); }

  /// Any thread may ask.
  static Endpoints get();
  static void set(const Endpoints& endpoints);
};
