#include "ui/pages/section_gate.h"

#include "ui/pages/section.h"

namespace {

/// What a `Loader` or a view has made may hang on its section by the visual parent only.
QObject* above(QObject* object) {
  const auto* item = qobject_cast<QQuickItem*>(object);
  return item && item->parentItem() ? item->parentItem() : object->parent();
}

} // namespace

void SectionGate::tell(Follower& follower) {
  follower.hasMissed = !isOpen();
  if (!follower.hasMissed) follower.react();
}

bool SectionGate::isOpen() {
  // Looked for only now: the owner has no parent yet while it is constructed.
  for (QObject* object = &_owner; object && !_section; object = above(object))
    if ((_section = qobject_cast<Section*>(object)))
      connect(_section, &Section::awakeChanged, this, &SectionGate::catchUp);
  return !_section || _section->isAwake();
}

void SectionGate::catchUp() {
  for (size_t place = 0; place < _followers.size(); ++place)
    if (_followers[place].hasMissed) tell(_followers[place]);
}
