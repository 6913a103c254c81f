/*
 * Asks for mood, company and time in turn and builds the wish that the candidates are chosen by.
 * `_step` decides which question and answers are shown and how answer() reads a place, and the
 * third answer emits completed(). Stepping back keeps the earlier answers until they are given
 * again.
 */
#include "taste/tonight/tonight_questions.h"

#include "taste/taste_profile.h"
#include "ui/texts/i18n.h"

namespace {

// In the order of their answers.
enum class Companions { Alone, Couple, Family, Friends };
enum class TimeAtHand { Short, Evening, Episode };

QVariant answerCard(const QString& text, const QString& icon) {
  return QVariantMap{{"text", text}, {"icon", icon}};
}

} // namespace

QString TonightQuestions::question() const {
  if (_step == Mood) return I18n::l("Ce soir, tu veux…", "Tonight you feel like…");
  if (_step == Company) return I18n::l("Tu regardes…", "Watching…");
  return I18n::l("Tu as combien de temps ?", "How much time?");
}

// Empty once all questions are answered, which makes answer() refuse further places.
QVariantList TonightQuestions::answers() const {
  if (_step == Company)
    return {answerCard(I18n::l("Seul(e)", "Alone"), "person"),
            answerCard(I18n::l("En couple", "As a couple"), "favorite"),
            answerCard(I18n::l("En famille", "With the family"), "family_restroom"),
            answerCard(I18n::l("Entre amis", "With friends"), "groups")};
  if (_step == Time)
    return {answerCard(I18n::l("Moins d'1h45", "Under 1h45"), "timer"),
            answerCard(I18n::l("Toute la soirée", "The whole evening"), "nightlight"),
            answerCard(I18n::l("Un épisode de série", "A series episode"), "tv")};
  QVariantList moods;
  if (_step == Mood)
    for (const Genre& mood : tonightMoods()) moods << answerCard(mood.label, mood.icon);
  return moods;
}

void TonightQuestions::answer(int place) {
  if (place < 0 || place >= answers().size()) return;
  if (_step == Mood) {
    const Genre mood = tonightMoods().at(place);
    _mood = mood.stored;
    _wish.genres = mood.genres;
    // Reads the mood and its genres, so both must be set before this.
    recordMood(1);
  } else if (_step == Company) {
    _wish.family = Companions(place) == Companions::Family;
  } else {
    _isShortOfTime = TimeAtHand(place) == TimeAtHand::Short;
    _wish.kind = TimeAtHand(place) == TimeAtHand::Episode ? MediaKind::series : MediaKind::vod;
  }
  // completed() goes first: the evening begins to gather, and those who hear changed() already
  // find it in that stage.
  if (++_step == Answered) emit completed();
  emit changed();
}

void TonightQuestions::stepBack() {
  // From the finished state this returns to the time question; at the mood it stays.
  _step = std::max<int>(_step - 1, Mood);
  emit changed();
}

void TonightQuestions::recordMood(int weight) const {
  // A mood without genres says nothing about taste, so nothing is scored.
  if (_wish.genres) TasteProfile::recordGenres({_mood}, weight);
}
