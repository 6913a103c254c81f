#pragma once

#include <QStringList>

class QQuickWindow;

/// What is wrong with the texts on the top page, a line for each: "cut", "leaves its tile",
/// "outside" (the window, where no list can bring it in) and "overlaps" another text. Some of it is
/// meant, such as a long title under its poster: look at the picture.
QStringList textFaults(QQuickWindow* window);
