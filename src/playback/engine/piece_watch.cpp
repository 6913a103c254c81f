/*
 * Recognises a refusal from FFmpeg's log text together with status 403, and from then on stays
 * refused.
 */
#include "playback/engine/piece_watch.h"

#include "base/pattern.h"

bool PieceWatch::tellsRefusal(const QString& text, int status) {
  static const Pattern listLost(u"Failed to reload playlist|Error when loading first segment");
  static const Pattern pieceLost(uR"(Failed to open segment (\d+))");
  static const Pattern insisting(uR"(Will reconnect at \d+ in [1-9])");
  if (_isRefused || status != 403) return false;
  if (const auto piece = pieceLost.match(text)) {
    const qint64 number = piece.view(1).toLongLong();
    // Losing pieces 41 and 42 in turn is a refusal, 41 and then 43 is not. The initial -2 keeps a
    // lost piece 0 from counting as the second.
    _isRefused = std::exchange(_lastLost, number) == number - 1; // a single one is merely missing
  } else {
    _isRefused = listLost.test(text) || (_isList && insisting.test(text));
  }
  return _isRefused;
}
