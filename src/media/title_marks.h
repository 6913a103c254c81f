#pragma once

#include <QString>
#include <QStringView>

/// A word that sellers write around a title: "|CZ| Up", "NF - Up", "Up MULTI HDCAM". One table
/// holds them all, for the cleaning of titles, the badge and the choice of a version.
struct TitleMark {
  enum Sort : quint8 {
    Tag,   ///< "1080P": no title holds it, wherever it stands and whatever its case.
    Copy,  ///< "HDCAM", in any case behind the title.
    Short, ///< "CAM": the same, but in capitals, for titles have such words.
    Word,  ///< "MULTI" or "Netflix": in capitals, or beside a bar or a dash.
    Code   ///< A language, a country or a service, in capitals before or behind the title.
  };
  /// The least that must part it from the title.
  enum Parting : quint8 {
    Blank,     ///< "FR Up"
    MixedCase, ///< "DE Up", but not "DE BATTRE MON COEUR"
    Dash,      ///< "US - Up", but not "US Marshals"
    Bar        ///< "XXX| Up", but not "XXX: State of the Union"
  };

  Sort sort = Tag;
  Parting parting = Dash;
  bool tellsSubtitles = false; ///< The languages beside it are read, not heard.
  QString language{};          ///< As `Quality::languageOf` gives it; empty when it tells none.

  /// None for a word of the title.
  static const TitleMark* of(QStringView word);
};
