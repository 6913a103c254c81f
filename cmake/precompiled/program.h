// The libraries' headers that nearly every source reaches, compiled once. Sources still include
// what they use. None of our own belongs here: a change to it would rebuild everything.

#include <QCoroTask>
#include <QGuiApplication>
#include <QQmlEngine>
#include <QQuickItem>
#include <QQuickWindow>
#include <QtCore>
#include <deque>
#include <nlohmann/json.hpp>
#include <random>
#include <ranges>
#include <set>
#include <span>

// Never called: what it instantiates, no source has to.
inline void instantiateCommonTemplates() {
  nlohmann::ordered_json json = {{"", 0}, {"", ""}, {"", true}, {"", 0.5}, {"", qint64()}};
  json[""] = nlohmann::ordered_json::array();
  json.push_back(nlohmann::ordered_json::object());
  json.erase("");
  for (const auto& member : json.items()) json[member.key()] = json == member.value();
  for (const auto& element : std::as_const(json)) (void)element.dump();

  QStringList texts{QString()};
  texts << texts;
  QSet<QString>().insert({});
  QHash<QString, QString>().insert({}, {});
  QHash<QString, int>().insert({}, {});
  QVariantMap{{{}, {}}}.insert({}, {});
}
