#include "playback/engine/deinterlacing.h"

#include "ui/theme/perf.h"

void Deinterlacing::reset() {
  _isNeeded = false;
  apply(Way::None);
}

void Deinterlacing::follow() {
  _isNeeded |= _link.observed().interlaced; // what has passed the filter no longer says so
  apply(wanted());
}

Deinterlacing::Way Deinterlacing::wanted() const {
  if (!_isNeeded) return Way::None;
  const QString& decoder = _link.observed().decoder;
  const bool inMemory = decoder.isEmpty() || decoder == u"no" || decoder.endsWith(u"-copy");
  if (!inMemory) return Way::InGpu;
  return Perf::reduced() ? Way::ByFrame : Way::ByField;
}

void Deinterlacing::apply(Way way) {
  if (std::exchange(_way, way) == way) return;
  // Pictures that lie in the graphics card need a filter of its make, which the engine knows.
  _link.set(u"deinterlace"_qs, way == Way::InGpu ? u"yes"_qs : u"no"_qs);
  _link.set(u"vf"_qs, way == Way::ByField   ? u"bwdif=mode=send_field:deint=interlaced"_qs
                      : way == Way::ByFrame ? u"bwdif=mode=send_frame:deint=interlaced"_qs
                                            : QString());
}
