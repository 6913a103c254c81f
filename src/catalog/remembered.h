#pragma once

#include "base/waiting.h"
#include "catalog/catalog_values.h"
#include "media/favorite_groups.h"
#include "store/personal/diary.h"

#include <QObject>

/// What the viewer may see of all that was kept: lists, favourites, history, downloads, recent
/// channels. Whatever shows or plays a title that no query has just given asks here.
///
/// An adult sees everything. A child sees what a stored catalog shows to it today: what was kept
/// may have been moved by its provider since, or be an adult's. A profile with an age limit also
/// sees films and series that no catalog knows, but only channels of which it can be told whom they
/// are for. The answers are remembered. One that isn't there yet counts as no and is looked up in
/// the background; `changed` then tells of it. Interface thread only.
class Remembered : public QObject {
  Q_OBJECT

public:
  static Remembered& get();

  /// As far as it is known: for screens that can't wait, and that follow `changed`.
  template <class T> [[nodiscard]] QList<T> permitted(QList<T> all) {
    if (isJudged())
      all.removeIf([this](const T& each) { return !isFit(answerFor(placeOf(each))); });
    return all;
  }
  /// The same once it is known.
  template <class T> [[nodiscard]] QCoro::Task<QList<T>> judged(QList<T> all) {
    if (isJudged()) {
      std::ignore = permitted(all);
      co_await settled(_titles);
      const auto isUnknownChannel = [this](const T& each) {
        return isChannel(placeOf(each)) && !answerFor(placeOf(each));
      };
      if (std::ranges::any_of(all, isUnknownChannel)) co_await settled(_channels);
    }
    co_return permitted(std::move(all));
  }

  /// How a title of that source stands, or one of a list, which has none. An adult's are all shown.
  Standing standingOf(const SourcedItem& kept);
  /// How one stands for profiles with an age limit, whoever is watching.
  static QCoro::Task<Result<Standing>> standingForMinors(SourcedItem kept);
  /// Ends when all titles that were asked for are known, as far as they can be now.
  [[nodiscard]] QCoro::Task<> settled();

signals:
  void changed();

private:
  struct Answer {
    SourcedItem kept;
    std::optional<Standing> standing{};
  };
  struct Questions {
    QSet<QString> asked; ///< the keys of those that are to be looked up
    SingleFlight<> answering;
  };

  Remembered();
  static SourcedItem placeOf(const MediaItem& item);
  static SourcedItem placeOf(const WatchEntry& entry);
  static SourcedItem placeOf(const DiaryEntry& entry);
  static SourcedItem placeOf(const SourcedItem& kept) { return kept; }
  static bool isChannel(const SourcedItem& kept) { return kept.item.kind == MediaKind::live; }

  /// Whether the viewer doesn't see everything. Forgets what held for another one.
  bool isJudged();
  bool isFit(std::optional<Standing> answer) const;
  void forgetAll();
  /// None while it isn't known.
  std::optional<Standing> answerFor(const SourcedItem& kept);
  void ask(const SourcedItem& kept);
  void askAnew();
  QCoro::Task<> settled(Questions& questions);
  QCoro::Task<> answerAll(Questions& questions);

  Audience _viewer = Audience::unrestricted();
  QHash<QString, Answer> _answers;
  // A title is looked up on the disk. It doesn't wait for the provider, as a channel has to.
  Questions _titles;
  Questions _channels;
  Timer _retry;
  /// Somebody has an answer, though not the provider's: the next look waits for that.
  bool _isPatient = false;
};
