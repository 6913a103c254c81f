#pragma once

#include "peers/latin1.h"
#include "peers/services/service.h"

/// The public subtitle service: one result per language for any title. It wants its key on every
/// call, a login before a download, and a client that names itself.
class SubtitleService final : public Service {
public:
  // Invented: they open nothing but the peers.
  static constexpr char key[] = "demo-key";
  static constexpr char user[] = "anna";
  static constexpr char password[] = "demo-subtitles";
  // What a file shows, from the first second to the last. Many are still written in the charset of
  // their country, which nobody names.
  static constexpr char line[] = "Found at the Café du Cœur, and fetched.";
  static constexpr char russianLine[] = "Мы нашли это в кафе у моря.";
  /// In UTF-8, after a damaged letter.
  static constexpr char frenchLine[] = "Trouvé à Évian, près du lac gelé.";

  explicit SubtitleService(const DemoProvider& provider) : _provider(provider) {}

  std::optional<ServedReply> answer(const ServedRequest& request, HttpCall&) override {
    const QString path = request.path();
    if (path == u"/subtitle-files/%1.srt"_qs.arg(russianId))
      return file(QStringEncoder("windows-1251").encode(QString::fromUtf8(russianLine)));
    if (path == u"/subtitle-files/%1.srt"_qs.arg(frenchId))
      return file(QByteArray("D\xc3j\xc3\xa0 ! ") + frenchLine);
    if (path.startsWith("/subtitle-files/")) return file(latin1Of(QString::fromUtf8(line)));
    if (path != "/api/v1/subtitles" && path != "/api/v1/login" && path != "/api/v1/download")
      return std::nullopt;
    if (request.header("Api-Key") != key || !request.header("User-Agent").startsWith("Tavlo"))
      return ServedReply::empty(403);
    if (path.endsWith("subtitles")) return search(request);

    const auto body = QJsonDocument::fromJson(request.body).object();
    if (path.endsWith("login"))
      return body["username"] == user && body["password"] == password
                 ? jsonReply({{"token", token}})
                 : ServedReply::empty(401);
    if (request.header("Authorization") != QByteArray("Bearer ") + token)
      return ServedReply::empty(401);
    if (!body["file_id"].isDouble()) return ServedReply::empty(406);
    return jsonReply(
        {{"link", _provider.urlOf(u"/subtitle-files/%1.srt"_qs.arg(body["file_id"].toInt()))}});
  }

private:
  static constexpr char token[] = "subtitle-session";
  static constexpr int russianId = 4700;
  static constexpr int frenchId = 4711;

  static ServedReply file(const QByteArray& text) {
    return ServedReply::of("text/plain", "1\r\n00:00:00,000 --> 01:00:00,000\r\n" + text + "\r\n");
  }

  static ServedReply search(const ServedRequest& request) {
    const QString release = request.query("query").replace(u' ', u'.') + ".WEB";
    QJsonArray found;
    for (const QString& language : request.query("languages").split(u',', Qt::SkipEmptyParts)) {
      const QJsonArray files{
          QJsonObject{{"file_id", language == "ru" ? russianId : 4711 + int(found.size())}}};
      const QJsonObject about{{"language", language}, {"release", release}, {"files", files}};
      found.append(QJsonObject{{"attributes", about}});
    }
    return jsonReply({{"data", found}});
  }

  const DemoProvider& _provider;
};
