/*
 * Gives a list model new contents again and again and checks that it announces the differences row
 * by row and not as a reset. Views rely on that to keep their place, which persistent indexes and
 * the current row stand for here.
 */
#include <QAbstractItemModelTester>
#include <QSignalSpy>
#include <random>

#include "support/testing.h"
#include "ui/testing/showroom/showroom.h"

namespace {

TEST(RowsModel, AnnouncesEveryChangeSoThatIndexesFollowTheirRows) {
  Samples model;
  const QAbstractItemModelTester tester(&model,
                                        QAbstractItemModelTester::FailureReportingMode::Warning);
  const QSignalSpy resets(&model, &Samples::modelReset);
  QObject::connect(&model, &Samples::rowsMoved, [](const QModelIndex&, int first, int last) {
    EXPECT_EQ(first, last) << "a moved block can crash a view";
  });
  // The fixed seed repeats the same 200 rounds on every run, so a failure can be reproduced.
  std::mt19937 random(1);
  for (int round = 0; round < 200; ++round) {
    std::map<int, QPersistentModelIndex> held;
    for (int row = 0; row < model.count(); ++row) held[model.at(row).number] = model.index(row);

    // Up to 11 rows draw from 12 numbers, so repeats are frequent; the model keeps the first row
    // of each number.
    std::vector<Sample> next(random() % 12);
    std::vector<Sample> wanted;
    for (auto& row : next) {
      row = {int(random() % 12), QString::number(random() % 2)};
      if (std::ranges::count(wanted, row.number, &Sample::number) == 0) wanted.push_back(row);
    }
    model.show(next);

    ASSERT_EQ(model.rows(), wanted);
    // An index whose row was removed reports -1, and indexOf must say the same for a missing
    // number.
    for (const auto& [number, index] : held) ASSERT_EQ(index.row(), model.indexOf(number));
  }
  EXPECT_TRUE(resets.empty());
}

TEST(RowsModel, ALongListSortedAnewCostsFewStepsAndKeepsTheCurrentRow) {
  Samples model;
  auto rows = numberedSamples("Film", 5000);
  model.show(rows);
  model.setCurrent(100);
  const QSignalSpy moves(&model, &Samples::rowsMoved);
  const QSignalSpy inserts(&model, &Samples::rowsInserted);
  const QSignalSpy removals(&model, &Samples::rowsRemoved);
  std::ranges::reverse(rows);
  model.show(rows);
  // Of 5000 rows, number 100 ends up at 4999 - 100 once the order is reversed.
  EXPECT_EQ(model.current(), 4899);
  EXPECT_LE(moves.size() + inserts.size() + removals.size(), 4);
}

} // namespace
