#include "game/progression/PlayerBattleRankOnline.h"

#include <utility>

#include "base/Format.h"
#include "base/Log.h"
#include "common/content/Databases.h"
#include "common/content/RankDefinitions.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/localization/HudUi.h"
#include "common/localization/ItemNameLocalizer.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/RewardMessageUI.h"
#include "engine/Object.h"
#include "game/economy/Delivery.h"
#include "game/economy/PlayerStarterPackOnline.h"
#include "game/events/KrakenEvent.h"
#include "game/progression/PlayerRankingStatsOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "net/Network.h"

namespace {

constexpr std::string_view kRewardedRank = "BattleRankRewarded";

std::vector<Goods> RewardOf(const BattleRankDefinition& rank) {
  return PlayerStarterPackOnline::ContentsOf({.goldReward = rank.rewardGold,
                                              .pearlReward = rank.rewardPearl,
                                              .mojoReward = rank.rewardMojo,
                                              .extraRewards = rank.extraRewards,
                                              .specialSkinId = rank.rewardSpecialSkinId});
}

std::string LineOf(const Goods& goods) {
  const std::string amount = Grouped(goods.amount);
  switch (goods.kind) {
    case Goods::Gold:
      return FormatOrRaw(LocalizationManager::L("RANK_REWARD_GOLD_LINE", "\n+{0} Altın"), amount);
    case Goods::Pearl:
      return FormatOrRaw(LocalizationManager::L("RANK_REWARD_PEARL_LINE", "\n+{0} İnci"), amount);
    case Goods::Mojo:
      return Format("\n+{0} Mojo", amount);
    case Goods::ShipSkin:
      return LocalizationManager::L("RANK_REWARD_SPECIAL_SKIN_LINE", "\nÖzel Gemi Tasarımı");
    default:
      return Format("\n+{0}x {1}", amount, ItemNameLocalizer::LocalizeName(goods.Name()));
  }
}

}  // namespace

const BattleRankDefinition* PlayerBattleRankOnline::GetCurrentRank() const {
  const auto* ranking = Sibling<PlayerRankingStatsOnline>();
  return BattleRankDatabase::GetRankByPoint(ranking ? ranking->battlePoint.Get() : 0);
}

std::string PlayerBattleRankOnline::RankIcon() const {
  const BattleRankDefinition* rank = BattleRankDatabase::GetRankById(battleRankId);
  return rank ? rank->icon : std::string();
}

void PlayerBattleRankOnline::Load(int32_t accountId) {
  rewardedRank_ = PlayerSaveUtility::LoadInt(accountId, kRewardedRank, -1);
}

void PlayerBattleRankOnline::Save(int32_t accountId) {
  if (rewardedRank_ >= 0) PlayerSaveUtility::SaveInt(accountId, kRewardedRank, rewardedRank_);
}

void PlayerBattleRankOnline::ServerRefreshBattleRank() {
  const auto* ranking = Sibling<PlayerRankingStatsOnline>();
  if (!ServerGuard() || !IsLoaded() || !ranking || !ranking->IsLoaded()) return;
  const BattleRankDefinition* current = GetCurrentRank();
  battleRankId = current ? current->rankId : 0;
  PlayerTrophyOnline::ServerAtLeast(object(), TrophyProgressKeys::BattleRank, battleRankId);
  if (rewardedRank_ < 0) {  // ranks from before there were rewards pay none
    rewardedRank_ = battleRankId;
    ServerSave();
  }
  while (rewardedRank_ < battleRankId) {
    const BattleRankDefinition* next = BattleRankDatabase::GetRankById(rewardedRank_ + 1);
    if (next && !ServerGrantRankReward(*next)) return ServerNotifyRankRewardHeld(*next);
    if (!next) ++rewardedRank_;
  }
}

// False while it has no room.
bool PlayerBattleRankOnline::ServerGrantRankReward(const BattleRankDefinition& rank) {
  bool isGiven = false;
  PlayerSaveUtility::SaveTogether([&] {
    isGiven = Delivery::Give(object(), RewardOf(rank)) == DeliveryResult::Given;
    if (!isGiven) return;
    rewardedRank_ = rank.rankId;
    ServerSave();
  });
  if (!isGiven) return false;
  if (connection()) ToOwner<&PlayerBattleRankOnline::TargetRankReached>(rank.rankId);
  return true;
}

void PlayerBattleRankOnline::ServerNotifyRankRewardHeld(const BattleRankDefinition& rank) {
  if (std::exchange(heldRankNotified_, rank.rankId) == rank.rankId || !connection()) return;
  ToOwner<&PlayerBattleRankOnline::TargetRankRewardHeld>(rank.rankId);
}

void PlayerBattleRankOnline::TargetRankReached(int32_t rankId) {
  const BattleRankDefinition* rank = BattleRankDatabase::GetRankById(rankId);
  if (!rank) return;
  std::string text =
      FormatOrRaw(LocalizationManager::L("RANK_REWARD_HEADLINE", "{0} rütbesine ulaştın!"), rank->Name());
  for (const Goods& goods : RewardOf(*rank)) text += LineOf(goods);
  RewardMessageUI::Notify(text);
}

void PlayerBattleRankOnline::TargetRankRewardHeld(int32_t rankId) {
  const BattleRankDefinition* rank = BattleRankDatabase::GetRankById(rankId);
  if (!rank) return;
  RewardMessageUI::Notify(Format(
      HudUi::L("{0} rütbesinin ödülü depona sığmıyor. Yer açınca otomatik verilecek; hakkın kaybolmadı.",
               "The {0} rank reward does not fit your storage. It will be delivered automatically once you "
               "free space; it is not lost."),
      rank->Name()));
}

// ---- The hunt for the Kraken

void PlayerBattleRankOnline::CmdRequestKrakenBoard() {
  if (connection())
    ToOwner<&PlayerBattleRankOnline::TargetKrakenBoard>(ToJson(KrakenEvent::BuildBoard(object())));
}

void PlayerBattleRankOnline::TargetKrakenBoard(std::string json) {
  try {
    krakenBoard = FromJson<KrakenBoard>(json);
  } catch (const JsonError& error) {
    LogWarning("[KrakenEvent] A board that cannot be read: {}", error.what());
  }
}
