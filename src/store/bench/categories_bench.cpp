// How long the categories of a large household hold the interface thread: a playlist with 4,000 of
// each kind, all of which the provider has just written anew. 1,000 were hidden, renamed and put in
// order before, and a parent has decided about 1,000 for each of two children.

#include "store/store.h"
#include "support/measuring.h"

namespace {

QList<Category> categoriesNamed(const QString& pattern) {
  QList<Category> categories;
  for (int number = 0; number < 4000; ++number)
    categories << Category{QString::number(number), pattern.arg(number)};
  return categories;
}

void decide(Store& store, MediaKind kind, const QList<Category>& categories) {
  CategoryPrefs prefs;
  for (const Category& category : categories.first(1000)) {
    const QString key = CategoryPrefs::keyOf(category, true);
    prefs.hidden << key;
    prefs.names.insert(key, u"Mine"_qs);
    prefs.order << key;
  }
  store.arrangements().setCategoryPrefs(kind, prefs);
}

} // namespace

int main(int argc, char** argv) {
  Benchmark benchmark(argc, argv);
  Store& store = Store::get();
  wait(store.init());
  store.sources().add({.id = "list", .type = SourceType::m3u, .url = "http://tv.test/list.m3u"});
  constexpr MediaKind kinds[] = {MediaKind::live, MediaKind::vod, MediaKind::series};
  const auto before = categoriesNamed(u"┃FR┃ Cinéma & Séries %1"_qs);
  const auto now = categoriesNamed(u"★ FR ★ CINÉMA & SÉRIES %1 ✨"_qs);
  for (const MediaKind kind : kinds) decide(store, kind, before);
  Json decisions = Json::object();
  for (const char* child : {"milo", "theo"})
    for (const Category& category : before.first(1000))
      decisions[child][category.name.toStdString()] = category.id.endsWith(u'1');
  store.settings().set(setting::kidsCategoryOverrides, decisions);
  for (const QString id : {"anna", "milo"})
    require(wait(store.profiles().add({.id = id, .name = id, .kids = id == u"milo"})).ok(),
            "no profile");

  for (const QString id : {"anna", "milo"}) {
    store.profiles().select(id);
    for (const MediaKind kind : kinds) {
      const double took =
          millisecondsOf([&] { std::ignore = Audience::current().knowing(kind, now); });
      report(qPrintable(id + u": the first answer, "_qs + kindName(kind)), took, "ms", 50);
    }
  }
  benchmark.finish();
}
