#pragma once

#include <QHash>
#include <QSet>
#include <QStringList>

/// What was decided about a category holds for its name: closed to a child, hidden, renamed. This
/// tells of which categories of a list, as it stands now, such a decision speaks.
///
/// One whose name is listed speaks of that category. A provider may write a name anew, and two
/// sources may write it differently: "Drama" here, "DRAMA ✨" there. So one whose name isn't listed
/// speaks of all that have its letters and were not decided about themselves. Two names that stand
/// in the same list are two categories, however alike they are.
class CategoriesMeant {
public:
  explicit CategoriesMeant(QStringList listed);

  /// By the `decided` names. One without an entry means nothing in this list.
  QHash<QString, QStringList> by(const QStringList& decided);

private:
  QStringList _listed;
  QSet<QString> _present;
  QHash<QString, QStringList> _byLetters; ///< made when it is needed first: that takes a while
};
