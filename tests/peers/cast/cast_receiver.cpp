/*
 * A datagram search gets a fixed DNS reply that carries the TLS server's port; a sender that
 * connects there comes in through accept(). read() cuts its bytes into frames and hands them to
 * take(), which answers through reply() or passes launcher requests on to command(). A complaint
 * ends in switchOff(). They share the session text: empty means that no app runs, and a timer
 * fills it a moment after a LAUNCH.
 */
#include "peers/cast/cast_receiver.h"

#include <QNetworkDatagram>
#include <QSslKey>
#include <QtEndian>
#include <openssl/pem.h>
#include <protozero/pbf_reader.hpp>
#include <protozero/pbf_writer.hpp>

namespace {

const std::string castSpace = "urn:x-cast:com.google.cast.";
// The 24th byte is the literal's own closing zero, which ends a DNS name; the labels before it
// take 12 + 5 + 6 = 23 bytes.
const QByteArray serviceName("\x0b_googlecast\x04_tcp\x05local", 24);

template <class Write> QByteArray pemOf(Write write) {
  const std::unique_ptr<BIO, decltype(&BIO_free)> memory(BIO_new(BIO_s_mem()), BIO_free);
  write(memory.get());
  char* bytes = nullptr;
  const long size = BIO_get_mem_data(memory.get(), &bytes);
  return {bytes, size};
}

QSslConfiguration selfSigned() {
  const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
  const std::unique_ptr<X509, decltype(&X509_free)> paper(X509_new(), X509_free);
  X509_gmtime_adj(X509_getm_notBefore(paper.get()), 0);
  X509_gmtime_adj(X509_getm_notAfter(paper.get()), 24 * 3600);
  X509_NAME_add_entry_by_txt(X509_get_subject_name(paper.get()), "CN", MBSTRING_ASC,
                             reinterpret_cast<const unsigned char*>("receiver"), -1, -1, 0);
  // The issuer is the certificate's own subject. Names and key must be in place before
  // X509_sign(), as the signature covers them.
  X509_set_issuer_name(paper.get(), X509_get_subject_name(paper.get()));
  X509_set_pubkey(paper.get(), key.get());
  X509_sign(paper.get(), key.get(), EVP_sha256());

  QSslConfiguration tls = QSslConfiguration::defaultConfiguration();
  tls.setPeerVerifyMode(QSslSocket::VerifyNone);
  tls.setLocalCertificate(
      QSslCertificate(pemOf([&](BIO* out) { PEM_write_bio_X509(out, paper.get()); })));
  tls.setPrivateKey(QSslKey(pemOf([&](BIO* out) {
                              PEM_write_bio_PrivateKey(out, key.get(), nullptr, nullptr, 0, nullptr,
                                                       nullptr);
                            }),
                            QSsl::Ec));
  return tls;
}

// Keeps the last `size` bytes, at most 4: bigEndian(12, 2) gives 00 0C. A larger value loses its
// upper bytes.
QByteArray bigEndian(quint32 value, int size) {
  QByteArray bytes(4, 0);
  qToBigEndian(value, bytes.data());
  return bytes.last(size);
}

QByteArray counted(const QByteArray& text) { return char(text.size()) + text; }

QByteArray dnsRecord(const QByteArray& name, int type, const QByteArray& data) {
  return name + bigEndian(type, 2) + bigEndian(1, 2) + bigEndian(10, 4) +
         bigEndian(data.size(), 2) + data;
}

} // namespace

CastReceiver::CastReceiver(QString name) : _name(std::move(name)) {
  _server.setSslConfiguration(selfSigned());
  if (!_search.bind(QHostAddress::LocalHost) || !_server.listen(QHostAddress::LocalHost))
    throw std::runtime_error("the receiver has no port");
  QObject::connect(&_search, &QUdpSocket::readyRead, [this] { answerSearch(); });
  QObject::connect(&_server, &QSslServer::pendingConnectionAvailable, [this] { accept(); });
  _appStart.setSingleShot(true);
  // _launch still holds the LAUNCH, so this late status carries its request id. Sessions count up
  // from 1, which makes the first transport "transport-1".
  _appStart.callOnTimeout([this] {
    _session = std::to_string(++_sessions);
    reply(_launch, status());
  });
}

QString CastReceiver::searchAddress() const { return u"127.0.0.1:%1"_qs.arg(_search.localPort()); }

void CastReceiver::answerSearch() {
  while (_search.hasPendingDatagrams()) {
    const QNetworkDatagram search = _search.receiveDatagram();
    const QByteArray question = serviceName + bigEndian(12, 2) + bigEndian(1, 2);
    if (search.data().mid(12) != question) continue;

    // Two set top bits mark a DNS pointer, and 12 is the offset just behind the header, where the
    // question's name begins.
    const QByteArray service = bigEndian(0xC000 + 12, 2); // points into the question
    const QByteArray instance = counted("Chromecast-5f1c") + service;
    const QByteArray host = counted("5f1c") + counted("local") + '\0';
    // The header repeats the search's id and announces one question, one answer and three
    // additional records. These are TXT, SRV and A, so port and address come without a second
    // search.
    _search.writeDatagram(search.makeReply(
        search.data().first(2) + QByteArray::fromHex("8400 0001 0001 0000 0003") + question +
        dnsRecord(service, 12, instance) +
        dnsRecord(instance, 16, counted("md=Chromecast") + counted("fn=" + _name.toUtf8())) +
        dnsRecord(instance, 33, bigEndian(0, 4) + bigEndian(port(), 2) + host) +
        dnsRecord(host, 1, bigEndian(0x7F000001, 4))));
  }
}

void CastReceiver::accept() {
  if (_sender) read(); // the last words of the one before
  switchOff();
  _sender = qobject_cast<QSslSocket*>(_server.nextPendingConnection());
  QObject::connect(_sender, &QSslSocket::readyRead, &_appStart, [this] { read(); });
  // Bytes may have arrived before readyRead was connected, and no signal need follow for them.
  read();
}

// Leaves the session alone, so a running app outlives its sender, but calls off a pending start.
// The socket goes by deleteLater(), since read() may get here from within the socket's own signal.
void CastReceiver::switchOff() {
  _appStart.stop();
  _unread.clear();
  _greeted.clear();
  if (auto* sender = std::exchange(_sender, nullptr)) {
    sender->disconnect(&_appStart);
    sender->deleteLater();
  }
}

void CastReceiver::quitApp() {
  _session.clear();
  reply(_launch, status());
}

void CastReceiver::read() {
  _unread += _sender->readAll();
  // A frame is four bytes of length and then the message. With a length of 300, nothing is taken
  // until 304 bytes are there; a part waits in _unread for the next call.
  while (_unread.size() >= 4) {
    const qsizetype size = qFromBigEndian<quint32>(_unread.constData());
    if (_unread.size() < 4 + size) return;
    const QByteArray frame = _unread.sliced(4, size);
    _unread.remove(0, 4 + size);

    // Stands unless take() replaces it: a missing field makes at() throw, and the empty handler
    // leaves this complaint in place.
    const char* complaint = "a malformed frame";
    try {
      // Numbers are kept as text so that one map holds all fields: 1 is the protocol version, 2 to
      // 4 are source, destination and namespace, 5 is the payload's type and 6 the JSON.
      std::map<int, std::string> fields;
      for (protozero::pbf_reader reader(frame.constData(), size); reader.next();) {
        const bool isText = reader.wire_type() == protozero::pbf_wire_type::length_delimited;
        const int tag = int(reader.tag());
        fields[tag] = isText ? reader.get_string() : std::to_string(reader.get_enum());
      }
      const auto payload = json::parse(fields.at(6).c_str());
      if (payload && fields.at(1) == "0" && fields.at(5) == "0")
        complaint = take({fields.at(2), fields.at(3), fields.at(4), *payload});
    } catch (const std::exception&) {
    }
    if (!complaint) continue;
    complaints << complaint;
    return switchOff();
  }
}

const char* CastReceiver::take(const Envelope& message) {
  const QString type = json::text(json::at(message.payload, "type"));
  const bool isForApp = runsApp() && message.destination == transport();
  // Comes before the check of the destination, so that a sender may still close its channel to an
  // app that has quit.
  if (message.space == castSpace + "tp.connection" && type == u"CLOSE") {
    _greeted.removeAll(message.destination);
    return nullptr;
  }
  if (!isForApp && message.destination != "receiver-0") return "an unknown destination";
  if (message.space == castSpace + "tp.connection" && type == u"CONNECT") {
    _greeted << message.destination;
    if (!isForApp)
      reply({message.source, message.destination, castSpace + "tp.heartbeat"}, {{"type", "PING"}});
    return nullptr;
  }
  if (!_greeted.contains(message.destination)) return "a message before CONNECT";

  // Heartbeats need no request id, so they are dealt with before one is demanded.
  if (message.space == castSpace + "tp.heartbeat") {
    if (type == u"PING") reply(message, {{"type", "PONG"}});
    pongs += type == u"PONG";
    return nullptr;
  }
  if (!json::at(message.payload, "requestId").is_number()) return "a request without an id";
  if (message.space != castSpace + (isForApp ? "media" : "receiver")) return "a wrong namespace";
  if (!isForApp) return command(message, type);

  if (type == u"LOAD") loads.push_back(message.payload);
  Json playing = Json::array();
  if (!loads.empty())
    playing.push_back({{"mediaSessionId", 1},
                       {"playerState", "PLAYING"},
                       {"media", json::at(loads.back(), "media")}});
  reply(message, {{"type", "MEDIA_STATUS"}, {"status", playing}});
  return nullptr;
}

const char* CastReceiver::command(const Envelope& message, const QString& type) {
  if (type == u"LAUNCH") {
    if (refusesLaunch || json::at(message.payload, "appId") != "CC1AD845") {
      reply(message, {{"type", "LAUNCH_ERROR"}, {"reason", "NOT_FOUND"}});
      return nullptr;
    }
    // The request id is saved for the status that follows the start; the envelope below has no
    // payload, so the first status goes without it. Another LAUNCH within the 50 ms restarts the
    // timer and replaces this one.
    _launch = message;
    _session.clear();
    _appStart.start(50);
    reply({message.source, message.destination, message.space}, status()); // no app yet
    return nullptr;
  }
  if (type == u"STOP") {
    if (json::at(message.payload, "sessionId") != _session) return "STOP for another session";
    _session.clear();
  } else if (type != u"GET_STATUS") {
    return "an unknown command";
  }
  reply(message, status());
  return nullptr;
}

Json CastReceiver::status() const {
  Json apps = Json::array();
  if (runsApp())
    apps.push_back({{"appId", "CC1AD845"},
                    {"displayName", "Default Media Receiver"},
                    {"namespaces", Json::array({{{"name", castSpace + "media"}}})},
                    {"sessionId", _session},
                    {"transportId", transport()}});
  return {{"type", "RECEIVER_STATUS"}, {"status", {{"applications", apps}}}};
}

// `to` is the message being answered, so source and destination change places. Without a connected
// sender the reply is dropped, so the timer and quitApp() needn't check for one.
void CastReceiver::reply(const Envelope& to, Json payload) {
  if (!_sender || _sender->state() != QAbstractSocket::ConnectedState) return;
  if (const auto id = json::integer(json::at(to.payload, "requestId"))) payload["requestId"] = *id;
  std::string frame;
  protozero::pbf_writer writer(frame);
  writer.add_enum(1, 0);
  writer.add_string(2, to.destination);
  writer.add_string(3, to.source);
  writer.add_string(4, to.space);
  writer.add_enum(5, 0);
  writer.add_string(6, payload.dump());
  _sender->write(bigEndian(frame.size(), 4) + QByteArray::fromStdString(frame));
}
