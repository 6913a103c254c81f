/*
 * Asks the user for a room code, acts on it behind a spinner and tells the outcome in a toast.
 * Watch parties go through `PartySession`, which keeps the room afterwards. A television's room is
 * opened by `deliver` for a single cast and let go as soon as the answer or the silence is known.
 * Both ways of sending to a television first need a stream that can be named without the source's
 * login, and then meet in `castTo`.
 */
#include "rooms/room_dialogs.h"

#include "playback/ahead/preload.h"
#include "rooms/party_session.h"
#include "rooms/room_streams.h"
#include "store/store.h"
#include "ui/texts/i18n.h"

namespace {

void tellLoginWouldShow() {
  showToast(I18n::l("Ce titre ne peut pas être envoyé sans dévoiler les identifiants de la source.",
                    "This title cannot be sent without revealing the source's credentials."));
}

SpinnerOptions sending() { return {.label = I18n::l("Envoi vers la TV…", "Sending to the TV…")}; }

/// Gives what there is to say about it.
QCoro::Task<QString> deliver(QString code, Room::Cast cast, QString whenTaken, QString whenFailed) {
  // The prefix keeps televisions apart from watch parties, whose rooms start with "wp-": the same
  // digits name two different rooms.
  const PartyRoom::Ptr tv = co_await PartyRoom::open(u"dev-"_qs + code);
  if (!tv) co_return whenFailed;
  // `tv` is what holds the room open while the answer is awaited; it is released when this
  // coroutine ends. Silence is told apart from failure, since the cast may have arrived without an
  // answer.
  const bool isTaken = co_await tv->reach(cast);
  co_return isTaken ? whenTaken : nobodyAnswered();
}

QCoro::Task<> castTo(QString code, Room::Cast cast, QString whenTaken, QString whenFailed) {
  Preload::get().rest(10min); // the television needs the subscription's line
  const auto told = co_await runWithSpinner(deliver(code, cast, whenTaken, whenFailed), sending());
  // There is a text to show only if the user has not cancelled; a cancelled sending ends without a
  // toast.
  if (!told.cancelled) showToast(*told.value);
}

QCoro::Task<> offerToLeaveParty() {
  PartySession& party = PartySession::get();
  const Question question{.title = u"Watch party"_qs,
                          .text = I18n::l("Une watch party est active · code %1.",
                                          "A watch party is running · code %1.")
                                      .arg(party.code()),
                          .yes = I18n::l("Quitter la party", "Leave the party"),
                          .no = I18n::l("OK", "OK"),
                          .danger = true};
  if (co_await confirm(question)) party.leave();
}

} // namespace

// Sets the hint and the length itself, whatever the caller gave. Calling off and entering only
// blanks both come back as an empty string, so callers stop on empty without telling the two
// apart.
QCoro::Task<QString> askRoomCode(Prompt prompt) {
  prompt.hint = u"00000000"_qs;
  prompt.maxLength = 32;
  co_return (co_await promptText(prompt)).value_or(QString()).trimmed();
}

QString nobodyAnswered() {
  return I18n::l("Personne n'a encore répondu : vérifie le code affiché à l'écran.",
                 "Nobody has answered yet: check the code on the screen.");
}

QCoro::Task<> joinWatchParty(Prompt prompt, QString whenFailed) {
  const QString code = co_await askRoomCode(prompt);
  if (code.isEmpty()) co_return;
  const auto joined = co_await runWithSpinner(PartySession::get().join(code));
  if (joined.cancelled) co_return;
  using enum PartySession::Joined;
  // Unanswered is no failure: the session goes on listening in that room and enters the party if
  // somebody answers later. Hence the toast asks to check the code instead of saying that joining
  // failed.
  showToast(*joined.value == Yes
                ? I18n::l("Connecté ! La lecture démarrera quand l'hôte lancera le film.",
                          "Connected! Playback starts when the host plays.")
            : *joined.value == Unanswered ? nobodyAnswered()
                                          : whenFailed);
}

QCoro::Task<> watchPartyQuick() {
  // This is a plain function that hands on the task of the dialog it picks. It must not use
  // `co_await` or `co_return` unless both returns are changed as well.
  if (PartySession::get().isActive()) return offerToLeaveParty();
  const QString text =
      I18n::l("Pour en créer une : lance un film, puis Réglages → Watch party dans le lecteur.",
              "To host one: play a movie, then Settings → Watch party in the player.") +
      u"\n\n"_qs +
      I18n::l("Entre le code partagé par l'hôte :", "Enter the code shared by the host:");
  return joinWatchParty(
      {.title = u"Watch party"_qs, .text = text, .yes = I18n::l("Rejoindre", "Join")},
      I18n::l("Connexion impossible — vérifie le code.", "Could not connect — check the code."));
}

static QString whereToReceive() {
  return I18n::l(
      "Sur la TV : Paramètres → Profil et langue → Appareils & foyer → Recevoir. Tape ici "
      "le code affiché.",
      "On the TV: Settings → Profile & language → Devices & household → Receive. Type the "
      "code shown there.");
}

QCoro::Task<> sendToTv(MediaItem version, QString title) {
  Settings& settings = Store::get().settings();
  const QString code =
      co_await askRoomCode({.title = I18n::l("Envoyer sur la TV", "Send to the TV"),
                            .text = whereToReceive(),
                            .value = settings.get(setting::lastCastCode)});
  if (code.isEmpty() || !Store::get().sources().current()) co_return;
  // Remembered before anything is sent, so the next prompt offers this code even if the title has
  // no link or the television can't be reached.
  settings.set(setting::lastCastCode, code);

  // A copy, because the current source may change while the coroutine waits below, and the link
  // must be made for the same source that was asked for it.
  const Source source = *Store::get().sources().current();
  const auto found =
      co_await runWithSpinner(withTimeout(playRequestFor(source, version), 20s), sending());
  if (found.cancelled) co_return;
  // A lookup that brought no request within the 20 s gives an empty one here, so it ends in the
  // same toast as a request without an address.
  const QString address = found.value->value_or(PlayRequest()).url;
  if (address.isEmpty())
    co_return showToast(
        I18n::l("Lien introuvable pour ce titre.", "No playable link for this title."));
  auto stream = streamForRoom(address, version, source.id);
  if (!stream) co_return tellLoginWouldShow();

  stream->title = title;
  co_await castTo(code, {*stream}, I18n::l("Envoyé sur la TV", "Sent to the TV"),
                  I18n::l("TV introuvable — vérifie le code.", "TV not found — check the code."));
}

QCoro::Task<> resumeOnTv(WatchEntry entry) {
  if (entry.url.isEmpty())
    co_return showToast(
        I18n::l("Ouvre la fiche et lance la lecture une fois — ensuite l'envoi TV sera possible.",
                "Open the details page and play once — then sending to the TV becomes available."));
  // Uses the address stored with the entry, so nothing has to be looked up, and the entry's own
  // source, which need not be the current one. Both checks come before the prompt: nobody types a
  // code for a title that can't be sent.
  auto stream = streamForRoom(entry.url, {.kind = entry.kind, .id = entry.id}, entry.sourceId);
  if (!stream) co_return tellLoginWouldShow();
  const QString code = co_await askRoomCode(
      {.title = I18n::l("Reprendre sur la TV", "Resume on the TV"), .text = whereToReceive()});
  if (code.isEmpty()) co_return;

  const int seconds = int(entry.positionSeconds);
  // The television gets the exact second while the toast shows whole minutes: 5459 s is sent as
  // 5459 and shown as 90 min.
  stream->title = entry.title;
  stream->seconds = seconds;
  co_await castTo(code, {*stream},
                  I18n::l("Envoyé — la TV reprend à %1 min ✓", "Sent — the TV resumes at %1 min ✓")
                      .arg(seconds / 60),
                  I18n::l("Connexion impossible — vérifie le code sur la TV.",
                          "Could not connect — check the code on the TV."));
}
