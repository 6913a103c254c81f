#pragma once

#include "account/user_account.h"
#include "base/waiting.h"
#include "profiles/kids_curfew.h"
#include "update/update_gate.h"

#include <QObject>
#include <QVariantMap>

/// Chooses the lowest page. Each gate is a condition on the store, asked again at every change, so
/// an answer, a new source or another profile moves the user on without any navigation.
class Gates : public QObject {
public:
  Gates();

private:
  struct Gate {
    QString page;
    QString owner; ///< the same page is made anew for another source or viewer
    QVariantMap properties;
  };

  void update();
  Gate firstClosedGate();
  QCoro::Task<> checkPreparation(QString sourceId);
  void endPreparation();

  UpdateGate _update{UserAccount::get().token()};
  KidsCurfewGate _curfew;
  Gate _shown;
  QString _viewerId; ///< empty while nobody is chosen
  /// The viewer has been in the shell: a title of another source, which makes that one current,
  /// leads back to the section it was opened from.
  bool _isSettledIn = false;
  QString _checkedId;
  std::optional<bool> _needsPrep; ///< none while that is being found out
  Turn _check;
};
