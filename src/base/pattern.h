#pragma once

#include <QStringList>
#include <array>
#include <functional>

struct pcre2_real_code_16;

/// One match. It looks into the matched text, which must outlive it.
class Match {
public:
  explicit operator bool() const { return _groups > 0; }
  /// Whether the group took part.
  bool has(int group) const { return group < _groups && _bounds[2 * group] >= 0; }
  qsizetype start(int group = 0) const { return has(group) ? _bounds[2 * group] : -1; }
  qsizetype end(int group = 0) const { return has(group) ? _bounds[2 * group + 1] : -1; }
  /// Empty for a group that took no part.
  QStringView view(int group = 0) const {
    return has(group) ? _subject.sliced(start(group), end(group) - start(group)) : QStringView();
  }
  QString text(int group = 0) const { return view(group).toString(); }

private:
  friend class Pattern;
  static constexpr int mostGroups = 16;
  QStringView _subject;
  int _groups = 0;
  std::array<int, 2 * mostGroups> _bounds;
};

/// A regular expression with ECMAScript's meaning: `\b \w \d` are ASCII, `\s` is every Unicode
/// blank, `$` is the very end, and lengths count 16-bit units. Immutable, so one `static const`
/// object serves every thread. Patterns are the program's own: a wrong one ends the process.
class Pattern {
public:
  enum Option { None = 0, IgnoreCase = 1, Unicode = 2 /* for \p{…} */ };

  explicit Pattern(QStringView ecmaScript, int options = None);
  ~Pattern();
  Q_DISABLE_COPY_MOVE(Pattern)

  Match match(QStringView text, qsizetype from = 0) const;
  bool test(QStringView text) const { return bool(match(text)); }
  /// All matches, left to right, without overlap.
  std::vector<Match> matches(QStringView text) const;
  /// Every match becomes `with`, in which "$1" to "$9" stand for groups: never pass outside text.
  [[nodiscard]] QString replaced(const QString& text, QStringView with) const;
  [[nodiscard]] QString replaced(const QString& text,
                                 const std::function<QString(const Match&)>& with) const;
  /// The pieces between the matches, empty ones too.
  QStringList split(QStringView text) const;

private:
  Match after(const Match& last) const;
  template <class Append> QString replaceEach(const QString& text, const Append& append) const;

  pcre2_real_code_16* _code;
};
