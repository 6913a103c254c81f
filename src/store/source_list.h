#pragma once

#include "store/credential_marks.h"
#include "store/store_events.h"
#include "store/sync/tombstones.h"

/// The configured sources, in the order they were added, and which of them is current.
/// Pointers are valid until the next change: copy the source before a wait.
class SourceList {
public:
  SourceList(Preferences& prefs, SecureStore& secure, Tombstones& tombstones, StoreEvents& events);

  QCoro::Task<> load();

  const QList<Source>& all() const { return _sources; }
  /// Null only when there is no source at all.
  const Source* current() const { return byId(_currentId); }
  /// Empty without a source.
  const QString& currentId() const { return _currentId; }
  const Source* byId(const QString& id) const;
  /// The ids of all sources but this one.
  QStringList idsBesides(const QString& id) const;
  /// What a source is called on the screen: its name, and where another has the same one, what
  /// tells them apart, as in "tv.example · anna".
  QString labelOf(const Source& source) const;
  /// A list is stored, but this run couldn't open it. It stays as it is.
  bool isLockedAway() const;
  /// Whether this device has ever had a source, be it gone or out of reach by now.
  bool hasEverHadOne() const;
  /// Grows with every change of the list or of the choice.
  quint64 revision() const { return _revision; }

  /// Replaces the source of the same id in its place, else appends. It becomes current.
  void add(Source source);
  /// With everything that the household keeps about it.
  void remove(QString id);
  /// Makes it current. An empty id changes nothing; false for an id that no source has.
  bool select(QString id);
  /// The same for as long as its titles are on screen: the next start is with the selected one.
  bool visit(QString id);
  bool isVisiting() const { return _currentId != _chosenId; }

  /// Takes the outcome of a merge. The current source stays so while it is among them.
  void replaceAll(QList<Source> sources);
  /// For another account. Unlike `remove`, it leaves the sources' catalogs and files alone.
  void clear();
  /// A source that comes from another device gets what it needs on this one.
  static Source withAddressKey(Source source);

  /// Forgets the cached totals of the source's categories, then raises `resyncCount`.
  QCoro::Task<> forceResync(QString id);
  int resyncCount() const { return _resyncCount; }

private:
  void takeOverSingleSource(bool hasList);
  QString firstId() const;
  void choose(const QString& id);
  void setCurrent(const QString& id);
  void keepCurrent();
  void makeCurrent(const QString& id);
  void save();

  Preferences& _prefs;
  SecureStore& _secure;
  Tombstones& _tombstones;
  StoreEvents& _events;
  QList<Source> _sources;
  QString _currentId;
  QString _chosenId; ///< by the user, else the first: not a source that is only visited
  quint64 _revision = 0;
  int _resyncCount = 0;
};
