#pragma once

#include "base/turn.h"
#include "base/waiting.h"
#include "metadata/version_facts.h"
#include "store/source.h"
#include "ui/lists/rows_model.h"

struct VersionChip {
  Q_GADGET
  Q_PROPERTY(QString headline MEMBER headline)
  Q_PROPERTY(QString detail MEMBER detail)
  Q_PROPERTY(bool selected MEMBER selected)

public:
  QString id;
  QString headline;
  QString detail;
  bool selected = false;

  bool operator==(const VersionChip&) const = default;
};

/// The versions of a film that its page offers, and the one that would play. As more becomes known
/// of them they are ranked anew, but a version that the user has picked stays picked.
class VersionChoice : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of a film's page")
  /// Empty unless there is something to choose.
  Q_PROPERTY(RowsModelBase* chips READ chips CONSTANT)
  /// The selected version is there in place of one in 4K, which failed lately.
  Q_PROPERTY(bool skipsUhd READ skipsUhd NOTIFY changed)

public:
  using QObject::QObject;

  /// `versions` may be empty: `complete` then looks them up.
  void open(const MediaItem& film, const QList<MediaItem>& versions);
  /// Finds the versions and asks the provider about them.
  QCoro::Task<> complete(Source source);
  /// Tells versions from other films that the provider has filed under the same title.
  void setTmdbId(int id);
  Q_INVOKABLE void pick(int row);

  const MediaItem& selected() const { return _selected; }
  /// Empty while the user has left the choice to us.
  QString pickedId() const { return _userPicked ? _selected.id : QString(); }
  const QList<MediaItem>& all() const { return _versions.all; }
  bool hasChoice() const { return _shown.size() > 1; }
  /// Those under which the film's progress may have been stored.
  QStringList titleIds() const;
  /// The latest progress in any version.
  std::optional<WatchEntry> resumeEntry() const;

  RowsModelBase* chips() { return &_chips; }
  bool skipsUhd() const;

signals:
  void changed();

private:
  QCoro::Task<> probe(Source source);
  void rank();
  MediaItem defaultVersion();
  void showChips();

  MediaItem _film;
  FilmVersions _versions;
  QList<MediaItem> _shown;
  MediaItem _selected;
  bool _userPicked = false;
  bool _uhdSkipped = false;
  RowsModel<VersionChip, &VersionChip::id> _chips{this};
  Turn _life;
};
