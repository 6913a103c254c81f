/*
 * Gathers digit keys into a channel number and emits it after a pause without another accepted
 * digit.
 */
#include "live/channels/typed_number.h"

#include "ui/focus/remote_keys.h"

bool TypedChannelNumber::press(int key) {
  const int digit = RemoteKeys::digitOf(key);
  if (digit < 0) return false;
  // A fifth digit is swallowed without restarting the pause.
  if (_digits.size() == mostDigits) return true;
  _digits += QString::number(digit);
  emit changed();
  _timer.once(pause, [this] {
    const int number = _digits.toInt();
    drop();
    emit entered(number);
  });
  return true;
}

void TypedChannelNumber::drop() {
  _timer.stop();
  _digits.clear();
  emit changed();
}
