/*
 * Builds the greeting and the expiry text of the home. The greeting is worked out at each call,
 * while the expiry is read from members that the last successful account answer filled. `changed`
 * goes out after both members are set, so that a reader never sees half an answer.
 */
#include "home/home_header.h"

#include "catalog/catalog.h"
#include "sources/human_error.h"
#include "sources/xtream_service.h"
#include "store/store.h"
#include "ui/texts/i18n.h"
#include "ui/texts/lang_dates.h"

QString HomeHeader::greetingAt(QTime time, const QString& name) {
  // Day runs from 6:00 to 17:59.
  const bool isDay = time.hour() >= 6 && time.hour() < 18;
  const QString words = isDay ? I18n::l("Bonjour", "Hello") : I18n::l("Bonsoir", "Good evening");
  return name.isEmpty() ? words : words + u", "_qs + name;
}

void HomeHeader::learnExpiry() {
  detach(_asking.run([this] { return askExpiry(); }));
}

QCoro::Task<> HomeHeader::askExpiry() {
  const Source* const source = Store::get().sources().current();
  if (!source) co_return;
  const auto alive = _life.now();
  const auto account = co_await Catalog(*source).accountInfo();
  // A failed request leaves the earlier date and state in place.
  if (!alive() || !account) co_return;
  const qint64 seconds = json::integer(json::at(*account, "exp_date")).value_or(0);
  // A missing, zero, negative or far too large number gives a null date, for which `expiry` stays
  // empty.
  const bool isTold = seconds > 0 && seconds <= 100'000'000'000;
  _expiry = isTold ? QDateTime::fromSecsSinceEpoch(seconds).date() : QDate();
  _hasExpired = XtreamService::standingIn(*account) == Connection::Expired;
  emit changed();
}

QString HomeHeader::profileName() const {
  const Profile* const profile = Store::get().profiles().current();
  return profile ? profile->name : QString();
}

QString HomeHeader::expiry() const {
  if (_hasExpired) return humanError(Failure::Expired);
  if (!_expiry.isValid()) return {};
  // `QDate` counts months from 1, the list from 0.
  const QString date = u"%1 %2 %3"_qs.arg(_expiry.day())
                           .arg(LangDates::monthsShort().at(_expiry.month() - 1))
                           .arg(_expiry.year());
  return I18n::l("Expiration : %1", "Expires: %1").arg(date);
}
