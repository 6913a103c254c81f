#pragma once

#include "pins/pin_question.h"
#include "settings/settings_table.h"
#include "ui/lists/rows_model.h"

#include <QtQml/qqmlregistration.h>

/// The settings screen: the categories, and the lines of the chosen one.
class SettingsMenu : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// For a child, until an adult's PIN is given; then there is nothing else. See `pinQuestion`.
  Q_PROPERTY(bool locked MEMBER _isLocked NOTIFY changed)
  Q_PROPERTY(QVariant pinQuestion READ pinQuestion CONSTANT)
  Q_PROPERTY(RowsModelBase* categories READ categories CONSTANT)
  Q_PROPERTY(QString category MEMBER _category WRITE showCategory NOTIFY categoryChanged)
  Q_PROPERTY(RowsModelBase* rows READ rows CONSTANT)

public:
  SettingsMenu();

  static QVariant pinQuestion();
  RowsModelBase* categories() { return &_categories; }
  RowsModelBase* rows() { return &_rows; }

  void showCategory(const QString& key);
  Q_INVOKABLE void unlock(const QString& pin);
  Q_INVOKABLE void activate(const QString& key);

signals:
  void changed();
  void categoryChanged();

private:
  void followPin();
  void refresh();
  SettingList linesBeforeThePin();
  QCoro::Task<> askForThePin();

  bool _isLocked = false;
  PinAtHand _pin; ///< of an adult, once it was given here
  QString _category;
  SettingList _lines;
  RowsModel<SettingsCategory, &SettingsCategory::key> _categories{this};
  RowsModel<SettingRow, &SettingRow::key> _rows{this};
  Turn _life;
};
