#include "CaptainAtWork.h"
#include "common/content/RankDefinitions.h"
#include "game/economy/Delivery.h"
#include "game/progression/PlayerBattleRankOnline.h"
#include "game/progression/PlayerRankingStatsOnline.h"

namespace {

struct BattleRanks : CaptainAtWork {
  PlayerRankingStatsOnline& Ranking() { return Of<PlayerRankingStatsOnline>(); }
  int32_t Rank() { return Of<PlayerBattleRankOnline>().battleRankId; }
};

}  // namespace

TEST_F(BattleRanks, PayOnceWhenTheyAreReached) {
  for (const BattleRankDefinition& rank : Content().battleRanks) {
    SCOPED_TRACE(rank.rankName);
    const int64_t gold = Gold();
    Ranking().ServerAddBattlePoint(rank.requiredBattlePoint - 1 - Ranking().battlePoint);
    EXPECT_EQ(Rank(), rank.rankId - 1);
    EXPECT_EQ(Gold(), gold);
    Ranking().ServerAddBattlePoint(1);
    EXPECT_EQ(Rank(), rank.rankId);
    EXPECT_EQ(Gold() - gold, rank.rewardGold);
  }
  const int64_t gold = Gold(), points = Ranking().battlePoint;
  EXPECT_EQ(Ranking().ServerAdminAdjustBattlePoint(-points - 500), -points);
  Run(4);
  EXPECT_EQ(Rank(), 0);
  SignIn();
  EXPECT_EQ(Ranking().battlePoint, 0) << "what staff took is gone";
  Ranking().ServerAddBattlePoint(points);
  EXPECT_EQ(Rank(), Content().battleRanks.Size());
  EXPECT_EQ(Gold(), gold) << "a rank that is reached again pays nothing";
}

TEST_F(BattleRanks, WaitWhileTheDepotIsFull) {
  const std::string item = Content().items.begin()->itemId;
  ASSERT_EQ(Delivery::Give(*ship, {{Goods::Item, 1, item}}), DeliveryResult::Given);
  Content().battleRanks.begin()[1].extraRewards = {{StarterPackRewardKind::Item, item, INT32_MAX}};
  const int64_t gold = Gold();
  const auto paid = [&](int ranks) {
    int64_t sum = 0;
    for (int32_t id = 1; id <= ranks; ++id) sum += Content().battleRanks.Find(id)->rewardGold;
    return sum;
  };
  Ranking().ServerAddBattlePoint(Content().battleRanks.Find(3)->requiredBattlePoint);
  EXPECT_EQ(Gold() - gold, paid(1));
  Content().battleRanks.begin()[1].extraRewards.clear();
  SignIn();
  EXPECT_EQ(Gold() - gold, paid(3));
}
