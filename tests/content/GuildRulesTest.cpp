#include <gtest/gtest.h>

#include "common/content/CastleDatabase.h"
#include "game/social/InviteCodes.h"

namespace {

TEST(InviteCodes, LeadBackToTheAccount) {
  constexpr int32_t kMost = (1 << 30) - 1;
  for (const int32_t id : {1, 2, 31, 1000, 123456789, kMost}) {
    EXPECT_EQ(InviteCodes::TryDecode(InviteCodes::Encode(id)), id);
  }
  for (const int32_t id : {0, -5, kMost + 1}) EXPECT_EQ(InviteCodes::Encode(id), "");
  // Codes that players have shared must stay good for ever.
  EXPECT_EQ(InviteCodes::Encode(1), "J66EZJ1");
}

TEST(InviteCodes, ForgiveTypingButNotOtherLetters) {
  const std::string code = InviteCodes::Encode(4711);
  std::string typed;
  for (const char c : code) typed += c == '0' ? 'o' : c == '1' ? 'l' : static_cast<char>(tolower(c));
  EXPECT_EQ(InviteCodes::TryDecode(" " + typed.substr(0, 3) + "-" + typed.substr(3)), 4711);

  for (size_t i = 0; i < code.size(); ++i) {
    std::string wrong = code;
    wrong[i] = code[i] == '7' ? '8' : '7';
    EXPECT_FALSE(InviteCodes::TryDecode(wrong)) << wrong;
  }
  EXPECT_FALSE(InviteCodes::TryDecode(code.substr(1)));
  EXPECT_FALSE(InviteCodes::TryDecode("UUUUUUU"));
}

TEST(CastleDatabase, LevelsBeyondAListHaveItsLastEntry) {
  CastleDatabase::Skill skill;
  skill.values = {1, 2, 3, 4, 5};
  EXPECT_EQ(CastleDatabase::ValueAt(&skill, 0), 0);
  EXPECT_EQ(CastleDatabase::ValueAt(&skill, 3), 3);
  EXPECT_EQ(CastleDatabase::ValueAt(&skill, 7), 5);
  EXPECT_EQ(CastleDatabase::ValueAt(nullptr, 3), 0);
  EXPECT_EQ(CastleDatabase::CostAt({10, 20, 30}, 5), 30);
  EXPECT_EQ(CastleDatabase::CostAt({}, 5), 0);
}

}  // namespace
