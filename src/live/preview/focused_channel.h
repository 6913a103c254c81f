#pragma once

#include "guide/channel_programs.h"
#include "media/media_item.h"
#include "store/source.h"
#include "ui/pages/section_gate.h"

/// The channel that the focus is on, or was on last, as the panel above the list tells of it.
class FocusedChannel : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of LiveTv")
  Q_PROPERTY(bool isSet READ isSet NOTIFY changed)
  Q_PROPERTY(QString name READ name NOTIFY changed)
  Q_PROPERTY(QString providerName READ providerName NOTIFY changed)
  Q_PROPERTY(QString cover READ cover NOTIFY changed)
  Q_PROPERTY(ChannelPrograms* programs READ programs CONSTANT)
  Q_PROPERTY(bool canStartOver READ canStartOver NOTIFY changed)
  /// Of the next programme.
  Q_PROPERTY(bool canRemind READ canRemind NOTIFY changed)
  Q_PROPERTY(bool hasReminder READ hasReminder NOTIFY changed)

public:
  explicit FocusedChannel(SectionGate& gate);

  void set(const std::optional<MediaItem>& channel);
  Q_INVOKABLE void toggleReminder();
  Q_INVOKABLE void startOver();

  bool isSet() const { return _channel.has_value(); }
  QString name() const;
  QString providerName() const { return _channel ? _channel->name : QString(); }
  QString cover() const { return _channel ? _channel->cover : QString(); }
  ChannelPrograms* programs() { return &_programs; }
  bool canStartOver() const;
  bool canRemind() const;
  bool hasReminder() const;

signals:
  void changed();
  /// For the backdrop: what runs on the channel deserves a picture, or it doesn't.
  void filmOn(const MediaItem& film);
  void noFilmOn();
  void replayRequested(const MediaItem& channel, const EpgProgram& program);

private:
  void reportBackdrop();

  std::optional<MediaItem> _channel;
  ChannelPrograms _programs{6, 120ms};
};
