/*
 * Follows the focus from card to backdrop. A card finds its scope with `of` and reports its title,
 * and `report` lets the timers decide when `show` makes it the subject. On the shell's side,
 * `ImmersiveHost` looks up the scope of the active section and keeps its `drawnByShell` in step
 * with `hosted`.
 */
#include "backdrop/immersive_focus.h"

#include "backdrop/immersive_info.h"
#include "ui/theme/perf.h"
#include "ui/theme/responsive.h"

namespace {

constexpr Millis knownRest = 110ms;
constexpr Millis unknownRest = 280ms;
/// Longer than the repeat of a held key: nothing is asked about a card that the focus only passes.
constexpr Millis prefetchRest = 100ms;

QHash<const QObject*, ImmersiveFocus*>& scopesByItem() {
  static QHash<const QObject*, ImmersiveFocus*> scopes;
  return scopes;
}

} // namespace

ImmersiveFocus::~ImmersiveFocus() {
  // Searched by value, so the entry is found even if the parent has changed since it was inserted.
  scopesByItem().removeIf([this](const auto& entry) { return entry.value() == this; });
}

void ImmersiveFocus::componentComplete() { scopesByItem().insert(parent(), this); }

ImmersiveFocus* ImmersiveFocus::of(QObject* inner) {
  while (inner) {
    if (auto* scope = scopesByItem().value(inner)) return scope;
    // Items are followed by their visual parent, which can differ from the owner, and other
    // objects by their owner.
    const auto* item = qobject_cast<QQuickItem*>(inner);
    inner = item ? item->parentItem() : inner->parent();
  }
  return nullptr;
}

void ImmersiveFocus::report(ImmersiveSubject subject) {
  // Each report cancels the one before. If A is shown and the focus goes to B and back to A before
  // B's rest ends, B never appears.
  _switch.stop();
  _prefetch.stop();
  if (_shown && _shown->isSameTitle(subject)) {
    // All episodes of a series are one title, and this may be another one to resume.
    if (subject.onPlay) show(std::move(subject));
    return;
  }
  const bool isKnown = ImmersiveInfo::isReady(subject.item);
  // Starting after 100 ms gives the lookup a lead of 180 ms before an unknown title is shown at
  // 280 ms.
  if (!isKnown && !Perf::reduced() && Responsive::isWide())
    _prefetch.once(prefetchRest, [item = subject.item] { detach(ImmersiveInfo::fetch(item)); });
  _switch.once(isKnown ? knownRest : unknownRest, [this, subject] { show(subject); });
}

void ImmersiveFocus::show(ImmersiveSubject subject) {
  _switch.stop();
  update(std::move(subject));
}

void ImmersiveFocus::update(ImmersiveSubject subject) {
  _shown = std::move(subject);
  emit changed();
}

void ImmersiveFocus::clear() {
  // Both timers stop, or a title reported just before would appear after the clearing.
  _switch.stop();
  _prefetch.stop();
  if (std::exchange(_shown, std::nullopt)) emit changed();
}

// Copies, since an action may replace the subject.
void ImmersiveFocus::play() const {
  if (canPlay()) std::function(_shown->onPlay)();
}

void ImmersiveFocus::open() const {
  if (canOpen()) std::function(_shown->onOpen)();
}

void ImmersiveFocus::setDrawnByShell(bool drawn) {
  if (std::exchange(_drawnByShell, drawn) != drawn) emit drawnByShellChanged();
}

void ImmersiveHost::setSection(QQuickItem* section) {
  if (section == _section) return;
  // The old scope is let go before the new one is sought. Otherwise it would still believe that
  // the shell draws it, and its section would show no picture.
  if (_found) {
    _found->disconnect(this);
    _found->setDrawnByShell(false);
  }
  _section = section;
  // Only direct children count, so a scope declared deeper inside the section is not hosted.
  _found = section ? section->findChild<ImmersiveFocus*>({}, Qt::FindDirectChildrenOnly) : nullptr;
  if (_found) connect(_found, &ImmersiveFocus::hostedChanged, this, &ImmersiveHost::update);
  update();
}

ImmersiveFocus* ImmersiveHost::scope() const {
  return _found && _found->isHosted() ? _found.data() : nullptr;
}

void ImmersiveHost::update() {
  // The scope is told first, so whoever reacts to `changed` finds `drawnByShell` already up to
  // date.
  if (_found) _found->setDrawnByShell(_found->isHosted());
  emit changed();
}
