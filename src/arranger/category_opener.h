#pragma once

#include "media/media_item.h"

#include <QObject>

/// The way from any screen into a category of the films or the series section. The shell and the
/// two sections listen here, so that nobody needs to know them.
class CategoryOpener : public QObject {
  Q_OBJECT

public:
  /// None stands for all categories.
  using Choice = std::optional<QString>;

  static CategoryOpener& get() {
    static CategoryOpener opener;
    return opener;
  }

  /// Shows the section of that kind with the category's wall, and the focus on its first poster.
  void open(MediaKind kind, const Choice& categoryId) {
    emit sectionWanted(kind); // builds the section, which then hears the second signal
    emit categoryWanted(kind, categoryId);
  }

  /// What the section of that kind has open.
  Choice current(MediaKind kind) const { return _current[size_t(kind)]; }
  void setCurrent(MediaKind kind, const Choice& categoryId) { _current[size_t(kind)] = categoryId; }

signals:
  void sectionWanted(MediaKind kind);
  void categoryWanted(MediaKind kind, const Choice& categoryId);

private:
  std::array<Choice, 3> _current;
};
