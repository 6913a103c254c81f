/*
 * Finds Cast devices with a hand-built DNS question over UDP. `search` sends it at once and again
 * every 1.5 seconds, and hands each datagram that comes within the span to `readAnswer`, which
 * walks the records with a reader that notices the packet's end. The records of one device may
 * come in any order, so they are gathered by name first and joined at the end.
 */
#include "casting/cast_discovery.h"

#include <QNetworkDatagram>
#include <QNetworkInterface>
#include <QUdpSocket>
#include <QUrl>

namespace {

constexpr QLatin1String castService("._googlecast._tcp.local");
constexpr qsizetype mostCastDevices = 64;
enum DnsType { AddressRecord = 1, PointerRecord = 12, TextRecord = 16, ServiceRecord = 33 };

// A name travels as labels behind their lengths: past the leading dot, "_googlecast" goes as 11
// and its bytes, "_tcp" as 4, "local" as 5, and a zero ends it. Type and class follow in two bytes
// each.
QByteArray castQuestion() {
  QByteArray packet = QByteArray::fromHex("0001 0000 0001 0000 0000 0000"); // one question
  for (const QByteArray& label : QByteArray(castService.data() + 1).split('.'))
    packet += char(label.size()) + label;
  return packet + '\0' + '\0' + char(PointerRecord) + '\0' + '\1';
}

/// Reads a DNS packet. Beyond its end everything reads as zero, and the reader is broken.
class DnsReader {
public:
  explicit DnsReader(const QByteArray& packet, qsizetype at = 0) : _packet(packet), _at(at) {}

  // `bytes` moves on by the full count asked for, even past the end, and that is how a short read
  // shows. Standing right at the end is still whole.
  bool isBroken() const { return _at > _packet.size(); }
  qsizetype at() const { return _at; }

  QByteArray bytes(qsizetype count) { return _packet.mid(std::exchange(_at, _at + count), count); }

  quint32 number(int size) {
    quint32 value = 0;
    // Big-endian: 01 2C gives 300. The cast keeps bytes above 127 from turning negative.
    for (const char byte : bytes(size)) value = value << 8 | quint8(byte);
    return value;
  }

  /// `jumps` ends a name whose pointers lead in a circle.
  QString name(int jumps = 8) {
    QStringList labels;
    while (const quint32 size = number(1)) {
      if (size < 0xC0) {
        labels << QString::fromUtf8(bytes(size));
        continue;
      }
      // A pointer: its low 14 bits count from the packet's start, so C0 0C leads to offset 12,
      // just behind the header. It ends the name, and a second reader follows it so that this one
      // stays behind the two pointer bytes.
      const quint32 rest = (size & 0x3F) << 8 | number(1);
      if (jumps > 0) labels << DnsReader(_packet, rest).name(jumps - 1);
      break;
    }
    return labels.join(u'.');
  }

private:
  const QByteArray& _packet;
  qsizetype _at;
};

// `end` is a position in the packet, not a length. The reader is a copy, so the caller's doesn't
// move. An entry "fn=Kitchen" gives "Kitchen".
QString friendlyNameIn(DnsReader text, qsizetype end) {
  while (text.at() < end) {
    const QByteArray entry = text.bytes(text.number(1));
    if (entry.startsWith("fn=")) return QString::fromUtf8(entry.sliced(3));
  }
  return {};
}

void askEverywhere(QUdpSocket& socket, const QHostAddress& host, quint16 port) {
  if (!host.isMulticast()) return void(socket.writeDatagram(castQuestion(), host, port));
  // A multicast datagram leaves by one interface, so it is sent once for each that can carry it.
  for (const QNetworkInterface& network : QNetworkInterface::allInterfaces()) {
    if (!network.flags().testFlags(QNetworkInterface::IsRunning | QNetworkInterface::CanMulticast))
      continue;
    socket.setMulticastInterface(network);
    socket.writeDatagram(castQuestion(), host, port);
  }
}

} // namespace

QList<CastDevice> CastDiscovery::readAnswer(const QByteArray& packet, const QHostAddress& sender) {
  struct Instance {
    QString name;
    QString host;
    quint16 port;
  };
  QList<Instance> instances;
  QHash<QString, QString> friendlyNames;
  QHash<QString, QHostAddress> addresses;

  DnsReader reader(packet, 2);
  if (!(reader.number(2) & 0x8000)) return {}; // a question
  quint32 questions = reader.number(2), records = 0;
  // Answers, authority and additional records share one layout and are read as a single run.
  for (int section = 0; section < 3; ++section) records += reader.number(2);
  for (; questions > 0 && !reader.isBroken(); --questions) {
    reader.name();
    reader.bytes(4);
  }
  for (; records > 0; --records) {
    const QString name = reader.name();
    const quint32 type = reader.number(2);
    reader.bytes(6); // class and lifetime
    const quint32 size = reader.number(2);
    // `data` looks into the record while `reader` steps over it by its stated size, so unknown
    // types need no handling. The check for the end comes before anything of a cut record is kept.
    DnsReader data = reader;
    reader.bytes(size);
    if (reader.isBroken()) break;

    if (type == AddressRecord) addresses[name] = QHostAddress(data.number(4));
    if (type == TextRecord) friendlyNames[name] = friendlyNameIn(data, reader.at());
    if (type == ServiceRecord && name.endsWith(castService, Qt::CaseInsensitive)) {
      data.bytes(4); // priority and weight
      // The port stands before the host's name in the packet, so it has to be read first.
      const auto port = quint16(data.number(2));
      instances.append({name, data.name(), port});
    }
  }

  QList<CastDevice> devices;
  for (const auto& [name, host, port] : instances) {
    // Without a friendly name, "Den-1._googlecast._tcp.local" is shown as "Den-1"; without an
    // address record, the sender's address is taken.
    const QString friendly = friendlyNames.value(name);
    devices.append({friendly.isEmpty() ? name.chopped(castService.size()) : friendly,
                    addresses.value(host, sender), port});
  }
  return devices;
}

QCoro::Task<QList<CastDevice>> CastDiscovery::search(QString target, Millis span) {
  const QUrl where(u"udp://"_qs + target);
  const QHostAddress host(where.host());
  QList<CastDevice> found;
  QUdpSocket socket;
  // QHostAddress resolves no names, so only a numeric address gets past this.
  if (host.isNull() || !socket.bind(host.isLoopback() ? host : QHostAddress(QHostAddress::AnyIPv4)))
    co_return found;

  QObject::connect(&socket, &QUdpSocket::readyRead, &socket, [&] {
    while (socket.hasPendingDatagrams()) {
      const QNetworkDatagram answer = socket.receiveDatagram(9000);
      for (const CastDevice& device : readAnswer(answer.data(), answer.senderAddress()))
        if (!found.contains(device) && found.size() < mostCastDevices) found << device;
    }
  });
  const auto ask = [&] { askEverywhere(socket, host, quint16(where.port(5353))); };
  Timer again; // datagrams get lost, on Wi-Fi above all
  again.every(1500ms, ask);
  ask();
  // The whole span is waited out, however early answers come. `found` is declared before `socket`
  // and so outlives the handler that fills it.
  co_await delay(span);
  co_return found;
}
