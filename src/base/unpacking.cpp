#include "base/unpacking.h"

#define ZLIB_CONST
#include <zlib.h>

struct Unpacking::Stream : z_stream {
  Stream() : z_stream{} {}
  ~Stream() { inflateEnd(this); }
  Q_DISABLE_COPY_MOVE(Stream)
};

Unpacking::Unpacking() : _stream(std::make_shared<Stream>()) {
  constexpr int withGzipFrame = MAX_WBITS + 16;
  if (inflateInit2(_stream.get(), withGzipFrame) != Z_OK) _state = Broken;
}

void Unpacking::add(const QByteArray& packed) {
  _packed = packed;
  _wantsMore = false;
  _stream->next_in = reinterpret_cast<const Bytef*>(_packed.constData());
  _stream->avail_in = uInt(_packed.size());
}

size_t Unpacking::read(std::span<char> into) {
  _stream->next_out = reinterpret_cast<Bytef*>(into.data());
  _stream->avail_out = uInt(into.size());
  while (_state < Over && _stream->avail_out > 0) {
    const int outcome = inflate(_stream.get(), Z_NO_FLUSH);
    if (outcome == Z_BUF_ERROR) break; // it wants more
    if (outcome == Z_STREAM_END) {
      // Files that were merged are several packed ones in a row.
      inflateReset(_stream.get());
      _state = Further;
    } else if (outcome != Z_OK) {
      // What follows a whole file and isn't another one is padding.
      _state = _state == Further && _stream->total_out == 0 ? Over : Broken;
    }
  }
  _wantsMore = _stream->avail_out > 0;
  return into.size() - _stream->avail_out;
}
