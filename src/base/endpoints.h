#pragma once

#include <QList>
#include <QString>

/// The hosts that the program talks to by itself. They come from "endpoints.json" (in the data
/// folder, else beside the program) and from the environment, which wins. Only the public
/// services have a default; what is empty is never asked. Without a backend the program still
/// browses and plays everything.
struct Endpoints {
  QString backend;   ///< "backend", TAVLO_BACKEND: scheme and host, without a closing "/"
  QString token;     ///< "token", TAVLO_TOKEN: sent as X-Token
  QString rootsFile; ///< "roots", TAVLO_ROOTS: a PEM file, the only roots trusted for the backend
  QString site;      ///< "site", TAVLO_SITE: the product's web site

  // Public services: scheme and host, without a path.
  QString logos;         ///< "logos", TAVLO_LOGOS: serves the public repository of channel logos
  QString weatherSearch; ///< "weather_search", TAVLO_WEATHER_SEARCH: finds a town by its name
  QString weather;       ///< "weather", TAVLO_WEATHER: the forecast
  QString subtitles;     ///< "subtitles", TAVLO_SUBTITLES
  QString segments;      ///< "segments", TAVLO_SEGMENTS: where intros and credits lie
  QString moreSegments;  ///< "more_segments", TAVLO_MORE_SEGMENTS: a second opinion on that
  QString sports;        ///< "sports", TAVLO_SPORTS
  QString videos;        ///< "videos", TAVLO_VIDEOS: where trailers lie

  /// "cast_search", TAVLO_CAST_SEARCH: the address and port at which Chromecasts are asked for.
  QString castSearch;

  /// The variables that give another process just these endpoints.
  QList<std::pair<QByteArray, QString>> variables() const;
  bool hasBackend() const { return !backend.isEmpty(); }

  /// Any thread may ask.
  static Endpoints get();
  static void set(const Endpoints& endpoints);
};
