#pragma once

#include "ui/theme/shared_singleton.h"

#include <QDateTime>
#include <QObject>
#include <QtQml/qqmlregistration.h>

/// Times, lengths and sizes as a person reads them, in local time and the current language.
class Format : public QObject, public SharedSingleton<Format> {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

public:
  /// "21:05"; empty for an unknown time.
  Q_INVOKABLE static QString clock(const QDateTime& time);
  /// "07/03/2025"
  Q_INVOKABLE static QString date(const QDateTime& time);
  /// "Today", "Yesterday", "Tomorrow", else "Fri 7 Mar".
  Q_INVOKABLE static QString day(const QDateTime& time);

  /// A place in a title: "05:03", and from one hour on "1:02:03".
  Q_INVOKABLE static QString playTime(int seconds);
  /// "45 min", "1 h 05", "2 h 00"
  Q_INVOKABLE static QString length(int minutes);
  /// "45 min", "1h05"
  Q_INVOKABLE static QString shortLength(int minutes);
  /// "45 min left", "1 h 05 left"
  Q_INVOKABLE static QString timeLeft(int minutes);
  /// "45 s", "2 min", "2 min 5 s", "1 h 05 min"
  Q_INVOKABLE static QString span(int seconds);
  /// "45s", "2min", "2min 5s"
  Q_INVOKABLE static QString shortSpan(int seconds);

  /// "Sort: Rating"; in French "Tri : Note".
  Q_INVOKABLE static QString labelled(const QString& label, const QString& value);
  /// "7.3"; "7,3" in all languages but English.
  Q_INVOKABLE static QString decimal(double value, int digits = 1);
  /// "512 KB", "37 MB", "1.5 GB"; in French "Ko", "Mo" and "Go".
  Q_INVOKABLE static QString size(qint64 bytes);

private:
  friend SharedSingleton;
  Format() = default;
};
