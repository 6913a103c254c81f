/*
 * Follows a picture from the wish for it to the pixels on screen. A wish becomes a key of address
 * and width, the key is downloaded or read from a file, the bytes are decoded to that width, and
 * the result is shared from memory. A small server in the fixture plays both the picture host and
 * the proxy, records each request and can hold an answer back, which lets the cases look at the
 * states in between.
 */
#include "base/endpoints.h"
#include "base/files.h"
#include "base/http_server.h"
#include "base/retry_round.h"
#include "base/secrets.h"
#include "support/testing.h"
#include "ui/pictures/picture_decoding.h"
#include "ui/pictures/picture_files.h"
#include "ui/pictures/pictures.h"
#include "ui/testing/test_window.h"
#include "ui/theme/perf.h"

#include <QBuffer>

namespace {

// The usual size of 400 by 600 gives 100 by 150 at width 100, the figure that later checks rely
// on. Saving opens the buffer by itself.
QByteArray encoded(const QColor& color, const char* format = "png", QSize size = {400, 600}) {
  QImage picture(size, QImage::Format_RGB32);
  picture.fill(color);
  QBuffer file;
  picture.save(&file, format);
  return file.data();
}

/// Serves "/red", "/blue" and so on in that colour, and anything else as a page of text.
class PictureHost : public testing::Test {
protected:
  void SetUp() override { ASSERT_TRUE(server.listen()); }

  QCoro::Task<ServedReply> answer(HttpCall& call) {
    // Recorded before any holding back, so requests still waiting for their answer are counted
    // too.
    requests << call.request();
    const auto path = call.request().path();
    // Looks again every 2 ms, so a case releases an answer by taking its path off the list.
    while (held.contains(path))
      if (!co_await call.wait(2ms)) break;
    if (isBehindRouter)
      co_return ServedReply::of("text/html", "<!DOCTYPE html><html>No line</html>");
    // The proxy's path gives a teal picture whatever address was asked for, which tells it from
    // direct requests.
    const auto name = path == "/img" ? u"teal"_qs : path.sliced(1);
    if (!QColor::isValidColorName(name)) co_return ServedReply::of("text/html", "<p>Gone</p>");
    co_return ServedReply::of("image/png", encoded(QColor(name)));
  }

  QString at(const QString& name) const { return server.address() + '/' + name; }
  // Returns as soon as loading has ended either way, so callers still have to look at the state.
  std::shared_ptr<Picture> settled(const PictureKey& key) const {
    const auto picture = Pictures::get().want(key);
    EXPECT_TRUE(waitUntil([&] { return picture->state != Picture::Loading; }));
    return picture;
  }

  QList<ServedRequest> requests;
  QStringList held;            ///< paths that get no answer for now
  bool isBehindRouter = false; ///< which answers with a page of its own
  // Declared last and therefore destroyed first, while the lists that its handler uses still
  // exist.
  HttpServer server{[this](HttpCall& call) { return answer(call); }};
};

} // namespace

TEST(PictureKeys, goThroughTheProxyInAFewWidths) {
  const QString poster = "http://a.test/é (1).jpg?x=%2";
  // Without a backend the key is the address itself at the exact width.
  EXPECT_EQ((PictureWish{poster, 100}.key()), (PictureKey{poster, 100}));

  Endpoints::set({.backend = "http://b.test"});
  // The whole address is escaped once more as a parameter, so even its stray percent sign becomes
  // %25.
  const QString source = "&u=http%3A%2F%2Fa.test%2F%C3%A9%20(1).jpg%3Fx%3D%252";
  // The width times the pixel ratio is rounded up to a fixed step: 100 gives 120, and 100 at 1.5
  // is 150 and gives 200. The blur is scaled down with the picture, from 10 to 2, and ends at 64
  // however strong the wish.
  const std::pair<PictureWish, QString> cases[] = {
      {{poster, 100}, "120" + source},
      {{.url = poster, .width = 100, .pixelRatio = 1.5}, "200" + source},
      {{poster, 481}, "640" + source},
      {{.url = poster, .width = 800, .bucket = 1280}, "1280" + source},
      {{.url = poster, .width = 300, .blur = 10, .windowWidth = 1920}, "320" + source + "&blur=2"},
      {{.url = poster, .width = 600, .blur = 500, .windowWidth = 100},
       "640" + source + "&blur=64"}};
  for (const auto& [wish, query] : cases)
    EXPECT_EQ(wish.key().address, "http://b.test/img?w=" + query);

  // An address on the backend itself, or one that contains a remembered secret even in escaped
  // form, is loaded directly and keeps its exact width, so the secret isn't passed to the proxy.
  Secrets::remember({"p@ssword"});
  for (const QString own : {"http://b.test/avatar.png", "http://a.test/anna/p%40ssword/7.jpg"})
    EXPECT_EQ((PictureWish{own, 300}.key()), (PictureKey{own, 300}));
  // Previews begin at a width of 150; below that the picture itself is small enough.
  EXPECT_EQ((PictureWish{poster, 149}.previewKey().address), "");
  EXPECT_EQ((PictureWish{poster, 150}.previewKey().address),
            "http://b.test/img?w=120" + source + "&blur=6");
}

TEST(PictureDecoding, shrinksButNeverEnlargesAndRefusesWhatIsDangerous) {
  const auto drawing = [](const QByteArray& content) {
    return R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 20 40">)" + content + "</svg>";
  };
  // The height may be four times the width at most, so 100 by 4000 shrinks to 10 by 400. A small
  // photo keeps its size, but a drawing is rendered at the full width. A drawing that refers to
  // another file gives an empty image, like bytes that are no picture.
  const std::pair<QByteArray, QSize> cases[] = {
      {encoded(Qt::red, "jpeg"), {100, 150}},
      {encoded(Qt::red, "png", {40, 20}), {40, 20}},
      {encoded(Qt::red, "png", {100, 4000}), {10, 400}},
      {drawing(R"(<rect width="9" height="9"/>)"), {100, 200}},
      {drawing(R"(<image width="9" height="9" href="private.png"/>)"), {0, 0}},
      {"<html>Not found</html>", {0, 0}}};
  for (const auto& [bytes, size] : cases)
    EXPECT_EQ(decodePicture(bytes, 100).size(), size) << bytes.left(4).toStdString();

  QImage talkative(400, 600, QImage::Format_RGB32);
  talkative.setText("Comment", QString(1000, u'x'));
  QBuffer file;
  talkative.save(&file, "png");
  const QImage picture = decodePicture(file.data(), 100);
  EXPECT_EQ(picture.width(), 100);
  EXPECT_THAT(picture.textKeys(), testing::IsEmpty()) << "a text may unpack to gigabytes";

  EXPECT_TRUE(isWholePicture(encoded(Qt::red, "jpeg")));
  EXPECT_FALSE(isWholePicture(encoded(Qt::red, "jpeg").chopped(100)));
}

TEST_F(PictureHost, aPictureIsFetchedOnceForWarmingShowingAndOtherWidths) {
  auto& pictures = Pictures::get();
  const PictureKey key{at("red"), 100};
  wait(pictures.warm(key));
  EXPECT_EQ(pictures.want(key)->image.size(), QSize(100, 150));

  // Dropped from memory only; the file, written in the background, has to be there before the next
  // steps can do without the server.
  pictures.evict(key);
  ASSERT_TRUE(waitUntil([&] { return !PictureFiles::read(key.address).isEmpty(); }));
  EXPECT_EQ(pictures.want(key)->state, Picture::Loading);
  // Files are kept by address and not by width, so a larger version comes from the same download.
  EXPECT_EQ(settled({key.address, 200})->image.size(), QSize(200, 300));
  EXPECT_EQ(requests.size(), 1);
}

TEST_F(PictureHost, onlyTheProxyGetsTheToken) {
  Endpoints::set({.backend = server.address(), .token = "secret"});
  // Goes through the proxy and carries the token. The next wish names a picture on the very same
  // host, yet is fetched directly and without it.
  settled(PictureWish{"http://provider.test/a.png", 100}.key());
  settled(PictureWish{at("red"), 100}.key());
  ASSERT_EQ(requests.size(), 2);
  EXPECT_EQ(requests[0].header("X-Token"), "secret");
  EXPECT_EQ(requests[1].header("X-Token"), "");
}

TEST_F(PictureHost, aFailureIsNotKeptAndFilesOfThisMachineAreNotRead) {
  const auto failed = settled({at("nothing"), 100});
  EXPECT_EQ(failed->state, Picture::Failed);
  // Asking again sends a second request, because the failure isn't remembered.
  settled({at("nothing"), 100});
  EXPECT_EQ(requests.size(), 2);

  const auto file = Paths::data("private.png");
  // The file holds a valid picture, so the refusal below can only come from its address.
  ASSERT_TRUE(Files::writeAtomic(file, encoded(Qt::red)));
  for (const QString& address : {file, QString("file://" + file)})
    EXPECT_EQ(settled({address, 100})->state, Picture::Failed);
}

TEST_F(PictureHost, ofWhatWaitsTheNewestComesFirstAndTheUnwantedNever) {
  PictureDownloads downloads;
  QStringList delivered;
  bool scrolledAway = false;
  const auto order = [&](const QString& name) {
    downloads.add({.key = {at(name)},
                   .isWanted = [&, name] { return name != "unwanted" || !scrolledAway; },
                   .deliver = [&, name](const Result<QByteArray>&) { delivered << name; }});
  };
  // Six held downloads keep the queue busy, so the names that follow have to wait their turn.
  held = {"/1", "/2", "/3", "/4", "/5", "/6"};
  for (const auto* name : {"1", "2", "3", "4", "5", "6", "6", "old", "new", "unwanted"})
    order(name);
  scrolledAway = true;
  held.removeLast();
  ASSERT_TRUE(waitUntil([&] { return delivered.size() == 4; }));
  // Releasing "6" serves both who asked for it with one request. The free place then goes to the
  // newest still wanted, so "unwanted" is passed over and "new" comes before "old".
  EXPECT_EQ(delivered.join(' '), "6 6 new old");
  held.clear();
  ASSERT_TRUE(waitUntil([&] { return delivered.size() == 9; }));
  // Nine deliveries took eight requests: six held paths, "new" and "old".
  EXPECT_EQ(requests.size(), 8);
}

TEST(Pictures, keepsTheFiveHundredThatWereWantedLast) {
  // Spreads the number over two fields to keep the pictures tiny and the keys distinct: 26 gives
  // width 2 and a last field of 1.
  const auto key = [](int width) {
    return PictureKey{"qrc:/assets/branding/mark.svg", 1 + width % 25, false, width / 25};
  };
  auto& pictures = Pictures::get();
  for (int i = 0; i <= 500; ++i) {
    wait(pictures.warm(key(i)));
    // Wanted again in every round, so the oldest key stays the most recent. The 501st picture then
    // pushes out number 1.
    pictures.want(key(0));
  }
  EXPECT_EQ(pictures.want(key(0))->state, Picture::Ready);
  EXPECT_EQ(pictures.want(key(2))->state, Picture::Ready);
  // Asked for last, because asking starts loading it again and could itself push another picture
  // out.
  EXPECT_EQ(pictures.want(key(1))->state, Picture::Loading);
}

TEST_F(PictureHost, aReusedImageNeverShowsTheOldPicture) {
  Perf::setComfort(true);
  TestWindow window({100, 100});
  auto* page = window.openQml(R"(Page {
    property alias url: image.url
    NetImage {
      id: image; width: 100; height: 100
      placeholder: Rectangle { color: "gray" }
      fallback: Rectangle { color: "yellow" }
    } })");
  const auto shown = [&] { return window.window().grabWindow().pixelColor(50, 50); };
  const auto comesToShow = [&](const char* color) {
    return waitUntil([&] { return shown() == QColor(color); });
  };

  page->setProperty("url", at("red"));
  EXPECT_TRUE(comesToShow("red"));
  // Keeps the answer back, so the moment between two pictures can be seen: the placeholder must
  // show, not the old red.
  held = {"/blue"};
  page->setProperty("url", at("blue"));
  EXPECT_EQ(shown(), QColor("gray"));
  held.clear();
  EXPECT_TRUE(comesToShow("blue"));
  page->setProperty("url", at("red"));
  EXPECT_EQ(shown(), QColor("red")) << "from memory, in the same frame";
  page->setProperty("url", at("nothing"));
  EXPECT_TRUE(comesToShow("yellow"));
}

TEST_F(PictureHost, aPictureComesOnceTheRouterHasALine) {
  isBehindRouter = true;
  TestWindow window;
  const Page* page = window.openQml(uR"(Page { property alias picture: image
    NetImage { id: image; width: 200; height: 300; url: "%1" } })"_qs.arg(at("teal")));
  const auto* picture = page->property("picture").value<QQuickItem*>();
  ASSERT_TRUE(waitUntil([&] { return picture->property("failed").toBool(); }));
  isBehindRouter = false;
  // The address hasn't changed; moving the clock on by one round is what makes the failed image
  // try again.
  Clock::advance(retryRoundEvery);
  EXPECT_TRUE(waitUntil([&] { return picture->property("ready").toBool(); }));
}

TEST_F(PictureHost, aPageThatLiesDeepHoldsNoPictureUntilItComesCloser) {
  // Each new placeholder adds a word to `seen`, so the text tells how often the picture had to be
  // waited for.
  const QString source = uR"(Page { property alias picture: image; property string seen
    NetImage { id: image; width: 200; height: 300; url: "%1"
               placeholder: Item { Component.onCompleted: seen += "waiting " } } })"_qs;
  TestWindow window;
  Page* const page = window.openQml(source.arg(at("teal")));
  const auto* picture = page->property("picture").value<QQuickItem*>();
  const auto hasWaited = [&] {
    return page->property("seen") == "waiting " && picture->property("ready").toBool();
  };
  ASSERT_TRUE(waitUntil(hasWaited));
  // A weak pointer doesn't keep the picture alive. With the memory emptied below, it shows whether
  // the page still holds on to it.
  const std::weak_ptr<Picture> held = Pictures::get().want({at("teal"), 200});
  Pictures::get().evictAll();
  for (int i = 0; i < 3; ++i) {
    // Checked with none, one and two pages on top; the third makes the page let go.
    EXPECT_FALSE(held.expired());
    window.openQml(source.arg(at("red")));
  }
  ASSERT_TRUE(waitUntil([&] { return !page->isVisible(); }));
  EXPECT_TRUE(held.expired());

  page->setProperty("seen", "");
  window.press("Back");
  EXPECT_TRUE(waitUntil(hasWaited));
  // One Back leaves two pages above, and the picture is already loaded again before the page can
  // be seen.
  EXPECT_FALSE(page->isVisible());
  page->setProperty("seen", "");
  window.press("Back Back");
  // Still empty after the page has come into view, so the user meets no placeholder on the way
  // back.
  EXPECT_EQ(page->property("seen"), "");
}
