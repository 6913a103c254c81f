#pragma once

#include <QObject>
#include <QPointer>

class Page;

/// Which source the open pages were made of.
///
/// A title of another source makes that one current for the pages that open with it. Those below
/// still show titles of their own, whose ids mean others there, and ask for what "the current
/// source" has. So each finds its own source current again when the last screen above it has gone.
/// When the household chooses a source meanwhile, that holds for all.
class PageSources : public QObject {
public:
  static PageSources& get();
  /// For whoever asks for a source that is gone.
  static QString goneText();

  /// Makes it current for what opens next. False when it is gone.
  bool visit(const QString& sourceId);
  /// That of the lowest page, which stays as it is while another one is visited above it.
  QString ofRoot() const;

private:
  struct Made {
    QPointer<Page> page;
    QString sourceId;
  };

  PageSources();
  void comeBack();
  bool isVisiting() const;
  const Made* find(const Page* page) const;

  std::vector<Made> _made; ///< those that were open at a visit
  QPointer<Page> _screen;  ///< the uppermost
  QString _visited;
};
