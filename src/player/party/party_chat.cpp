/*
 * Keeps the lines and reactions of a watch party for display, the newest line first. What the
 * viewer says or reacts is sent to the `PartySession` and added here at once; what others send
 * comes in through `hear` and, while the panel is closed, also raises the unread count and a short
 * flash. A reaction becomes a line and also floats, until it removes itself after a while.
 */
#include "player/party/party_chat.h"

#include "rooms/party_session.h"
#include "store/store.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

namespace {

constexpr size_t mostChatLines = 200;
constexpr size_t mostReactions = 12;
constexpr Millis flashSpan = 4s;
constexpr Millis reactionSpan = 2600ms;

QString chatName() {
  const Profile* profile = Store::get().profiles().current();
  const QString name = profile ? profile->name.trimmed() : QString();
  return name.isEmpty() ? I18n::l("Moi", "Me") : name;
}

} // namespace

PartyChat::PartyChat() {
  connect(&PartySession::get(), &PartySession::changed, this, &PartyChat::changed);
}

bool PartyChat::isOver() const { return !PartySession::get().isActive(); }

QCoro::Task<> PartyChat::showPanel() {
  const auto isAlive = _life.now();
  _isOpen = true;
  _unread = 0;
  // Emits `changed` for the open panel and the cleared count too, so both are set before.
  endFlash();
  co_await Pages::get().open(u"party_chat"_qs, {{"chat", QVariant::fromValue(this)},
                                                {"code", PartySession::get().code()}});
  if (!isAlive()) co_return;
  _isOpen = false;
  emit changed();
}

void PartyChat::say(const QString& text) {
  if (text.trimmed().isEmpty()) return;
  PartySession::get().send(Room::Chat{chatName(), text.trimmed()});
  append({.from = chatName(), .words = text.trimmed(), .isOwn = true});
}

void PartyChat::react(const QString& emoji) {
  PartySession::get().send(Room::React{chatName(), emoji});
  append({.from = chatName(), .words = emoji, .isOwn = true});
  detach(floatUp(emoji));
}

void PartyChat::hear(const QString& from, const QString& text) {
  if (text.trimmed().isEmpty()) return;
  const ChatLine line{.from = from, .words = text};
  append(line);
  if (_isOpen) return;
  ++_unread;
  _flash = line;
  _flashEnd.once(flashSpan, [this] { endFlash(); });
  emit changed();
}

void PartyChat::hearReaction(const QString& from, const QString& emoji) {
  hear(from, emoji);
  if (!emoji.trimmed().isEmpty()) detach(floatUp(emoji));
}

void PartyChat::append(ChatLine line) {
  line.id = ++_lineCount;
  auto lines = _lines.rows();
  lines.insert(lines.begin(), std::move(line));
  // One line comes in per call, so dropping one keeps the limit.
  if (lines.size() > mostChatLines) lines.pop_back();
  _lines.show(std::move(lines));
}

QCoro::Task<> PartyChat::floatUp(QString emoji) {
  const auto isAlive = _life.now();
  const int id = ++_reactionCount;
  auto floating = _reactions.rows();
  // With id 1 the remainder is 7 and `across` 0.795; id 2 gives 4 and 0.69. The values run from
  // 0.55 to 0.865 and repeat after ten ids.
  floating.push_back({id, emoji, 0.55 + 0.035 * (id * 37 % 10)}); // each at another place
  if (floating.size() > mostReactions) floating.erase(floating.begin());
  _reactions.show(floating);

  co_await delay(reactionSpan);
  if (!isAlive()) co_return;
  // Read anew, since other reactions may have come or gone during the wait.
  floating = _reactions.rows();
  std::erase_if(floating, [id](const FloatingReaction& each) { return each.id == id; });
  _reactions.show(floating);
}

void PartyChat::endFlash() {
  _flash = {};
  emit changed();
}
