#include "relay/no_pause.h"

#include "store/store.h"

namespace {

constexpr Millis speedLife = 3h;
constexpr int mostSeries = 300;
constexpr std::string_view seriesPrefix = "r:";

std::string speedKey(const QString& sourceId) { return "s2:" + sourceId.toStdString(); }

std::string seriesKey(const QString& sourceId, const QString& seriesId) {
  const QString keptId =
      Store::get().titleIds().keptIds(sourceId, MediaKind::series, seriesId).first();
  return std::string(seriesPrefix) + (sourceId + u'|' + keptId).toStdString();
}

std::pair<double, double> pairIn(const Json& value) {
  if (!value.is_array() || value.size() < 2 || !value[0].is_number() || !value[1].is_number())
    return {};
  return {value[0].get<double>(), value[1].get<double>()};
}

} // namespace

double NoPause::lead(double rate, double speed, double remaining) {
  const double trusted = speed / margin;
  if (speed <= 0 || remaining <= 0 || rate <= trusted) return 0;
  return std::clamp(remaining * (1 - trusted / rate), 20.0, 900.0);
}

qint64 NoPause::leadBytes(double rate, double remaining, double speed) {
  if (speed <= 0 || rate <= 0) return 0;
  const double seconds = lead(rate, speed, remaining > 0 ? remaining : 2700);
  return qRound64(rate * (speed < 1.35 * rate ? std::max(seconds, 300.0) : seconds));
}

double NoPause::stopWait(double cushion, double rate, double lead, double speed) {
  const double reachable = speed > 0 && rate > 0 ? 20 * speed / rate : 20;
  return std::max(cushion, std::min(lead, reachable));
}

NoPauseMemory NoPauseMemory::stored() {
  NoPauseMemory memory;
  memory._values = json::object(Store::get().settings().get(setting::noPause));
  return memory;
}

void NoPauseMemory::store() const { Store::get().settings().set(setting::noPause, _values); }

double NoPauseMemory::speedOf(const QString& sourceId) const {
  const auto [speed, at] = pairIn(json::at(_values, speedKey(sourceId)));
  return double(Clock::nowMs()) - at > double(speedLife.count()) ? 0 : speed;
}

NoPauseMemory::Series NoPauseMemory::seriesOf(const QString& sourceId,
                                              const QString& seriesId) const {
  const auto [rate, seconds] = pairIn(json::at(_values, seriesKey(sourceId, seriesId)));
  return {rate, seconds};
}

void NoPauseMemory::setSpeed(const QString& sourceId, double speed) {
  if (speed > 0) _values[speedKey(sourceId)] = {qRound64(speed), Clock::nowMs()};
}

void NoPauseMemory::setSeries(const QString& sourceId, const QString& seriesId, Series series) {
  if (series.rate <= 0) return;
  const std::string key = seriesKey(sourceId, seriesId);
  _values.erase(key);
  _values[key] = {qRound64(series.rate), qRound64(series.seconds)};

  std::vector<std::string> keys;
  for (const auto& entry : _values.items())
    if (entry.key().starts_with(seriesPrefix)) keys.push_back(entry.key());
  for (int oldest = 0; oldest < std::ssize(keys) - mostSeries; ++oldest)
    _values.erase(keys[oldest]);
}
