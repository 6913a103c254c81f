/*
 * Turns a description in the search bar into cards: the chat is asked for titles, its answer is
 * split into lines, and each title is looked up in the current source. The cards are handed to the
 * drill as AI results, which the wall then shows. One turn covers the whole search, and it is
 * checked after each wait, so a stopped or replaced search has no further effect. Changing the
 * query while a search runs stops it.
 */
#include "browse/wall/ai_search.h"

#include "backend/backend.h"
#include "base/endpoints.h"
#include "base/pattern.h"
#include "catalog/catalog_db.h"
#include "taste/taste_profile.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

namespace {

constexpr int shortestDescription = 3;
constexpr int answerTokens = 300;
constexpr int cardsPerTitle = 4;

/// French, whatever the interface speaks.
Json messagesFor(const QString& description) {
  // The rules ask for one title per line because titlesIn splits the answer at line breaks.
  QString rules = "Tu réponds UNIQUEMENT par une liste de titres de films ou séries, un par "
                  "ligne, sans numéro ni autre texte.";
  if (const QString taste = TasteProfile::summary(); !taste.isEmpty())
    rules += " Profil de goût de l'utilisateur (à privilégier en cas d'ambiguïté) : " + taste;
  return {{{"role", "system"}, {"content", rules}},
          {{"role", "user"},
           {"content", u"Donne jusqu'à 12 titres correspondant à : \"%1\""_qs.arg(description)}}};
}

/// So short a page is filled up with similar titles: they count only where none holds the title.
Cards closestTo(const QString& title, const Cards& found) {
  Cards holding = found;
  holding.removeIf([&](const VariantGroup& card) {
    return !card.item.name.contains(title, Qt::CaseInsensitive);
  });
  // If no card holds the title in its name, the similar ones are kept, so a title spelled
  // differently can still bring results.
  return holding.isEmpty() ? found : holding;
}

} // namespace

AiSearch::AiSearch(const TitleShelf& shelf, Drill& drill, QObject* parent)
    : QObject(parent), _shelf(shelf), _drill(drill) {
  connect(&drill, &Drill::choicesChanged, this, [this] {
    // Choices other than the query may change without ending the search. Nothing happens when no
    // search is running.
    if (_askedFor && _askedFor != _drill.choices().query) stop();
  });
}

bool AiSearch::isAvailable() { return Endpoints::get().hasBackend(); }

QStringList AiSearch::titlesIn(const QString& answer) {
  static const Pattern marks(uR"(^[\s\d.)«»"-]+|["«»]+\s*$)");
  QStringList titles;
  for (const QString& line : answer.split(u'\n'))
    if (const QString title = marks.replaced(line, u"").trimmed().toLower(); title.size() >= 2)
      titles << title;
  return titles;
}

void AiSearch::start() {
  // Text that was typed but not yet taken over has to reach the choices first, or the query read
  // next would be out of date.
  _drill.takeTypedText();
  const QString description = _drill.choices().query;
  // A description that the audience may not use gives empty results at once, and the chat is not
  // asked.
  if (!Audience::current().allows(description)) return show({});
  // A description of two characters or fewer leads to the hint below.
  if (description.size() >= shortestDescription) return detach(search(description));
  showToast(
      {.text = I18n::l("Recherche IA : écris ce que tu cherches dans la barre (ex. « films de "
                       "braquage », « comédies des années 80 »), puis appuie sur IA.",
                       "AI search: type what you want in the bar (e.g. \"heist movies\", "
                       "\"80s comedies\"), then tap AI."),
       .duration = 6s,
       .icon = "wand_stars"});
}

QCoro::Task<> AiSearch::search(QString description) {
  const auto wanted = _turn.next();
  // This is set before the signal and the first wait, so a change of the query can already be
  // compared with it.
  _askedFor = description;
  emit changed();
  const auto answer = co_await Backend::aiChat(messagesFor(description), answerTokens);
  if (!wanted()) co_return;

  Cards cards;
  for (const QString& title : titlesIn(answer.value_or(QString()))) {
    const auto found =
        co_await CatalogDb::page(_shelf.source.id, _shelf.kind, Audience::current(),
                                 {.limit = cardsPerTitle, .query = title, .excludeAdult = false});
    // The drill may have moved on during each lookup, so the remaining titles are not asked for in
    // vain.
    if (!wanted()) co_return;
    cards += closestTo(title, found.valueOr({})); // the wall shows a card once
  }
  // The search is ended before its results are shown, so the change of choices that they cause
  // finds nothing left to stop.
  stop();
  // If the chat fails, the former results stay. An answer without any match does replace them,
  // with an empty list.
  if (answer) show(cards);
}

void AiSearch::stop() {
  _turn.end();
  _askedFor.reset();
  emit changed();
}

void AiSearch::show(const Cards& cards) {
  _drill.change([&](DrillChoices& choices) { choices.aiResults = cards; });
}
