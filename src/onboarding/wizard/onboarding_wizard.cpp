#include "onboarding/wizard/onboarding_wizard.h"

#include "account/sync/cloud_sync.h"
#include "account/user_account.h"
#include "base/endpoints.h"
#include "diagnostics/telemetry.h"
#include "diagnostics/usage_metrics.h"
#include "onboarding/pairing/phone_pairing.h"
#include "store/store.h"
#include "ui/pages/menu.h"
#include "ui/pages/pages.h"
#include "ui/texts/languages.h"

#include <QMetaEnum>
#include <QUrl>

namespace {

QCoro::Task<> askLanguage() {
  const QString stored = Store::get().settings().get(setting::lang);
  const QString current = I18n::code(I18n::resolve(stored)) == stored ? stored : u"auto"_qs;
  Menu menu{.title = I18n::l("Langue", "Language")};
  const auto add = [&](const QString& code, const QString& text) {
    menu.rows.push_back(choiceRow(text, code == current, [=] {
      if (code != current) Store::get().settings().set(setting::lang, code);
    }));
  };
  add("auto", I18n::l("Automatique", "Automatic") + u" · "_qs +
                  Language::of(I18n::detect()).ownName.toString());
  for (const Language& language : Language::all())
    add(language.code.toString(), language.ownName.toString());
  return openMenu(menu);
}

/// True when the account has brought a source. A pull that takes longer goes on by itself.
QCoro::Task<bool> restoreFromCloud() {
  co_await withTimeout(CloudSync::get().pull(), 25s);
  if (Store::get().sources().all().isEmpty()) co_return false;
  Telemetry::event("onboarding_restored");
  Store::get().settings().set(setting::onboarded, true);
  co_return true;
}

} // namespace

OnboardingWizard::OnboardingWizard(QObject* parent) : QObject(parent) {
  connect(&I18n::get(), &I18n::changed, this, &OnboardingWizard::changed);
  connect(&_profile, &FirstProfile::changed, this, &OnboardingWizard::changed);
  connect(&_profile, &FirstProfile::saved, this, [this] { go(1); });
  connect(&_form, &SourceForm::changed, this, &OnboardingWizard::changed);
  connect(&_form, &SourceForm::failed, this, [this](const QString& why) {
    Telemetry::event(
        "onboarding_source_fail",
        {{"type", sourceTypeName(SourceType(_form.type()))}, {"why", why}, {"s", secondsOpen()}});
  });
  connect(&_form, &SourceForm::added, this, [] {
    SetupFunnel::markSetup();
    Store::get().settings().set(setting::onboarded, true);
  });
  _form.origin = [this] { return Json{{"via", "onboarding"}, {"s", secondsOpen()}}; };

  Telemetry::event("onboarding_start");
  enter(Welcome);
}

QList<OnboardingWizard::Step> OnboardingWizard::steps() const {
  QList<Step> steps{Welcome};
  if (_offersAccount) steps << Account;
  if (wantsProfile()) steps << Profile;
  return steps << Source;
}

/// An account that existed before brings its own.
bool OnboardingWizard::wantsProfile() const {
  return !UserAccount::get().isSignedIn() || _isNewAccount;
}

QString OnboardingWizard::progress() const {
  const QString label = _step == Welcome   ? I18n::l("Bienvenue", "Welcome")
                        : _step == Account ? I18n::l("Ton compte", "Your account")
                        : _step == Profile ? I18n::l("Profil", "Profile")
                                           : I18n::l("Connexion", "Connection");
  return I18n::l("Étape %1 sur %2", "Step %1 of %2").arg(position() + 1).arg(stepCount()) +
         u" · "_qs + label;
}

QString OnboardingWizard::language() { return Language::current().ownName.toString(); }

QString OnboardingWizard::footnote() {
  const QString host = QUrl(Endpoints::get().site).host();
  // Nobody can accept terms that are nowhere to be read.
  if (host.isEmpty())
    return I18n::l("Tavlo ne fournit aucun contenu.", "Tavlo provides no content.");
  return I18n::l("Tavlo ne fournit aucun contenu. En continuant, tu acceptes les conditions "
                 "d’utilisation (%1).",
                 "Tavlo provides no content. By continuing, you accept the terms of use (%1).")
      .arg(host + (I18n::isFrench() ? u"/cgu"_qs : u"/terms"_qs));
}

bool OnboardingWizard::offersSignIn() {
  return UserAccount::isOffered() && !UserAccount::get().isSignedIn();
}

QString OnboardingWizard::email() { return UserAccount::get().email(); }
bool OnboardingWizard::offersPhone() { return PhonePairing::isOffered(); }

void OnboardingWizard::go(int delta) {
  const Step target = steps()[std::clamp(position() + delta, 0, stepCount() - 1)];
  if (!isBusy() && target != _step) enter(target);
}

void OnboardingWizard::enter(Step step) {
  _step = step;
  _form.clearMessages();
  emit changed();
  if (_entered.contains(step)) return;
  _entered += step;
  const QString name = QString::fromLatin1(QMetaEnum::fromType<Step>().valueToKey(step)).toLower();
  Telemetry::event("onboarding_step", {{"step", name}, {"s", secondsOpen()}});
}

int OnboardingWizard::secondsOpen() const { return int((Clock::steady() - _openedAt) / 1s); }

void OnboardingWizard::pickLanguage() { detach(askLanguage()); }

QCoro::Task<> OnboardingWizard::signInAndRestore(AuthMode mode) {
  const auto isAlive = _life.now();
  const SignIn outcome = co_await openAccount(mode);
  if (!isAlive()) co_return;
  Telemetry::event("onboarding_account",
                   {{"choice", mode == AccountForm::Register ? "register" : "login"},
                    {"ok", outcome != SignIn::None},
                    {"at", _step == Welcome ? "welcome" : "account"},
                    {"s", secondsOpen()}});
  if (outcome == SignIn::None) co_return;

  _isNewAccount = outcome == SignIn::ToANewAccount;
  _isRestoring = true;
  emit changed();
  if (co_await restoreFromCloud() || !isAlive()) co_return;
  _isRestoring = false;
  enter(wantsProfile() ? Profile : Source);
}

void OnboardingWizard::skipAccount() {
  Telemetry::event("onboarding_account", {{"choice", "later"}, {"ok", true}, {"s", secondsOpen()}});
  go(1);
}

void OnboardingWizard::openTour() {
  whenDone(Pages::get().open("app_tour"), [this, isAlive = _life.now()](const QVariant& goesOn) {
    if (isAlive() && goesOn.toBool()) go(1);
  });
}

void OnboardingWizard::pairFromPhone() {
  whenDone(PhonePairing::ask(), [this, isAlive = _life.now()](const auto& sent) {
    if (!isAlive() || !sent) return;
    _form.fill(*sent);
    _form.submit();
  });
}
