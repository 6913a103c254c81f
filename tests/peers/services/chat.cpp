/*
 * Answers a chat request without a model: a phrase in the first message, the rules, decides
 * between a recap, a list of titles and an invented plot, and the last message is the material.
 */
#include "peers/services/chat.h"

#include "peers/household/words.h"

namespace {

/// The summaries stand one to a line, after " : ".
QString recapOf(const QString& question) {
  QStringList sentences;
  // The first two lines are skipped. Of each other line the first sentence after the first " : "
  // is kept: "2 : Anna leaves. Bob stays." gives "Anna leaves."
  for (const QString& line : question.split(u'\n').mid(2))
    sentences << line.section(" : ", 1).section(u'.', 0, 0) + u'.';
  // The last six remain; of eight, the first two go.
  return sentences.mid(std::max(sentences.size() - 6, qsizetype(0))).join(u' ');
}

} // namespace

ServedReply Chat::reply(const QString&, const ServedRequest& request) {
  const auto messages = QJsonDocument::fromJson(request.body)["messages"].toArray();
  if (request.method != "POST" || messages.isEmpty()) return ServedReply::empty(400);
  const QString rules = messages.first()["content"].toString();
  const QString question = messages.last()["content"].toString();

  Dice dice(question);
  const auto& words = Words::of(rules.contains("en français"));
  const QString text = rules.contains("previously on")     ? recapOf(question)
                       : rules.contains("liste de titres") ? titlesFor(question)
                                                           : words.plot(dice);
  return jsonReply({{"content", text}});
}

/// Numbered, as such models do whatever they are told; one of the titles is in no catalog.
QString Chat::titlesFor(const QString& wish) const {
  Dice dice(wish);
  QStringList lines{"1. The Film That Never Was"};
  // Up to seven films and seven series follow the invented title, numbered from 2. An empty list
  // is passed over, as there is nothing to pick from.
  for (const auto* titles : {&_household.films, &_household.series})
    for (int pick = 0; pick < 7 && !titles->isEmpty(); ++pick)
      lines << u"%1. "_qs.arg(lines.size() + 1) + dice.pick(*titles).work;
  return lines.join(u'\n');
}
