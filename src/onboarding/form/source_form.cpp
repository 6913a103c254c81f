/*
 * Collects what is typed about a source, tests the connection and saves the source if it works.
 * submit spreads a link over the fields, checks that they are complete and starts testAndSave,
 * which ends in failed or added unless it is cancelled. source() turns the raw fields into a tidy
 * Source, and both the check and the test rely on it.
 */
#include "onboarding/form/source_form.h"

#include "account/backup/backup_files.h"
#include "account/screens/account_status.h"
#include "catalog/catalog.h"
#include "diagnostics/telemetry.h"
#include "sources/human_error.h"
#include "sources/source_input.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

namespace {

// testAndSave asks only after a failed test, so the default never stands for a connection that
// works.
QString wordFor(const Connection& connection) {
  switch (connection.outcome) {
  case Connection::Blocked:
  case Connection::Refused: return u"refused"_qs;
  case Connection::Expired: return u"expired"_qs;
  case Connection::NoAnswer: return u"timeout"_qs;
  case Connection::NotAProvider: return u"unreadable"_qs;
  case Connection::Empty: return u"empty"_qs;
  default: return u"unreachable"_qs;
  }
}

} // namespace

SourceForm::~SourceForm() {
  // The form's own id is missing from the store when no test passed, and also when the source was
  // saved under the id of a known one.
  if (!Store::get().sources().byId(_sourceId)) Catalog::forget(_sourceId);
}

void SourceForm::setType(Type type) {
  if (_busy) return;
  _type = SourceType(type);
  clearMessages();
}

void SourceForm::setAddress(const QString& text) {
  // Growth by two characters or more in one change counts as pasting: from 4 to 5 is typing, from
  // 4 to 6 is a paste.
  const bool isPasted = text.size() >= _address.size() + 2;
  _address = text;
  if (isPasted) spreadLink();
  emit changed();
}

// Emits nothing itself: setAddress emits changed afterwards, and submit does so on both of its
// paths.
void SourceForm::spreadLink() {
  const auto link = _type == SourceType::xtream ? SourceInput::splitXtream(_address) : std::nullopt;
  if (!link) return;
  _address = link->server;
  _user = link->user;
  _password = link->pass;
  ++_revision;
  _error.clear();
  _info = I18n::l("Lien reconnu : serveur, identifiant et mot de passe remplis.",
                  "Link recognised: server, username and password filled in.");
}

// The id isn't taken over; the form goes on testing under its own.
void SourceForm::fill(const Source& source) {
  _type = source.type;
  _address = source.url;
  _user = source.user;
  _password = source.pass;
  _name = source.name;
  _mac = source.mac;
  ++_revision;
  clearMessages();
}

void SourceForm::clearMessages() {
  _error.clear();
  _info.clear();
  emit changed();
}

bool SourceForm::isComplete() const {
  // Looks at the tidied values, so a user name of spaces counts as empty. The password isn't
  // trimmed, as spaces may belong to it.
  const Source typed = source();
  if (_type == SourceType::xtream && (typed.user.isEmpty() || typed.pass.isEmpty())) return false;
  if (_type == SourceType::stalker && typed.mac.isEmpty()) return false;
  return !typed.url.isEmpty();
}

Source SourceForm::source() const {
  // Fields of another type stay in the form but are left out of the source, so switching the type
  // back finds them again.
  const bool isPanel = _type == SourceType::xtream;
  return {.id = _sourceId,
          .type = _type,
          .name = _name.trimmed().isEmpty() ? SourceInput::defaultName(_address) : _name.trimmed(),
          .url = Source::cleanUrl(SourceInput::withScheme(_address)),
          .user = isPanel ? _user.trimmed() : QString(),
          .pass = isPanel ? _password : QString(),
          .mac = _type == SourceType::stalker ? _mac.trimmed() : QString()};
}

void SourceForm::submit() {
  if (_busy) return;
  // Has to come before the check, since the link may fill in the user and password that are still
  // missing.
  spreadLink();
  if (!isComplete())
    return fail(u"incomplete"_qs, I18n::l("Remplis tous les champs.", "Fill in all fields."));
  _busy = true;
  _error.clear();
  emit changed();
  detach(testAndSave(source()));
}

void SourceForm::importBackup() { detach(Backup::askToImport()); }
void SourceForm::signIn() { AccountStatus::signIn(); }

QCoro::Task<> SourceForm::testAndSave(Source source) {
  // cancel ends this turn during the wait, and the coroutine then has to leave without touching
  // the form.
  const auto wanted = _attempt.next();
  const Connection connection = co_await Catalog(source).testConnection();
  if (!wanted()) co_return;
  if (connection != Connection::Works) {
    fail(wordFor(connection), sentenceFor(connection, source.type));
    co_return;
  }

  // An account that is entered again, with its new password for example, keeps all it has.
  const QList<Source>& known = Store::get().sources().all();
  const auto same = std::ranges::find(known, source.signature(), &Source::signature);
  if (same != known.end()) {
    source.id = same->id;
    // source.name already holds a default when nothing was typed, so the raw field has to be
    // asked.
    if (_name.trimmed().isEmpty()) source.name = same->name;
  }
  Store::get().sources().add(source);
  Json properties{{"type", sourceTypeName(source.type)}};
  properties.update(origin());
  Telemetry::event("source_added", properties);
  // No member may be used after this signal.
  emit added();
  // The form is gone by the time the disk answers. The source works meanwhile, and the store tries
  // again by itself.
  if (!co_await Store::get().flush()) showToast(humanError(Failure::Storage), 8s);
}

void SourceForm::fail(const QString& why, const QString& sentence) {
  // Cleared before the signals, so that whoever handles them can submit again at once.
  _busy = false;
  _error = sentence;
  emit changed();
  emit failed(why);
}
