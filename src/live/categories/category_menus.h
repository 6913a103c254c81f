#pragma once

#include "base/turn.h"

#include <QCoroTask>
#include <QString>

class LiveTv;

/// What can be done to the entries of the category column, and what follows from it for the
/// selection and the focus.
class CategoryMenus {
public:
  explicit CategoryMenus(LiveTv& live) : _live(live) {}

  /// The quick menu of a provider's category.
  QCoro::Task<> showMenu(QString categoryId);
  QCoro::Task<> offerToDeleteGroup(QString key);
  /// The organiser, with the hidden channels below the categories.
  QCoro::Task<> organize();

private:
  void closeGap(const QString& hiddenId, int place);

  LiveTv& _live;
  Turn _life;
};
