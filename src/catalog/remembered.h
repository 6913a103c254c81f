#pragma once

#include "base/waiting.h"
#include "catalog/catalog_values.h"
#include "media/favorite_groups.h"

#include <QObject>

/// What the viewer may see of all that was kept: lists, favourites, history, downloads, recent
/// channels. Whatever shows or plays a title that no query has just given asks here.
///
/// An adult sees everything. A child sees what a stored catalog shows to it today: what was kept
/// may have been moved by its provider since, or be an adult's. The answers are remembered. One
/// that isn't there yet counts as no and is looked up in the background; `changed` then tells of
/// it. Interface thread only.
class Remembered : public QObject {
  Q_OBJECT

public:
  static Remembered& get();

  /// As far as it is known: for screens that can't wait, and that follow `changed`.
  template <class T> [[nodiscard]] QList<T> permitted(QList<T> all) {
    if (isForChild())
      all.removeIf([this](const T& each) { return answerFor(placeOf(each)) != Standing::Shown; });
    return all;
  }
  /// The same once it is known.
  template <class T> [[nodiscard]] QCoro::Task<QList<T>> judged(QList<T> all) {
    if (isForChild()) {
      std::ignore = permitted(all);
      co_await settled();
    }
    co_return permitted(std::move(all));
  }

  /// For a child: how a title of that source stands, or one of a list, which has none.
  Standing standingOf(const SourcedItem& kept);
  /// Ends when all that was asked for is known, as far as it can be now.
  [[nodiscard]] QCoro::Task<> settled();

signals:
  void changed();

private:
  struct Answer {
    SourcedItem kept;
    std::optional<Standing> standing{};
  };

  Remembered();
  static SourcedItem placeOf(const MediaItem& item);
  static SourcedItem placeOf(const WatchEntry& entry);
  static SourcedItem placeOf(const SourcedItem& kept) { return kept; }

  /// Forgets what held for another child.
  bool isForChild();
  Standing answerFor(const SourcedItem& kept);
  void askAnew();
  QCoro::Task<> answerAll();

  Audience _viewer = Audience::unrestricted();
  QHash<QString, Answer> _answers;
  QSet<QString> _asked; ///< the keys of those that are to be looked up
  SingleFlight<> _answering;
  Timer _retry;
};
