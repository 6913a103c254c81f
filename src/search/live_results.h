#pragma once

#include "base/turn.h"
#include "cards/title_card.h"
#include "guide/search/program_row.h"
#include "search/channel_index.h"

/// The channels and programmes that a search finds. The provider is asked for its channels once;
/// a search that came before them is answered when they are there.
class LiveResults : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of Search")
  Q_PROPERTY(RowsModelBase* channels READ channels CONSTANT)
  Q_PROPERTY(RowsModelBase* programs READ programs CONSTANT)

public:
  explicit LiveResults(QObject* parent);

  /// Anew, for when the audience or the arrangement has changed.
  QCoro::Task<> loadChannels();
  /// An empty query finds nothing.
  void search(const QString& query);
  bool isBusy() const { return _isLoading || _isSearching; }
  bool hasFailed() const { return _hasFailed; }
  bool hasResults() const { return _channels.count() + _programs.count() > 0; }

  Q_INVOKABLE void play(int row);
  /// Plays one that runs; sets or removes the reminder of one that is to come.
  Q_INVOKABLE void chooseProgram(int row);

  RowsModelBase* channels() { return &_channels; }
  RowsModelBase* programs() { return &_programs; }

signals:
  void changed();
  void chosen();

private:
  using Index = std::shared_ptr<const ChannelIndex>;

  static QCoro::Task<Index> indexOf(QList<MediaItem> channels);
  QCoro::Task<> find();

  QString _query;
  Index _index = std::make_shared<ChannelIndex>();
  bool _isLoading = false;
  bool _isSearching = false;
  bool _hasFailed = false;
  RowsModel<TitleCard, &TitleCard::key> _channels{this};
  ProgramRows _programs{this};
  Turn _loading;
  Turn _finding;
};
