#pragma once

#include <QFile>

#include "base/files.h"
#include "shell/sections.h"

/// Gives each section a plain view, called by the section's name, with two tiles far to
/// the right: "films 1" and "films 2". The second turns into "inside" until BACK is pressed.
inline void addPlainSections() {
  using enum SectionId;
  const QString view = R"(import QtQuick; import Tavlo.Ui
    Section { id: root; objectName: "%1"
      property bool inside
      memory: inside
      onResumed: was => inside = was
      backHandler: () => { const was = inside; inside = false; return was }
      Column { x: root.width - width - 200; y: 24; spacing: 12
        TButton { text: "%1 1" }
        TButton { text: root.inside ? "inside" : "%1 2"; onTapped: root.inside = true } } })";
  for (const SectionId section :
       {home, search, live, films, series, suggestions, favoris, multiscreen, sports}) {
    QFile file(u"%1/%2.qml"_qs.arg(Paths::data(), nameOf(section)));
    file.open(QFile::WriteOnly);
    file.write(view.arg(nameOf(section)).toUtf8());
    Sections::add(section, QUrl::fromLocalFile(file.fileName()));
  }
}
