#include "home/home_header.h"

#include "catalog/catalog.h"
#include "store/store.h"
#include "ui/texts/i18n.h"
#include "ui/texts/lang_dates.h"

QString HomeHeader::greetingAt(QTime time, const QString& name) {
  const bool isDay = time.hour() >= 6 && time.hour() < 18;
  const QString words = isDay ? I18n::l("Bonjour", "Hello") : I18n::l("Bonsoir", "Good evening");
  return name.isEmpty() ? words : words + u", "_qs + name;
}

QCoro::Task<> HomeHeader::loadExpiry() {
  const Source* const source = Store::get().sources().current();
  if (!source) co_return;
  const auto alive = _life.now();
  const auto account = (co_await Catalog(*source).accountInfo()).value_or(Json());
  const qint64 seconds = json::integer(json::at(account, "exp_date")).value_or(0);
  if (!alive() || seconds <= 0 || seconds > 100'000'000'000) co_return;
  _expiry = QDateTime::fromSecsSinceEpoch(seconds).date();
  emit changed();
}

QString HomeHeader::profileName() const {
  const Profile* const profile = Store::get().profiles().current();
  return profile ? profile->name : QString();
}

QString HomeHeader::expiry() const {
  if (!_expiry.isValid()) return {};
  return u"%1 %2 %3"_qs.arg(_expiry.day())
      .arg(LangDates::monthsShort().at(_expiry.month() - 1))
      .arg(_expiry.year());
}
