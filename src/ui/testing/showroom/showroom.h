#pragma once

#include "ui/lists/rows_model.h"
#include "ui/testing/test_window.h"

/// A title, a channel or a row of titles.
struct Sample {
  Q_GADGET
  Q_PROPERTY(int number MEMBER number)
  Q_PROPERTY(QString title MEMBER title)
  Q_PROPERTY(QString cover MEMBER cover)

public:
  int number = 0;
  QString title;
  QString cover;

  bool operator==(const Sample&) const = default;
};

using Samples = RowsModel<Sample, &Sample::number>;

/// "prefix 0", "prefix 1" …
std::vector<Sample> numberedSamples(const QString& prefix, int count);

/// A window on a page that holds everything that screens are made of: rows of posters, a long
/// list, a wall, a form, dialogs, a sheet, a quick menu and a toast.
class Showroom {
public:
  enum Tab { Rows, List, Wall, Form };

  explicit Showroom(Tab tab = Rows, QSize size = {1280, 720});

  Samples shelves;
  Samples titles;
  Samples channels;
  TestWindow window;
};
