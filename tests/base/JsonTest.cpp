#include "base/Json.h"

#include <gtest/gtest.h>

enum class Coin { Gold, Pearl };
ENUM_NAMES(Coin, Gold, Pearl)

struct Price {
  Coin coin = Coin::Gold;
  int64_t amount = 100;
};
JSON_RECORD(Price, coin, amount)

struct Offer {
  std::string id, name = "?";
  std::optional<int32_t> limit;
  std::vector<Price> prices;
  float ratio = 1;
};
JSON_RECORD(Offer, id, name, limit, prices, ratio)

TEST(Json, ReadsAndWritesRecords) {
  const auto offer = FromJson<Offer>(
      R"({"id":"powder","name":null,"prices":[{"coin":"Pearl","amount":5},{"coin":0,"later":1}],"extra":{"deep":[1]}})");
  EXPECT_EQ(offer.name, "") << "a null text is empty";
  EXPECT_FALSE(offer.limit);
  EXPECT_EQ(offer.prices[0].coin, Coin::Pearl);
  EXPECT_EQ(offer.prices[1].amount, 100) << "a missing member keeps its default";
  EXPECT_EQ(
      ToJson(offer),
      R"({"id":"powder","name":"","limit":null,"prices":[{"coin":1,"amount":5},{"coin":0,"amount":100}],"ratio":1})");
}

TEST(Json, SaysWhereAndWhyItRefuses) {
  const std::pair<const char*, const char*> cases[] = {
      {R"({"prices":[{},{"amount":"5"}]})", "prices[1].amount: expected a whole number, found a text"},
      {R"({"prices":[{"coin":"Silver"}]})", "prices[0].coin: unknown name \"Silver\""},
      {R"({"limit":2147483648})", "limit: the number is out of range"},
      {R"({"ratio":1e300})", "ratio: the number is too large"},
      {"[]", "expected an object, found a list"},
  };
  for (const auto& [text, reason] : cases) {
    try {
      FromJson<Offer>(text);
      ADD_FAILURE() << text;
    } catch (const JsonError& error) {
      EXPECT_STREQ(error.what(), reason);
    }
  }
  for (const std::string& bad : {std::string(), std::string("{"), std::string("{} x"),
                                 std::string("{'id':1}"), std::string(5000, '[')}) {
    EXPECT_THROW(FromJson<Offer>(bad), JsonError) << bad.substr(0, 20);
  }
  EXPECT_THROW(FromJson<Offer>(R"({"idd":"x"})", JsonMembersAllowed::KnownOnly), JsonError);
  using Parts = std::map<std::string, int>;
  EXPECT_THROW(FromJson<Parts>(R"({"mast":1,"mast":2})", JsonMembersAllowed::KnownOnly), JsonError);
}

TEST(Json, EscapesTexts) {
  EXPECT_EQ(JsonString("a\"\\\b\t\n\f\r\x01/ş\u2028"), R"("a\"\\\b\t\n\f\r\u0001/ş\u2028")");
  EXPECT_EQ(JsonString(std::optional<std::string>()), "null");
}
