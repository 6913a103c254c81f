/*
 * Feeds small documents to the splitter, cut at every position, and expects the same elements and
 * flags each time. A table pairs each document with its expected Split; split() plays the stream
 * and collects what the callback hands out, and the defaulted comparison checks the elements and
 * both flags at once.
 */
#include "base/json_array_elements.h"

#include "support/testing.h"

namespace {

struct Split {
  std::vector<std::string> elements;
  bool isArray = false;
  bool complete = false;
  bool operator==(const Split&) const = default;
};

Split split(std::string_view document, size_t firstChunk, size_t otherChunks) {
  Split result;
  JsonArrayElements splitter([&](std::string_view bytes) { result.elements.emplace_back(bytes); });
  splitter.feed(document.substr(0, firstChunk));
  // An empty chunk in mid-stream must change nothing.
  splitter.feed({});
  // Starts where the first chunk ended, so a cut at the very end skips the loop. otherChunks must
  // be above zero, or the loop would not end.
  for (size_t at = firstChunk; at < document.size(); at += otherChunks)
    splitter.feed(std::string(document.substr(at, otherChunks)));
  result.isArray = splitter.isArray();
  result.complete = splitter.complete();
  return result;
}

TEST(JsonArrayElements, GivesTheSameElementsWhereverTheDocumentIsCut) {
  // Scalars inside the array give no element but don't spoil completeness, and what follows the
  // closing bracket is ignored.
  const std::pair<std::string_view, Split> cases[] = {
      {R"([{"a":1}, {"b":[2,{}]}])", {{R"({"a":1})", R"({"b":[2,{}]})"}, true, true}},
      {R"([{"a":"}\"]"},["\\"]])", {{R"({"a":"}\"]"})", R"(["\\"])"}, true, true}},
      {R"([1,"[{",null,}])", {{}, true, true}},
      {"\xEF\xBB\xBF\r\n [{}]", {{"{}"}, true, true}},
      {R"([{}] [{"late":1}])", {{"{}"}, true, true}},
      {R"([{},{"cut":")", {{"{}"}, true, false}},
      {R"({"list":[{}]})", {{}, false, false}}};
  for (const auto& [document, expected] : cases)
    for (size_t cut = 0; cut <= document.size(); ++cut)
      for (const size_t chunk : {size_t(1), document.size()})
        EXPECT_EQ(split(document, cut, chunk), expected) << document << " cut at " << cut;
}

} // namespace
