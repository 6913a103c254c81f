/*
 * Clears a source's guide as soon as the store reports that the source is removed.
 */
#include "guide/guide_wiring.h"

#include "guide/xmltv/xmltv_guide.h"
#include "store/store.h"

void connectGuideFiles() {
  XmltvGuide* const guide = &XmltvGuide::instance();
  QObject::connect(&Store::get(), &Store::sourceRemoved, guide,
                   [guide](const Source& source) { detach(guide->clear(source.id)); });
}
