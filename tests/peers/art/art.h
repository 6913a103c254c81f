#pragma once

#include <QImage>

// The demo household's artwork. A name gives the same picture at every width, and a title's poster
// and backdrop show the same scene. Lettering needs a QGuiApplication and is left out without one.

/// 2 : 3, with the title on it.
QImage paintPoster(const QString& title, int width);
/// 16 : 9, its subject on the right.
QImage paintBackdrop(const QString& title, int width);
/// The title's lettering alone, light on nothing, as wide as it needs.
QImage paintTitleLogo(const QString& title, int width);
/// 2 : 3, a person's portrait.
QImage paintFace(const QString& name, int width);
/// Square, a team's crest.
QImage paintCrest(const QString& team, int width);
/// 7 : 5, a channel's badge.
QImage paintLogo(const QString& brand, int width);
