#pragma once

#include "ui/theme/shared_singleton.h"

#include <QObject>
#include <QString>
#include <QtQml/qqmlregistration.h>

#include <atomic>
#include <optional>

/// The languages of the interface; see `Language`.
enum class AppLang { fr, en, es, de, it, pt, nl };

/// Picks each text in the current language. Texts are written where they are used, in French and
/// English; the other languages are looked up by the English one (see `tools/texts`).
/// Any thread may read; the language is set on the interface thread.
class I18n : public QObject, public SharedSingleton<I18n> {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  Q_PROPERTY(QString code READ currentCode NOTIFY changed FINAL)

public:
  /// Both arguments are literals; values go in afterwards, through "%1" and `arg`.
  /// A binding that calls this, directly or through a getter, follows the language. French gets its
  /// fixed spaces here, so that no line begins with ":" or "»".
  Q_INVOKABLE static QString l(const QString& fr, const QString& en);

  /// The wording for a number: `one` for one thing (in French also for less than two), else `more`.
  Q_INVOKABLE static QString plural(double number, const QString& one, const QString& more);

  /// The same with the number in place of "%1".
  Q_INVOKABLE static QString counted(qint64 number, const QString& one, const QString& more);

  static AppLang lang();
  static void setLang(AppLang lang);
  static bool isFrench() { return lang() == AppLang::fr; }

  /// "fr", "en", …
  static QString code(AppLang lang = I18n::lang());

  /// The language of exactly that code, in any case; for anything else, the system's.
  static AppLang resolve(const QString& code);
  /// The system's language, or English when the interface doesn't speak it.
  static AppLang detect();

signals:
  void changed();

private:
  friend SharedSingleton;
  I18n() = default;
  static QString currentCode() { return code(); }

  std::atomic<AppLang> _lang = AppLang::fr;
};

/// The translation of an English text into the language of `code`, by whole sentence or else by
/// template. None for French, English, unknown codes and unknown texts. Any thread.
std::optional<QString> translateEnglish(const QString& code, const QString& english);
