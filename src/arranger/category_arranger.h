#pragma once

#include "arranger/category_organizer.h"

#include <QCoroTask>
#include <optional>

// The tools with which the user hides, renames and orders categories, for every screen that lists
// them. An arrangement holds for the whole household, so a child only gets a message.

enum class CategoryAction { None, Rename, Restore, Up, Down, Hide, Organize };

/// The quick menu of one category. What was chosen is saved when the task ends, but for `Organize`:
/// the caller then opens the organiser. `hideNote` says what else disappears with the category.
/// Nothing is saved once the caller no longer says `wanted`.
QCoro::Task<CategoryAction> showCategoryMenu(ArrangedCategories categories, Category category,
                                             QString hideNote, std::function<bool()> wanted);

/// A sheet of all categories, the hidden ones too. Ends when it has closed.
QCoro::Task<> showCategoryOrganizer(ArrangedCategories categories, QString hint,
                                    OrganizerSection more = {});

/// None when the user cancels.
QCoro::Task<std::optional<QString>> askArrangedName(QString initial, QString title);
QCoro::Task<std::optional<QString>> askCategoryName(QString initial);

/// Of the entry at the end of a list of categories.
QString organizeCategoriesLabel(int hiddenCount);
