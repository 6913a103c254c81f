#pragma once

#include "peers/household/filmography.h"
#include "peers/services/backend_service.h"

/// The backend's proxy of the movie database, its artwork and its search for trailers. Its lists
/// also hold titles that no provider offers, and some that are found only by their other name.
class MovieDatabase final : public BackendService {
public:
  explicit MovieDatabase(const DemoProvider& provider)
      : BackendService({"/tmdb/", "/artwork", "/trailer"}), _provider(provider) {}

private:
  using Work = Filmography::Work;

  ServedReply reply(const QString& path, const ServedRequest& request) override;
  QJsonObject detail(const Work& work) const;
  QJsonArray cast(const Work& work) const;
  QJsonArray similar(const Work& work) const;
  QJsonArray season(int seriesId, int number) const;
  QJsonArray credits(const QString& person, int count) const;
  QJsonObject person(const QString& name) const;
  QJsonArray searchPeople(const QString& query) const;
  QJsonArray collection(const QString& name) const;
  QString photoOf(const QString& person) const;
  QString trailerOf(const Work& work) const;

  const DemoProvider& _provider;
  std::optional<Filmography> _films; ///< made for the first request
};
