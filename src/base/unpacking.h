#pragma once

#include <QByteArray>
#include <memory>
#include <span>

/// Unpacks gzip data as it comes, never more at once than there is room for: a few bytes
/// can stand for gigabytes. For one thread at a time.
class Unpacking {
public:
  Unpacking();

  /// Whether all that was added is used up.
  bool wantsMore() const { return _wantsMore; }
  void add(const QByteArray& packed);
  /// How many bytes came. It fills `into` unless it wants more, or is broken.
  size_t read(std::span<char> into);
  bool isBroken() const { return _state == Broken; }

private:
  struct Stream;
  std::shared_ptr<Stream> _stream;
  QByteArray _packed;
  bool _wantsMore = true;
  enum { First, Further, Over, Broken } _state = First;
};
