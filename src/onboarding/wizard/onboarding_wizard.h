#pragma once

#include "account/screens/account_form.h"
#include "onboarding/form/source_form.h"
#include "onboarding/wizard/first_profile.h"

/// The first run: a welcome, the offer of an account, the first profile, the first source. It never
/// closes itself: the gates take it away once there is a source. What was typed survives going back
/// and forth.
class OnboardingWizard : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(Step step READ step NOTIFY changed)
  Q_PROPERTY(int position READ position NOTIFY changed)
  Q_PROPERTY(int stepCount READ stepCount NOTIFY changed)
  /// "Step 1 of 3 · Welcome"
  Q_PROPERTY(QString progress READ progress NOTIFY changed)
  Q_PROPERTY(bool busy READ isBusy NOTIFY changed)
  Q_PROPERTY(QString language READ language NOTIFY changed)
  Q_PROPERTY(QString footnote READ footnote NOTIFY changed)
  Q_PROPERTY(bool offersSignIn READ offersSignIn NOTIFY changed)
  /// Of the account; empty while signed out.
  Q_PROPERTY(QString email READ email NOTIFY changed)
  /// The cloud copy of an account is being fetched; no step is shown meanwhile.
  Q_PROPERTY(bool restoring MEMBER _isRestoring NOTIFY changed)
  Q_PROPERTY(bool offersPhone READ offersPhone CONSTANT)
  Q_PROPERTY(FirstProfile* profile READ profile CONSTANT)
  Q_PROPERTY(SourceForm* form READ form CONSTANT)

public:
  enum Step { Welcome, Account, Profile, Source };
  Q_ENUM(Step)

  explicit OnboardingWizard(QObject* parent = nullptr);

  Step step() const { return _step; }
  int position() const { return int(steps().indexOf(_step)); }
  int stepCount() const { return int(steps().size()); }
  QString progress() const;
  bool isBusy() const { return _profile.isBusy() || _form.isBusy() || _isRestoring; }
  static QString language();
  static QString footnote();
  static bool offersSignIn();
  static QString email();
  static bool offersPhone();
  FirstProfile* profile() { return &_profile; }
  SourceForm* form() { return &_form; }

  Q_INVOKABLE void go(int delta);
  Q_INVOKABLE void pickLanguage();
  Q_INVOKABLE void signIn() { detach(signInAndRestore(AccountForm::Login)); }
  Q_INVOKABLE void createAccount() { detach(signInAndRestore(AccountForm::Register)); }
  Q_INVOKABLE void skipAccount();
  Q_INVOKABLE void openTour();
  Q_INVOKABLE void pairFromPhone();

signals:
  void changed();

private:
  QList<Step> steps() const;
  bool wantsProfile() const;
  QCoro::Task<> signInAndRestore(AuthMode mode);
  void enter(Step step);
  int secondsOpen() const;

  const Millis _openedAt = Clock::steady();
  Step _step = Welcome;
  QSet<Step> _entered;
  const bool _offersAccount = offersSignIn();
  bool _isNewAccount = false;
  bool _isRestoring = false;
  FirstProfile _profile{this};
  SourceForm _form{this};
  Turn _life;
};
