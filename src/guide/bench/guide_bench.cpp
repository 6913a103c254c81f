// Builds the guide file of a 200 MB XMLTV document with 5,000 channels beside xmllint, which only
// reads the document. Then it refreshes that guide as the program does, and watches the memory and
// the interface thread meanwhile.

#include "base/files.h"
#include "base/http.h"
#include "guide/xmltv/guide_builder.h"
#include "guide/xmltv/xmltv_guide.h"
#include "peers/peers.h"
#include "sources/testing/peer_sources.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QProcess>
#include <QTemporaryDir>
#include <cstdio>

namespace {

constexpr int rounds = 5;

void floorRead(const QString& document) {
  if (QProcess::execute("xmllint", {"--stream", "--noout", document}) != 0)
    qFatal("xmllint failed or is missing");
}

Result<> download(const QString& url, const QString& path) {
  QFile file(path);
  file.open(QIODevice::WriteOnly);
  return finished(Http::stream({.url = url, .timeout = 0s}, [&](const QByteArray& piece) -> Result<> {
    if (file.write(piece) != piece.size()) return Failure(Failure::Storage, file.errorString());
    return {};
  }));
}

} // namespace
