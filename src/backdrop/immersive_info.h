#pragma once

#include "base/turn.h"
#include "base/waiting.h"
#include "media/media_item.h"

#include <QVariant>
#include <QtQml/qqmlregistration.h>

struct ArtworkResult;
struct TmdbDetail;

/// What presents a film or a series in large. The lookups behind it remember their own answers.
struct ImmersiveInfo {
  QString poster;
  QString backdrop;
  QString logo;
  QString overview;
  QStringList facts;   ///< "2025", "1 h 52", "★ 7,4", and two genres
  bool failed = false; ///< the backend didn't answer; it may later
  bool isLate = false; ///< that is because its answer is still on the way

  static ImmersiveInfo of(const ArtworkResult& artwork, const TmdbDetail& detail);
  /// Answers within 8 s.
  static QCoro::Task<ImmersiveInfo> fetch(MediaItem item);
  /// What `fetch` would answer without asking anybody.
  static std::optional<ImmersiveInfo> known(const MediaItem& item);
  /// It is known, and its logo needs no decoding.
  static bool isReady(const MediaItem& item);

  bool operator==(const ImmersiveInfo&) const = default;
};

/// Looks up the `ImmersiveInfo` of `item` for a view. A logo is decoded before it is told, and is
/// never told in the light mode. What failed is asked for again later.
class TitleInfo : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// A `MediaItem`.
  Q_PROPERTY(QVariant item READ item WRITE setItem NOTIFY itemChanged FINAL)
  /// Goes on telling of the title before until the next one's answer is there.
  Q_PROPERTY(bool keepStale MEMBER _keepStale FINAL)
  /// No answer yet; true for half a second at most.
  Q_PROPERTY(bool pending READ isPending NOTIFY changed FINAL)
  /// The answer is there, so what is empty now is missing.
  Q_PROPERTY(bool settled READ isSettled NOTIFY changed FINAL)
  /// The `MediaItem` that the properties below belong to.
  Q_PROPERTY(QVariant about READ about NOTIFY changed FINAL)
  /// Its name, cleaned.
  Q_PROPERTY(QString title READ title NOTIFY changed FINAL)
  Q_PROPERTY(QString poster READ poster NOTIFY changed FINAL)
  Q_PROPERTY(QString backdrop READ backdrop NOTIFY changed FINAL)
  Q_PROPERTY(QString logo READ logo NOTIFY changed FINAL)
  Q_PROPERTY(QString overview READ overview NOTIFY changed FINAL)
  Q_PROPERTY(QStringList facts READ facts NOTIFY changed FINAL)

public:
  explicit TitleInfo(QObject* parent = nullptr);

  QVariant item() const { return QVariant::fromValue(_item); }
  void setItem(const QVariant& item) { setItem(item.value<MediaItem>()); }
  void setItem(const MediaItem& item);

  bool isPending() const { return _state == State::Pending; }
  bool isSettled() const { return _state == State::Settled; }
  QVariant about() const { return QVariant::fromValue(_about); }
  QString title() const;
  /// The found one, else the title's own cover.
  QString poster() const;
  QString backdrop() const { return _info.backdrop; }
  QString logo() const;
  QString overview() const { return _info.overview; }
  QStringList facts() const { return _info.facts; }

signals:
  void itemChanged();
  void changed();

private:
  enum class State { Pending, Late, Settled };

  /// With `waitsOn`, an answer that takes too long is shown as missing, and awaited once more.
  QCoro::Task<> load(bool waitsOn = true);
  void show(ImmersiveInfo info, State state);

  MediaItem _item;
  MediaItem _about;
  ImmersiveInfo _info;
  State _state = State::Settled;
  bool _keepStale = false;
  Timer _patience;
  Turn _turn;
};
