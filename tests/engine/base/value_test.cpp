#include <gtest/gtest.h>

#include "engine/base/Members.h"

using namespace engine;

namespace {

enum class Kind { None = -1, Coin, Diamond, Gas = 5 };
struct Price {
  Kind kind = Kind::Coin;
  int64_t amount = 3;
  std::optional<std::string> note;
};
FIELDS(Price, kind, amount, note)
struct Offer : Price {
  std::vector<Price> parts;
  OrderedMap<std::string, float> rates;
  Colour colour;
  bool requires_ = false;
};
FIELDS_OF(Offer, Price, parts, rates, colour, requires_)

}  // namespace

TEST(Value, WritesFieldsInDeclaredOrderAndReadsThemBack) {
  Offer offer;
  offer.kind = Kind::Gas;
  offer.amount = 9'007'199'254'740'993;  // too large for a double to hold exactly
  offer.parts.resize(1);
  offer.rates["z"] = 1;
  offer.rates["a"] = 0.5f;
  EXPECT_EQ(ToJson(offer, {.leaveOutDefaults = true}).dump(),
            R"({"kind":5,"amount":9007199254740993,"parts":[{}],"rates":{"z":1.0,"a":0.5}})");
  EXPECT_EQ(ToJson(offer.parts[0]).dump(), R"({"kind":0,"amount":3,"note":null})");
  EXPECT_EQ(ToJson(offer.parts[0], {.leaveOutNull = true}).dump(), R"({"kind":0,"amount":3})");
  Offer back;
  EXPECT_TRUE(FromJson(ToJson(offer), back).empty());
  EXPECT_EQ(ToJson(back), ToJson(offer));
}

TEST(Value, AnErrorSkipsOnlyThatMember) {
  Offer offer;
  const auto errors = FromJson(ParseJson(R"({"kind": "Diamond", "amount": "many", "unknown": 1, "requires": 1,
    "colour": "#FF000080", "parts": [{"amount": 7}, {"kind": "Stone"}, 4]})"),
                               offer);
  EXPECT_EQ(errors.size(), 3u);
  EXPECT_EQ(errors[0].substr(0, 7), "amount:");
  EXPECT_EQ(errors[1].substr(0, 13), "parts.1.kind:");
  EXPECT_EQ(offer.kind, Kind::Diamond);
  EXPECT_EQ(offer.amount, 3);
  EXPECT_TRUE(offer.requires_);
  EXPECT_EQ(offer.colour.r, 1);
  ASSERT_EQ(offer.parts.size(), 2u);
  EXPECT_EQ(offer.parts[0].amount, 7);
}

TEST(Value, ValuesThatCannotBeReadStayUnchanged) {
  struct Counts {
    uint8_t small = 7;
    int whole = 7;
    std::optional<int> maybe = 7;
    std::vector<int> list{7};
    std::map<std::string, int> map{{"seven", 7}};
  };
  Price price;
  EXPECT_EQ(FromJson(ParseJson(R"({"kind": 5000000000})"), price).size(), 1u);
  EXPECT_EQ(price.kind, Kind::Coin);
  Counts counts;
  ReadContext context;
  const auto refuses = [&](const char* text, auto& value) {
    EXPECT_THROW(ReadValue(ParseJson(text), value, context), std::exception) << text;
  };
  refuses("300", counts.small);
  refuses("-1", counts.small);
  refuses("5000000000", counts.whole);
  refuses("1e300", counts.whole);
  refuses("2.5", counts.whole);
  refuses("\"x\"", counts.maybe);
  refuses("3", counts.list);
  refuses("[1]", counts.map);
  EXPECT_EQ(std::tuple(int(counts.small), counts.whole, counts.maybe, counts.list.size(), counts.map.size()),
            std::tuple(7, 7, std::optional(7), size_t(1), size_t(1)));
}

TEST(Enum, ConvertsBetweenNamesAndValues) {
  EXPECT_EQ(NameOf(Kind::Gas), "Gas");
  EXPECT_EQ(NameOf(Kind::None), "None");
  EXPECT_EQ(NameOf(Kind(3)), "");
  EXPECT_EQ(NameOf(Kind(500)), "");
  EXPECT_EQ(Parse<Kind>("Diamond"), Kind::Diamond);
  EXPECT_EQ(Parse<Kind>("diamond"), std::nullopt);
}

TEST(Json, RejectsDeeplyNestedText) {
  const auto nested = [](size_t depth) { return std::string(depth, '[') + std::string(depth, ']'); };
  EXPECT_EQ(JsonText(ParseJson(nested(400))), nested(400));
  EXPECT_EQ(ParseJson('"' + nested(1000) + '"'), nested(1000)) << "brackets inside a string don't count";
  for (const std::string& text : {nested(1000), nested(200'000), "{\"a\": /* \" */" + nested(200'000) + "}"})
    EXPECT_THROW(ParseJson(text), std::runtime_error) << text.size();
}
