#pragma once

#include <QDateTime>
#include <QList>
#include <QString>

/// Films and series are numbered from here on, in the order of their lists.
inline constexpr int firstFilmId = 100'001;
inline constexpr int firstSeriesId = 700'001;

/// What the providers of the demo household offer: invented, and the same in every run. Rows are
/// as a provider has them, with tags in their names. It never changes once it is made.
class DemoHousehold {
public:
  struct Size {
    /// Different films; each is listed in one to five versions.
    int films = 800;
    /// When above 0, films are invented until their list has so many rows (100,000 are 30 MB).
    int filmRows = 0;
    /// Different series; each is listed in one to five versions.
    int series = 90;
    /// When above the 72 of the usual line-up, regional channels fill it up to so many.
    int channels = 0;
    /// Instead of all invented ones, what stands there: see `readOffer`.
    QString file{};
  };

  enum class Theme { General, News, Sport, Cinema, Discovery, Kids, Music, Adult };

  /// What a channel's guide is like.
  enum class Listing {
    Whole,
    Overlapping, ///< each programme ends well after the next has begun
    WithGaps,    ///< every other programme is missing
    Brief,       ///< no programme lasts longer than three minutes
  };

  struct Category {
    int id = 0;
    QString name;
  };

  struct Channel {
    int id = 0;
    /// "FR| Solenne HD"
    QString name;
    /// "Solenne"
    QString brand;
    int categoryId = 0;
    /// Its id in XMLTV guides; empty for a channel without a guide.
    QString guideId;
    /// The path of its logo on the peers; may be empty, or lead nowhere.
    QString logo;
    /// 0 without an archive.
    int archiveDays = 0;
    Theme theme = Theme::General;
    bool french = false;
    Listing listing = Listing::Whole;
  };

  /// One version of a film or series.
  struct Title {
    int id = 0;
    /// "FR - Le Gardien des marées (2019) FHD"
    QString name;
    /// "Le Gardien des marées", the same in all versions.
    QString work;
    int year = 0;
    int categoryId = 0;
    QString genre;
    /// Out of 10; 0 for none.
    double rating = 0;
    /// Seconds since the epoch.
    qint64 added = 0;
    QString extension;
    bool french = false;
    /// Listed the way careless providers do: other field names and types, no picture.
    bool odd = false;

    /// Paths on the peers.
    QString poster() const;
    QString backdrop() const;
  };

  struct Details {
    QString plot;
    QString director;
    QString cast;
    QString country;
    int minutes = 0;
  };

  struct Episode {
    int id = 0;
    int season = 0;
    int number = 0;
    QString title;
    QString plot;
    /// A path on the peers.
    QString still;
  };

  struct Programme {
    /// Seconds since the epoch.
    qint64 start = 0;
    qint64 stop = 0;
    QString title;
    QString description;
  };

  /// The newest titles were added shortly before `now`.
  DemoHousehold(Size size, const QDateTime& now);

  QList<Category> channelCategories;
  QList<Category> filmCategories;
  QList<Category> seriesCategories;
  QList<Channel> channels;
  QList<Title> films;
  QList<Title> series;

  /// Null for an id that is not listed.
  const Channel* channel(int id) const;
  const Title* film(int id) const;
  const Title* oneSeries(int id) const;
  bool hasEpisode(int id) const;

  static Details details(const Title& title);
  static QList<Episode> episodes(const Title& series);
  /// What the channel's guide lists between two moments (seconds since the epoch). A programme has
  /// the same times whenever it is asked for.
  static QList<Programme> programmes(const Channel& channel, qint64 from, qint64 to);
};

/// The path of a painted picture; `shape` is "poster", "backdrop", "title", "face" or "logo".
QString picturePath(const QString& shape, const QString& name);
