#pragma once

#include <QObject>

/// The way from anywhere into the search section, such as for a text typed on a phone. The shell
/// and the section listen here, so that nobody needs to know them.
class SearchRequests : public QObject {
  Q_OBJECT

public:
  static SearchRequests& get() {
    static SearchRequests requests;
    return requests;
  }

  /// Shows the section, and searches for the text at once.
  void send(const QString& text) {
    emit sectionWanted(); // builds the section, which then hears the second signal
    emit textWanted(text);
  }

signals:
  void sectionWanted();
  void textWanted(const QString& text);
};
