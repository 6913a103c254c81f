#pragma once

#include "cards/continue_entry.h"
#include "ui/lists/rows_model.h"
#include "ui/pages/section_gate.h"

/// The controller of a `ContinueStrip`; a member of a screen's own, which says what it shows.
class ContinueRow : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of a screen's controller")
  Q_PROPERTY(RowsModelBase* cards READ cards CONSTANT)

public:
  /// Cards report to the `ImmersiveFocus` around `parent`, if there is one.
  explicit ContinueRow(QObject* parent);

  /// Entries that the profile may see. The covers of their series follow by themselves.
  void show(const QList<WatchEntry>& entries);
  const QList<WatchEntry>& entries() const { return _entries; }

  Q_INVOKABLE void resume(int row);
  Q_INVOKABLE void showActions(int row);
  Q_INVOKABLE void preview(int row);

  RowsModelBase* cards() { return &_cards; }

signals:
  /// Cards have come, gone or changed.
  void changed();
  /// The focus, or the mouse, has come to this entry.
  void previewed(const WatchEntry& entry);
  /// The player has closed, and the title that was watched lies here.
  void focusWanted(int row);

private:
  void refresh();
  void returnTo(const WatchEntry& entry);

  QList<WatchEntry> _entries;
  RowsModel<ContinueEntry, &ContinueEntry::key> _cards{this};
  SectionGate _gate{*this};
};
