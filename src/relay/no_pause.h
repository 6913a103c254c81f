#pragma once

#include "base/json.h"

/// The arithmetic of playing without a pause from a source that is slower than the title. A `rate`
/// is the bytes in a second of media, a `speed` the bytes that arrive in a second.
namespace NoPause {

/// A source is trusted with its measured speed divided by this.
constexpr double margin = 1.1;

/// The seconds of media to have in hand so that the `remaining` ones play through: 20 to 900, or 0
/// when the source keeps up or a number is unknown.
double lead(double rate, double speed, double remaining);
/// The bytes to fetch before a title is started; five minutes at least where the source only just
/// keeps up. An unknown `remaining` counts as 45 minutes.
qint64 leadBytes(double rate, double remaining, double speed);
/// The seconds to gather after a stall: towards the lead, but no more than 20 s of waiting bring.
double stopWait(double cushion, double rate, double lead, double speed);

} // namespace NoPause

/// What earlier playbacks have measured of sources and series: a copy of the setting "no_pause".
class NoPauseMemory {
public:
  struct Series {
    double rate = 0;
    double seconds = 0; ///< of an episode
  };

  static NoPauseMemory stored();
  void store() const;

  /// 0 when unknown, or measured more than three hours ago.
  double speedOf(const QString& sourceId) const;
  Series seriesOf(const QString& sourceId, const QString& seriesId) const;
  void setSpeed(const QString& sourceId, double speed);
  /// The 300 series written last are kept.
  void setSeries(const QString& sourceId, const QString& seriesId, Series series);

private:
  Json _values = Json::object();
};
