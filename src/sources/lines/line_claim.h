#pragma once

#include <QString>

struct Source;

/// What a connection to a provider is for, in rising order of precedence.
enum class LineUse { Prefetch, Download, Preview, Cell, Viewer, OtherPlayer, Cast, Recording };
/// For the journal.
QString nameOf(LineUse use);

/// Whether `holder` is asked to hang up when `taker` finds no free line. Work in the background
/// yields to all above it, and a viewer takes over from a cell or from the viewer before. A cell
/// never ends another cell; another player, a cast or a recording is ended by nobody and ends no
/// viewer or cell.
bool yieldsTo(LineUse holder, LineUse taker);

/// The subscription whose connections are counted together. Holds no secret.
struct LineAccount {
  QString key;

  static LineAccount of(const Source& source);
  /// For an address whose source isn't known: that of the household's source on its server, else
  /// the server itself.
  static LineAccount ofAddress(const QString& url);

  auto operator<=>(const LineAccount& other) const { return key.compare(other.key) <=> 0; }
  bool operator==(const LineAccount&) const = default;
};

/// A wish for one connection.
struct LineClaim {
  LineAccount account;
  LineUse use = LineUse::Viewer;
  /// The provider's address.
  QString stream;
  /// Names the holder to a person: the title that is recorded.
  QString label;
  /// It begins with bytes from the disk and sees to the grace itself, so it needn't wait for that.
  bool connectsLater = false;
  /// What streams, where the provider makes its address anew each time.
  QString item;

  bool isSameStream(const LineClaim& other) const;
};
