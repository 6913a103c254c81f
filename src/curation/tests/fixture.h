#pragma once

#include "base/endpoints.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "sources/testing/peer_sources.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/texts/i18n.h"

/// Anna watches on the peers' panel, whose catalog is not imported yet. Milo is her child.
class CurationTest : public testing::Test {
protected:
  CurationTest() {
    Endpoints::set({.backend = peers.backendAddress(), .token = Peers::backendToken()});
    I18n::setLang(AppLang::en);
    wait(store.init());
    store.sources().add(panel);
    store.sources().select(panel.id);
    EXPECT_TRUE(wait(store.profiles().add({.id = "anna", .name = "Anna"})));
    EXPECT_TRUE(wait(store.profiles().add({.id = "milo", .name = "Milo", .kids = true})));
    store.profiles().select("anna");
  }

  void importAll() {
    for (const MediaKind kind : {MediaKind::vod, MediaKind::series})
      ASSERT_TRUE(wait(CatalogImport::get().run(panel, kind)).succeeded());
  }
  /// Replaces the panel's stored catalog of that kind. A card's id is its place, from 1.
  void stock(MediaKind kind, const QStringList& names) {
    Cards cards;
    for (const QString& name : names) {
      const QString id = QString::number(cards.size() + 1);
      const MediaItem item{
          .kind = kind, .id = id, .name = name, .cover = "http://covers/" + id, .categoryId = "1"};
      cards.append({item, {item}});
    }
    ASSERT_TRUE(wait(CatalogDb::replaceAll(panel.id, kind, {{"1", "Kids"}}, cards)));
    CatalogImport::get().noteWritten();
  }

  Peers peers{{.size = {.films = 240, .series = 90}}};
  const Source panel = sourceOf(peers.panel());
  Store& store = Store::get();
};
