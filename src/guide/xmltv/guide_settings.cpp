#include "guide/xmltv/guide_settings.h"

#include "base/address.h"
#include "guide/xmltv/guide_refresh.h"
#include "sources/human_error.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

namespace {

QString nothingLine() {
  return I18n::l("Aucun guide externe pour cette source.", "No external guide for this source.");
}

QString statusLine(const std::optional<XmltvStatus>& status) {
  if (!status) return nothingLine();
  return I18n::plural(
             status->matched,
             I18n::l("Mis à jour %1 · %2 chaîne couverte", "Updated %1 · %2 channel covered"),
             I18n::l("Mis à jour %1 · %2 chaînes couvertes", "Updated %1 · %2 channels covered"))
      .arg(status->at.toString(u"dd/MM HH:mm"))
      .arg(status->matched);
}

QString outcomeLine(const XmltvGuide::Outcome& outcome, const QString& address,
                    const QString& before) {
  if (outcome && *outcome && (*outcome)->matched == 0)
    return I18n::l("Ce guide ne couvre aucune de tes chaînes.",
                   "This guide covers none of your channels.");
  if (outcome && *outcome)
    return I18n::counted(
        (*outcome)->matched,
        I18n::l("Guide prêt : %1 chaîne couverte.", "Guide ready: %1 channel covered."),
        I18n::l("Guide prêt : %1 chaînes couvertes.", "Guide ready: %1 channels covered."));
  if (address.isEmpty() && before.isEmpty()) return nothingLine();
  if (address.isEmpty()) return I18n::l("Guide externe retiré.", "External guide removed.");
  return I18n::l("Le guide n'a pas pu être lu. Vérifie l'adresse.",
                 "The guide couldn't be read. Check the address.");
}

/// False, with a word to the user, when the address is refused or can't be kept.
bool storeAddress(const QString& sourceId, const QString& address) {
  if (!address.isEmpty() && !Address::isHttp(address)) {
    showToast(I18n::l("Cette adresse n'est pas un lien http(s).",
                      "This address is not an http(s) link."));
    return false;
  }
  GuideAddresses& addresses = Store::get().guideAddresses();
  if (address == addresses.of(sourceId).trimmed()) return true;
  const auto stored = addresses.set(sourceId, address);
  if (!stored) showToast(humanError(stored.failure()));
  return stored.ok();
}

} // namespace

QString externalGuideLabel() { return I18n::l("Guide TV externe…", "External TV guide…"); }

QCoro::Task<> editExternalGuide(Source source) {
  const auto onScreen = [page = QPointer(Pages::get().top())] { return page && page->isOpen(); };
  const auto status = co_await XmltvGuide::instance().status(source.id);
  if (!onScreen()) co_return;
  const QString before = Store::get().guideAddresses().of(source.id).trimmed();
  const QVariantMap properties{{"address", before}, {"status", statusLine(status)}};
  const QVariant answer = co_await Pages::get().open("guide_address", properties);
  const QString address = answer.toString().trimmed();
  if (!answer.isValid() || !onScreen() || !storeAddress(source.id, address)) co_return;
  if (address.isEmpty() && !before.isEmpty()) co_await XmltvGuide::instance().clear(source.id);
  if (!onScreen()) co_return;

  const SpinnerOptions spinner{.label = I18n::l("Téléchargement et lecture du guide…",
                                                "Downloading and reading the guide…")};
  const auto result = co_await runWithSpinner(GuideRefresh::run(source, {.force = true}), spinner);
  if (result.value && onScreen()) showToast(outcomeLine(*result.value, address, before));
}
