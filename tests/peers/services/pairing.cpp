/*
 * Passes a source from one device to another through a slot in _slots. A POST for "new" opens the
 * slot, the phone fills it, and the next call with the code takes it out.
 */
#include "peers/services/pairing.h"

#include "base/clock.h"

std::optional<ServedReply> Pairing::answer(const ServedRequest& request, HttpCall&) {
  const QString path = request.path();
  const bool isPhone = path == "/desk/pair";
  if (!isPhone && !path.startsWith(Backend::root + u"/pair/"_qs)) return std::nullopt;
  if (!isPhone && !Backend::admits(request)) return ServedReply::empty(403);

  const QString code = isPhone ? request.query("c") : path.section(u'/', -1);
  if (code == "new" && request.method == "POST") {
    // The first code is 414159, the second 728318.
    const int number = 100'000 + (++_count * 314'159) % 900'000;
    _slots.insert(QString::number(number), {Clock::steady() + 600s});
    return jsonReply({{"code", number}});
  }

  const auto slot = _slots.find(code);
  if (slot == _slots.end() || Clock::steady() >= slot->expiresAt) return ServedReply::empty(404);
  if (isPhone) {
    slot->source = QJsonDocument::fromJson(request.body).object();
    return ServedReply::empty(200);
  }
  // Asking early leaves the slot in place, so the television can ask again.
  if (slot->source.isEmpty()) return jsonReply({{"ready", false}});
  QJsonObject source = _slots.take(code).source;
  source["ready"] = true;
  return jsonReply(source);
}
