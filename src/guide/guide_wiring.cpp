#include "guide/guide_wiring.h"

#include "catalog/hooks.h"
#include "guide/xmltv/xmltv_guide.h"
#include "store/store.h"

void connectGuideFiles() {
  XmltvGuide* const guide = &XmltvGuide::instance();
  catalogHooks::guidePrograms = std::bind_front(&XmltvGuide::programsFor, guide);
  catalogHooks::guideArchive = std::bind_front(&XmltvGuide::allFor, guide);
  QObject::connect(&Store::get(), &Store::sourceRemoved, guide,
                   [guide](const Source& source) { detach(guide->clear(source.id)); });
}
