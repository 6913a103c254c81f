#include "settings/setting.h"

#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/menu.h"
#include "ui/texts/i18n.h"

namespace {

/// Colours are stored in either case.
bool isSame(const Json& one, const Json& other) {
  if (!one.is_string() || !other.is_string()) return one == other;
  return json::text(one).compare(json::text(other), Qt::CaseInsensitive) == 0;
}

QCoro::Task<> offer(QString title, Setting::Options options, Json current,
                    std::function<void(const Json&)> store) {
  Menu menu{.title = title};
  for (const Setting::Option& option : options)
    menu.rows.push_back(
        choiceRow(option.text, isSame(option.value, current), [=] { store(option.value); }));
  return openMenu(menu);
}

/// Every reader takes a value of another type as absent.
bool isReadable(const Json& stored, const Json& absent) {
  return stored.is_number() ? absent.is_number() : stored.type() == absent.type();
}

auto storeUnder(const QString& key) {
  return [key](const Json& value) { Store::get().settings().set(key, value); };
}

} // namespace

Setting Setting::heading(const QString& key, const QString& text) {
  return {{.key = u'#' + key, .kind = "heading", .text = text}};
}

Setting Setting::info(const QString& key, const Words& words, const QString& value) {
  return {{key, "info", words.text, words.subtitle, value}};
}

Setting Setting::action(const QString& key, const Words& words, std::function<void()> action) {
  return {{key, "opens", words.text, words.subtitle}, std::move(action)};
}

Setting Setting::palettes() { return {{.key = "theme", .kind = "palettes"}}; }

Setting Setting::sourceSummary(const QString& sourceId) {
  return {{.key = "summary_" + sourceId, .kind = "source", .value = sourceId}};
}

Setting Setting::toggle(const setting::Key<bool>& key, const Words& words) {
  return toggle(key.name, words, Store::get().settings().get(key), storeUnder(key.name));
}

Setting Setting::storedChoice(const QString& key, const Words& words, const Options& options,
                              const Json& absent) {
  const Json& stored = Store::get().settings().value(key);
  return choice(key, words, options, isReadable(stored, absent) ? stored : absent, storeUnder(key));
}

Setting Setting::toggle(const QString& key, const Words& words, bool isOn,
                        std::function<void(bool)> store) {
  return {{key, "switch", words.text, words.subtitle, {}, isOn}, [=] { store(!isOn); }};
}

Setting Setting::choice(const QString& key, const Words& words, const Options& options,
                        const Json& current, std::function<void(const Json&)> store) {
  const auto chosen = std::ranges::find_if(
      options, [&](const Option& option) { return isSame(option.value, current); });
  // The player sets some values in finer steps than are offered here.
  const QString value = chosen == options.end() ? I18n::l("Personnalisé", "Custom") : chosen->text;
  return {{key, "opens", words.text, words.subtitle, value},
          [=] { detach(offer(words.text, options, current, store)); }};
}

Setting Setting::text(const setting::Key<QString>& key, const Words& words) {
  const bool secret = setting::has(key.name, setting::Secret);
  const QString current = Store::get().settings().get(key);
  Setting line = action(key.name, words, [=] {
    const Prompt prompt{
        .title = words.text, .text = words.subtitle, .value = current, .obscure = secret};
    whenDone(promptText(prompt), [=](const std::optional<QString>& typed) {
      if (typed) Store::get().settings().set(key, secret ? *typed : typed->trimmed());
    });
  });
  line.row.value = secret && !current.isEmpty() ? u"••••••••"_qs : current;
  return line;
}
