/*
 * Merges the provider's fields with the movie database's record into chips, a synopsis and
 * labelled columns. Either side may arrive first or not at all, so each arrival rebuilds the
 * columns from all that is known by then.
 */
#include "details/title/title_facts.h"

#include "media/age_rating.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"

namespace {

/// Of a list of names, the first four.
QString shortened(const QString& value) {
  // "A, B,, C, D, E" has five names and becomes "A, B, C, D…"; with four or fewer the text is
  // returned untouched.
  QStringList names;
  for (const QString& name : value.split(u','))
    if (!name.trimmed().isEmpty()) names << name.trimmed();
  return names.size() > 4 ? names.first(4).join(u", ") + u'…' : value;
}

QString outOfTen(double rating) {
  return rating > 0 ? Format::decimal(rating) + u"/10"_qs : QString();
}

} // namespace

void TitleFacts::show(const TmdbDetail& detail) {
  _detail = detail;
  arrangeColumns();
  emit changed();
}

void TitleFacts::showInfo(const Json& info, const QString& otherPlot) {
  _meta = MediaMeta::fromInfo(info);
  _plot = MediaMeta::plotOf(info);
  if (_plot.isEmpty()) _plot = otherPlot;
  _trailer = MediaMeta::trailerOf(info);
  arrangeColumns();
  emit changed();
}

void TitleFacts::showExtent(const Column& extent) {
  // The exchange stores the new column and compares the old one, so an equal extent causes no
  // work.
  if (std::exchange(_extent, extent) != extent) arrangeColumns();
}

QString TitleFacts::rating() const { return outOfTen(_detail.rating); }

QString TitleFacts::age() const {
  return _detail.cert.isEmpty() ? QString() : AgeRating::label(_detail.cert, I18n::l);
}

QStringList TitleFacts::traits() const {
  QStringList traits = QStringList{_detail.runtimeLabel()} + _detail.genres;
  // An empty running time would otherwise show as an empty chip.
  traits.removeAll(QString());
  return traits;
}

void TitleFacts::arrangeColumns() {
  // Genre and rating come from the provider only when the database has none, since its own already
  // stand among the chips. Empty columns are left out below.
  const Column all[] = {
      {I18n::l("Réalisateur", "Director"), _meta.director},
      {I18n::l("Date de sortie", "Release date"), _meta.releaseDate},
      _extent,
      {I18n::l("Casting", "Cast"), _meta.cast},
      {I18n::l("Genres", "Genres"), _detail.genres.isEmpty() ? _meta.genre : QString()},
      {I18n::l("Pays", "Country"), _meta.country},
      {I18n::l("Note", "Rating"), _detail.rating > 0 ? QString() : outOfTen(_meta.rating)},
  };
  QVariantList columns;
  for (const auto& [label, value] : all)
    if (!value.isEmpty()) columns << QVariantMap{{"label", label}, {"value", shortened(value)}};
  if (std::exchange(_columns, columns) != columns) emit columnsChanged();
}
