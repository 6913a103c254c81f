#include "base/pattern.h"

#define PCRE2_CODE_UNIT_WIDTH 16
#include <pcre2.h>

#include <memory>

namespace {

/// Writes what ECMAScript and PCRE2 read differently in a form that has one meaning.
QString translated(QStringView pattern, bool ignoreCase) {
  constexpr QStringView blanks =
      uR"(\s\x{a0}\x{1680}\x{2000}-\x{200a}\x{2028}\x{2029}\x{202f}\x{205f}\x{3000}\x{feff})";
  QString out;
  bool inSet = false;
  const auto addSet = [&](QStringView set) { out += inSet ? set.toString() : u"[%1]"_qs.arg(set); };
  for (qsizetype i = 0; i < pattern.size(); ++i) {
    const QChar c = pattern[i];
    if (c == u'\\') {
      const QChar escaped = pattern[++i];
      if (escaped == u's') {
        addSet(blanks);
      } else if (escaped == u'S' && !inSet) {
        out += u"[^%1]"_qs.arg(blanks);
      } else if (escaped == u'u') {
        out += u"\\x{%1}"_qs.arg(pattern.sliced(i + 1, 4));
        i += 4;
      } else {
        out.append(c).append(escaped);
      }
    } else if (!inSet && c == u'$') {
      out += u"\\z";
    } else if (!inSet && c == u'.') {
      out += uR"([^\n\r\x{2028}\x{2029}])";
    } else if (ignoreCase && c > u'\x7f' && c.toLower() != c.toUpper() &&
               !(inSet && (pattern[i - 1] == u'-' || pattern[i + 1] == u'-'))) {
      addSet(QString(c.toLower()) + c.toUpper());
    } else {
      out += c;
      if (c == u'[' || c == u']') inSet = c == u'[';
    }
  }
  return out;
}

} // namespace

Pattern::Pattern(QStringView ecmaScript, int options) {
  const QString text = translated(ecmaScript, options & IgnoreCase);
  const uint32_t flags = (options & IgnoreCase ? PCRE2_CASELESS : 0) |
                         (options & Unicode ? PCRE2_UTF | PCRE2_MATCH_INVALID_UTF : 0);
  int error = 0;
  size_t at = 0;
  _code = pcre2_compile(text.utf16(), size_t(text.size()), flags, &error, &at, nullptr);
  if (!_code) qFatal("Pattern %s is wrong at %d", qUtf8Printable(text), int(at));
  // Where the system forbids compiling to machine code, match() interprets.
  pcre2_jit_compile(_code, PCRE2_JIT_COMPLETE);
}

Pattern::~Pattern() { pcre2_code_free(_code); }

Match Pattern::match(QStringView text, qsizetype from) const {
  thread_local const std::unique_ptr<pcre2_match_data, decltype(&pcre2_match_data_free)> block(
      pcre2_match_data_create(Match::mostGroups, nullptr), pcre2_match_data_free);
  Match found;
  if (from > text.size()) return found;
  const auto units = reinterpret_cast<PCRE2_SPTR>(text.isNull() ? u"" : text.utf16());
  int groups = pcre2_jit_match(_code, units, text.size(), from, 0, block.get(), nullptr);
  if (groups == PCRE2_ERROR_JIT_STACKLIMIT || groups == PCRE2_ERROR_JIT_BADOPTION)
    groups = pcre2_match(_code, units, text.size(), from, PCRE2_NO_JIT, block.get(), nullptr);
  if (groups < 1) return found;
  const size_t* const bounds = pcre2_get_ovector_pointer(block.get());
  for (int i = 0; i < 2 * groups; ++i)
    found._bounds[i] = bounds[i] == PCRE2_UNSET ? -1 : int(bounds[i]);
  found._subject = text;
  found._groups = groups;
  return found;
}

Match Pattern::after(const Match& last) const {
  return match(last._subject, last.end() + (last.end() == last.start()));
}

std::vector<Match> Pattern::matches(QStringView text) const {
  std::vector<Match> all;
  for (Match found = match(text); found; found = after(found)) all.push_back(found);
  return all;
}

template <class Append>
QString Pattern::replaceEach(const QString& text, const Append& append) const {
  Match found = match(text);
  if (!found) return text;
  QString out;
  out.reserve(text.size());
  qsizetype done = 0;
  for (; found; done = found.end(), found = after(found)) {
    out += QStringView(text).sliced(done, found.start() - done);
    append(out, found);
  }
  out += QStringView(text).sliced(done);
  return out;
}

QString Pattern::replaced(const QString& text, QStringView with) const {
  return replaceEach(text, [with](QString& out, const Match& found) {
    for (qsizetype i = 0; i < with.size(); ++i) {
      if (with[i] == u'$' && i + 1 < with.size() && with[i + 1].isDigit())
        out += found.view(with[++i].digitValue());
      else
        out += with[i];
    }
  });
}

QString Pattern::replaced(const QString& text,
                          const std::function<QString(const Match&)>& with) const {
  return replaceEach(text, [&](QString& out, const Match& found) { out += with(found); });
}

QStringList Pattern::split(QStringView text) const {
  QStringList pieces;
  qsizetype done = 0;
  for (const Match& found : matches(text)) {
    pieces << text.sliced(done, found.start() - done).toString();
    done = found.end();
  }
  return pieces << text.sliced(done).toString();
}
