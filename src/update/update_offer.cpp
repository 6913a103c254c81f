/*
 * Drives the update's screen: `start` runs `update`, which downloads, installs and moves `_phase`,
 * while each change is told through `changed`. `_turn` marks the current run, so that a cancelled
 * one which is still unwinding no longer touches the phase.
 */
#include "update/update_offer.h"

#include "base/app_log.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"
#include "update/update_service.h"

UpdateOffer::~UpdateOffer() {
  // This also silences the progress callback, which holds a bare `this`.
  if (_download) _download->cancel();
}

void UpdateOffer::setInfo(const QVariant& info) {
  _info = info.value<UpdateInfo>();
  emit infoChanged();
  emit changed();
}

double UpdateOffer::progress() const {
  if (_progress.received == 0 || _progress.total.value_or(0) < 1) return -1;
  return std::min(1.0, double(_progress.received) / double(*_progress.total));
}

QString UpdateOffer::progressText() const {
  // With a known total but no byte yet, `progress` is -1 and is shown as 0%.
  if (_progress.total.value_or(0) > 0)
    return I18n::l("Téléchargement… %1 %", "Downloading… %1%")
        .arg(qRound(std::max(0.0, progress()) * 100));
  return I18n::l("Téléchargement… %1 Mo", "Downloading… %1 MB")
      .arg(Format::decimal(double(_progress.received) / megabytes(1)));
}

QString UpdateOffer::attemptText() const {
  if (_progress.attempt < 2) return {};
  return I18n::l("Reconnexion… tentative %1/%2", "Reconnecting… attempt %1/%2")
      .arg(_progress.attempt)
      .arg(UpdateDownload::attempts);
}

QString UpdateOffer::leaveText() const {
  if (_phase == Installing) return {};
  if (_canLeave) return I18n::l("Continuer sans mettre à jour", "Continue without updating");
  // A mandatory update that nobody asked for has no way out until it fails or is cancelled.
  return _wasAskedFor || !_info.mandatory ? I18n::l("Plus tard", "Later") : QString();
}

void UpdateOffer::start() {
  if (_phase == Idle || _phase == Failed) detach(update());
}

void UpdateOffer::cancelDownload() {
  if (_phase != Downloading) return;
  (void)_turn.next();
  // The turn has to move on first; otherwise the ending download would count as a failure and
  // enter Failed.
  _download->cancel();
  _canLeave = true;
  enter(Idle);
}

QCoro::Task<> UpdateOffer::update() {
  const auto wanted = _turn.next();
  // Needs an updater in the service; `value` throws without one.
  const WindowsUpdater& updater = UpdateService::get().updater().value();
  _progress = {};
  _download = std::make_shared<UpdateDownload>([this](const UpdateDownload::Progress& progress) {
    _progress = progress;
    emit changed();
  });
  enter(Downloading);

  const auto zip = co_await updater.download(_info, _download);
  if (!wanted()) co_return;
  Result<> applied;
  if (zip) {
    enter(Installing);
    applied = co_await updater.applyAndExit(*zip);
    if (applied || !wanted()) co_return;
  }
  AppLog::add("update", (zip ? applied.failure() : zip.failure()).detail);
  _canLeave = true;
  enter(Failed);
}

void UpdateOffer::enter(Phase phase) {
  _phase = phase;
  emit changed();
}
