/*
 * Fetches the changelog in the interface's language and turns its JSON into rows. A newer load()
 * takes the turn, and the older answer is then dropped without ending the loading state.
 */
#include "settings/help/release_notes.h"

#include "backend/backend.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"

ReleaseNotes::ReleaseNotes(QObject* parent) : QObject(parent) { load(); }

void ReleaseNotes::load() { detach(fetch()); }

QCoro::Task<> ReleaseNotes::fetch() {
  const auto wanted = _turn.next();
  _loading = true;
  emit changed();
  const auto versions = co_await Backend::changelog(I18n::code());
  if (!wanted()) co_return;

  std::vector<ReleaseRow> rows;
  for (const Json& version : versions) {
    const QString date = json::text(json::at(version, "date"));
    // "2024-03-05" is shown in the interface's format; a text that is no ISO date is shown as it
    // came.
    const QDate day = QDate::fromString(date, Qt::ISODate);
    rows.push_back({json::text(json::at(version, "version")),
                    day.isValid() ? Format::date(day.startOfDay()) : date,
                    json::texts(json::at(version, "notes"))});
  }
  // The version is the model's key, so a row without one can't be told apart.
  std::erase_if(rows, [](const ReleaseRow& row) { return row.version.isEmpty(); });
  _releases.show(std::move(rows));
  _loading = false;
  emit changed();
}
