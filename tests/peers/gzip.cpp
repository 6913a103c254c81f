/*
 * Packs bytes in memory with one zlib call, and makes large test input by repeating packed data.
 */
#include "peers/gzip.h"

#include <zlib.h>

QByteArray gzipped(QByteArray bytes) {
  constexpr int withGzipFrame = MAX_WBITS + 16;
  z_stream stream{};
  deflateInit2(&stream, Z_BEST_SPEED, Z_DEFLATED, withGzipFrame, 8, Z_DEFAULT_STRATEGY);
  // deflateBound gives the worst-case size, so the single Z_FINISH call has room to complete.
  QByteArray packed(qsizetype(deflateBound(&stream, uLong(bytes.size()))), Qt::Uninitialized);
  stream.next_in = reinterpret_cast<Bytef*>(bytes.data());
  stream.avail_in = uInt(bytes.size());
  stream.next_out = reinterpret_cast<Bytef*>(packed.data());
  stream.avail_out = uInt(packed.size());
  deflate(&stream, Z_FINISH);
  packed.truncate(qsizetype(stream.total_out));
  deflateEnd(&stream);
  return packed;
}

// Gzip members may follow one another: one packed mebibyte of spaces, repeated 50 times, unpacks
// to 50 MiB.
QByteArray gzipBomb(int megabytes) { return gzipped(QByteArray(1 << 20, ' ')).repeated(megabytes); }
