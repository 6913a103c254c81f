#include "taste/friends/recommend_sheet.h"

#include "account/user_account.h"
#include "store/store.h"
#include "taste/friends/recommendations.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

QCoro::Task<> showRecommendSheet(MediaItem item) {
  const QString token = UserAccount::get().token();
  if (token.isEmpty())
    co_return showToast(I18n::l("Connecte-toi à ton compte Tavlo pour recommander un titre.",
                                "Sign in to your Tavlo account to recommend a title."));
  const QVariant address = co_await Pages::get().open("recommend", {{"titleName", item.name}});
  if (!address.isValid()) co_return;
  const Profile* profile = Store::get().profiles().current();
  const QString sender = profile ? profile->name.trimmed() : QString();
  showToast(co_await Recommendations::send(token, item, sender, address.toString())
                ? I18n::l("Envoyé. S’il a un compte Tavlo, il le verra sur son accueil.",
                          "Sent. If they have a Tavlo account, they will see it on their home.")
                : I18n::l("Envoi impossible pour le moment. Réessaie plus tard.",
                          "Could not send right now. Try again later."));
}

void addRecommendRow(MenuRows& rows, const MediaItem& item) {
  if (!UserAccount::isOffered()) return;
  rows.push_back(
      {{.icon = "person_add", .text = I18n::l("Recommander à quelqu’un", "Recommend to someone")},
       [item] { return showRecommendSheet(item); }});
}

bool RecommendForm::isValid() const { return Recommendations::validEmail(_address); }
