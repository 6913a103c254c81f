/*
 * Runs signing in, registering, verifying an address and resetting a password as one form, whose
 * mode decides its texts, its request and what a reply leads to. `openAccount` asks for an adult
 * where needed and opens the screen. There `submit` marks the form busy and `send` posts the
 * request; the reply leads to another mode, ends in a sentence, or brings a token, with which
 * `signIn` asks what is left to ask and switches the account. The form may be gone after a wait,
 * so its coroutines test `alive` before touching it again.
 */
#include "account/screens/account_form.h"

#include "account/sync/cloud_sync.h"
#include "account/user_account.h"
#include "backend/backend.h"
#include "diagnostics/telemetry.h"
#include "pins/pin_question.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/pages/remote_text.h"
#include "ui/texts/i18n.h"

namespace {

// Status 0 stands for a server that wasn't reached, the one case in which `send` offers a retry. A
// status without a sentence of its own is shown as a number.
QString sentenceOfStatus(int status) {
  switch (status) {
  case 0: return I18n::l("Connexion au serveur impossible.", "Cannot reach the server.");
  case 400:
    return I18n::l("Email invalide ou mot de passe trop court (min. 6).",
                   "Invalid email or password too short (min. 6).");
  case 401: return I18n::l("Email ou mot de passe incorrect.", "Wrong email or password.");
  case 403:
    return I18n::l("Compte non vérifié — entre le code reçu par email.",
                   "Account not verified — enter the code you received by email.");
  case 409: return I18n::l("Cet email a déjà un compte.", "This email already has an account.");
  case 429:
    return I18n::l("Trop de tentatives, réessaie dans un instant.",
                   "Too many attempts, try again in a moment.");
  default: return I18n::l("Erreur (%1).", "Error (%1).").arg(status);
  }
}

/// Whether that is the account whose session this device has lost: its household is still here, so
/// signing in to it again lifts nobody's limits.
bool isLostOne(const QString& email) {
  // Case and outer spaces don't count. Without a lost session the answer is false.
  const auto& lost = UserAccount::get().lostSession();
  return lost && lost->email.compare(email.trimmed(), Qt::CaseInsensitive) == 0;
}

QCoro::Task<bool> confirmPark() {
  return confirm(
      {.title = I18n::l("Un autre compte sur cet appareil", "Another account on this device"),
       .text =
           I18n::l("Les sources, profils et historique de l’autre compte seront mis de côté sur "
                   "cet appareil. Ils reviendront si tu te reconnectes à cet autre compte.",
                   "The other account’s sources, profiles and history will be put aside on this "
                   "device. They come back if you sign in to that account again."),
       .yes = I18n::l("Continuer", "Continue")});
}

} // namespace

QCoro::Task<SignIn> openAccount(AuthMode mode, QString email) {
  // Any address but the lost one needs an adult before the screen opens. `signIn` compares again,
  // because the address can still be changed on the form.
  if (!isLostOne(email) && !co_await askAnAdult(PinQuestion::toTakeAHousehold()))
    co_return SignIn::None;
  const QVariant isNew = co_await Pages::get().open("account", {{"mode", mode}, {"email", email}});
  // Success is read from the account itself; the page's value only tells whether that account is
  // new.
  if (!UserAccount::get().isSignedIn()) co_return SignIn::None;
  co_return isNew.toBool() ? SignIn::ToANewAccount : SignIn::ToAnAccount;
}

QCoro::Task<bool> openAccountFrom(AuthMode mode, QString from) {
  const bool isSignedIn = co_await openAccount(mode) != SignIn::None;
  // Each mode other than `Register` is counted as a login.
  Telemetry::event("account_entry", {{"from", from},
                                     {"mode", mode == AccountForm::Register ? "register" : "login"},
                                     {"ok", isSignedIn}});
  co_return isSignedIn;
}

AccountForm::AccountForm(QObject* parent) : QObject(parent) {
  connect(&RemoteText::get(), &RemoteText::pushed, this, [this](const QString& text) {
    if (asksForCode()) return; // which a phone doesn't know, and the address is settled by now
    _email = text;
    // Goes up with each pushed text, even an equal one, which `_email` alone wouldn't show.
    ++_emailRevision;
    emit changed();
  });
}

// Drops the sentences and the retry offer of the form before, but keeps what was typed. A running
// request goes on and the form stays busy until its reply, which `send` then compares with the new
// mode.
void AccountForm::setMode(Mode mode) {
  _mode = mode;
  _offersRetry = false;
  _info.clear();
  _error.clear();
  emit changed();
}

QString AccountForm::title() const {
  switch (_mode) {
  case Login: return I18n::l("Connexion", "Sign in");
  case Register: return I18n::l("Créer un compte", "Create an account");
  case Verify: return I18n::l("Vérification", "Verification");
  default: return I18n::l("Mot de passe oublié", "Forgot password");
  }
}

QString AccountForm::action() const {
  // Only the label differs: a retry goes through `submit` as well and sends the current mode's
  // request again.
  if (_offersRetry) return I18n::l("Réessayer", "Retry");
  switch (_mode) {
  case Login: return I18n::l("Se connecter", "Sign in");
  case Register: return I18n::l("Créer le compte", "Create account");
  case Verify: return I18n::l("Vérifier", "Verify");
  case ResetRequest: return I18n::l("Envoyer le code", "Send code");
  default: return I18n::l("Réinitialiser", "Reset");
  }
}

void AccountForm::submit() {
  // Reads and sets the flag in one step, so a second press during a request does nothing. `stop`
  // is what clears it, so a path that leaves the form open must end there. After a successful
  // sign-in it stays set.
  if (std::exchange(_isBusy, true)) return;
  _info.clear();
  _error.clear();
  _offersRetry = false;
  emit changed();
  detach(send());
}

QCoro::Task<AuthResult> AccountForm::post() const {
  const QString email = _email.trimmed();
  const QString lang = I18n::code(I18n::lang());
  switch (_mode) {
  case Verify: return Backend::authPost("verify", {{"email", email}, {"code", _code.trimmed()}});
  case ResetRequest: return Backend::authPost("request-reset", {{"email", email}, {"lang", lang}});
  case Reset:
    return Backend::authPost(
        "reset", {{"email", email}, {"code", _code.trimmed()}, {"new_password", _password}});
  // Signing in and registering send the same fields and differ only in the endpoint.
  default:
    return Backend::authPost(_mode == Login ? "login" : "register",
                             {{"email", email}, {"password", _password}, {"lang", lang}});
  }
}

QCoro::Task<> AccountForm::send() {
  const auto alive = _life.now();
  const Mode asked = _mode; // the links stay active meanwhile
  const QString email = _email.trimmed();
  const AuthResult reply = co_await post();
  if (!alive()) co_return;

  // The server refuses the login until the address is verified, so the form goes on to the code
  // instead of showing an error.
  if (asked == Login && reply.status == 403)
    co_return goOnWith(Verify, I18n::l("Entre le code de vérification envoyé à %1.",
                                       "Enter the verification code sent to %1.")
                                   .arg(email));
  // The address is remembered in lower case, so that `signIn` still recognises a new account after
  // the code form. If no verification is needed, control falls through to the token below.
  if (asked == Register && reply.status == 200) {
    _registeredEmail = email.toLower();
    if (json::boolean(json::at(reply.data, "needs_verification")))
      co_return goOnWith(
          Verify, I18n::l("Un code a été envoyé à %1.", "A code was sent to %1.").arg(email));
  }
  if (asked == ResetRequest && reply.status == 200)
    co_return goOnWith(
        Reset, I18n::l("Un code de réinitialisation a été envoyé.", "A reset code was sent."));

  const QString token = json::text(json::at(reply.data, "token"));
  // This comes before the comparison of modes, so a token counts even if the user has switched
  // forms meanwhile. The address in the reply goes before the typed one. A 200 without a token
  // falls through and is shown with its number.
  if (reply.status == 200 && !token.isEmpty())
    co_return co_await signIn(token, json::text(json::at(reply.data, "email"), email));
  if (_mode != asked) co_return stop({}); // the sentence would stand on another form
  _offersRetry = reply.status == 0;
  // On these two forms a 401 is about the code, where the general sentence would speak of a wrong
  // password.
  const bool isAboutTheCode = (asked == Verify || asked == Reset) && reply.status == 401;
  stop(isAboutTheCode ? I18n::l("Code incorrect ou expiré.", "Wrong or expired code.")
                      : sentenceOfStatus(reply.status));
}

QCoro::Task<> AccountForm::signIn(QString token, QString email) {
  const auto alive = _life.now();
  UserAccount& account = UserAccount::get();
  // The way back to a lost session's household was opened without a question.
  const bool leadsElsewhere = account.lostSession() && !isLostOne(email);
  // The questions come one after the other, and a refusal skips the rest. An adult is asked for
  // only when a lost session's way in leads to another address; without a lost session
  // `openAccount` has asked already. Parking is confirmed only if the account would put data
  // aside.
  const bool mayGoOn = (!leadsElsewhere || co_await askAnAdult(PinQuestion::toTakeAHousehold())) &&
                       (!account.wouldParkDataFor(email) || co_await confirmPark());
  if (!alive()) co_return;
  if (!mayGoOn) co_return stop({});

  // Another account takes the viewer's pages away, this one too: what follows must not need it.
  const bool isNew = !_registeredEmail.isEmpty() && _registeredEmail == email.trimmed().toLower();
  const bool asksForBeta = isNew && _wantsBeta;
  if (!co_await account.setAccount(token, email)) {
    if (alive())
      stop(
          I18n::l("Les données de l’autre compte n’ont pas pu être mises de côté. Rien n’a changé.",
                  "The other account’s data couldn’t be put aside. Nothing has changed."));
    co_return;
  }
  // Both requests are detached and use nothing of the form, so they go on when it is closed.
  if (asksForBeta) detach(Backend::betaRequest(token));
  detach(CloudSync::get().sync());
  if (alive()) emit signedIn(isNew);
}

QCoro::Task<> AccountForm::askForNewCode() {
  const auto alive = _life.now();
  // Setting the same mode again clears the old sentences and the retry offer before the request
  // starts.
  setMode(_mode);
  const AuthResult reply = co_await Backend::authPost(
      "resend", {{"email", _email.trimmed()}, {"lang", I18n::code(I18n::lang())}});
  if (!alive()) co_return;
  const bool isSent = reply.status == 200;
  _info = isSent ? I18n::l("Nouveau code envoyé.", "New code sent.") : QString();
  _error = isSent ? QString() : sentenceOfStatus(reply.status);
  emit changed();
}

// Mode and sentence are set first, because `stop` emits `changed` and the listeners must find the
// new form complete.
void AccountForm::goOnWith(Mode mode, const QString& info) {
  _mode = mode;
  _info = info;
  stop({});
}

// Ends the busy state; an empty text ends it without an error. `_info` is left alone, which
// `goOnWith` relies on.
void AccountForm::stop(const QString& error) {
  _isBusy = false;
  _error = error;
  emit changed();
}
