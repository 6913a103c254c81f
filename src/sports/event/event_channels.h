#pragma once

#include "base/waiting.h"
#include "media/media_item.h"
#include "sports/service/sport_records.h"
#include "store/source.h"
#include "ui/lists/rows_model.h"

struct ChannelHit {
  Q_GADGET
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(QString cover MEMBER cover)
  Q_PROPERTY(QString program MEMBER program)
  Q_PROPERTY(bool isPending MEMBER isPending)

public:
  QString id;
  QString name;
  QString cover;
  QString program;        ///< the event, as this channel's guide has it
  bool isPending = false; ///< its guide is still to be looked at

  bool operator==(const ChannelHit&) const = default;
};

/// The controller of an event's page: where it can be watched.
class EventChannels : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// A `SportEvent`. Setting it starts the search.
  Q_PROPERTY(QVariant event READ sportEvent WRITE setSportEvent NOTIFY changed)
  Q_PROPERTY(QString title READ title NOTIFY changed)
  Q_PROPERTY(QString league READ league NOTIFY changed)
  Q_PROPERTY(QString thumb READ thumb NOTIFY changed)
  Q_PROPERTY(QString whenAndWhere READ whenAndWhere NOTIFY changed)
  Q_PROPERTY(bool canRemind READ canRemind NOTIFY changed)
  Q_PROPERTY(bool loading MEMBER _loading NOTIFY changed)
  /// Why no channel may be there, other than that none shows the event; else empty.
  Q_PROPERTY(QString trouble MEMBER _trouble NOTIFY changed)
  /// The one broadcaster that is looked for; empty for all.
  Q_PROPERTY(QString filter READ filter WRITE setFilter NOTIFY changed)
  Q_PROPERTY(RowsModelBase* hits READ hits CONSTANT)
  Q_PROPERTY(RowsModelBase* broadcasters READ broadcasters CONSTANT)

public:
  explicit EventChannels(QObject* parent = nullptr);
  ~EventChannels() override;

  QVariant sportEvent() const { return QVariant::fromValue(_event); }
  void setSportEvent(const QVariant& event);
  QString title() const { return _event.label(); }
  QString league() const { return _event.league; }
  QString thumb() const { return _event.thumb; }
  QString whenAndWhere() const;
  bool canRemind() const { return _event.kickoff > Clock::now(); }
  QString filter() const { return _filter; }
  void setFilter(const QString& broadcaster);
  RowsModelBase* hits() { return &_hits; }
  RowsModelBase* broadcasters() { return &_broadcasters; }

  Q_INVOKABLE void play(int row);
  Q_INVOKABLE void remind() const;

signals:
  void changed();

private:
  QCoro::Task<> load();
  QCoro::Task<> rebuildHits();
  /// Whether a guide's programme could be told to be this event.
  bool canBeInGuide() const;
  QCoro::Task<> probeGuides();
  QCoro::Task<> open(MediaItem channel);

  SportEvent _event;
  Source _source;
  QList<Category> _categories;
  QList<MediaItem> _channels;
  QList<MediaItem> _found;
  QString _filter;
  QString _trouble;
  bool _loading = true;
  bool _opening = false;
  RowsModel<ChannelHit, &ChannelHit::id> _hits{this};
  RowsModel<Broadcaster, &Broadcaster::name> _broadcasters{this};
  Turn _life;
  Turn _search;
  Turn _probing;
};
