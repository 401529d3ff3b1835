#include "game/combat/ShipSkinBonusManager.h"

#include <algorithm>

#include "common/content/Catalogue.h"
#include "game/combat/PlayerStatsOnline.h"

const ShipSkinDefinition* BestEliteSkin(int32_t eliteLevel) {
  const ShipSkinDefinition* best = nullptr;
  for (const ShipSkinDefinition& skin : ContentOf<Catalogue<ShipSkinDefinition>>()) {
    if (skin.skinCategory != ShipSkinCategory::Elite || skin.requiredEliteLevel > eliteLevel) continue;
    if (!best || skin.requiredEliteLevel > best->requiredEliteLevel) best = &skin;
  }
  return best;
}

int32_t ShipSkinBonusManager::EliteHpBonus(int32_t eliteLevel) {
  const ShipSkinDefinition* best = BestEliteSkin(eliteLevel);
  return best ? best->bonusHp : 0;
}

int32_t ShipSkinBonusManager::TotalHpBonus(const ShipSkinDefinition* skin, int32_t eliteLevel) {
  if (!skin) return 0;
  return std::max(0, skin->bonusHp) +
         (skin->skinCategory == ShipSkinCategory::Special ? EliteHpBonus(eliteLevel) : 0);
}

void ShipSkinBonusManager::OnStart() {
  if (auto* stats = Sibling<PlayerStatsOnline>())
    stats->serverExperienceChanged.Subscribe(*this, [this](int32_t) { FollowEliteLevel(); });
}

void ShipSkinBonusManager::FollowEliteLevel() {
  const auto* stats = Sibling<PlayerStatsOnline>();
  if (skin_.skinCategory == ShipSkinCategory::Special && appliedEliteLevel_ != stats->eliteLevel)
    ServerApplySkinBonus(ContentOf<Catalogue<ShipSkinDefinition>>().Find(skin_.skinId));
}

void ShipSkinBonusManager::ServerApplySkinBonus(const ShipSkinDefinition* skin) {
  skin_ = skin ? *skin : ShipSkinDefinition{};
  auto* stats = Sibling<PlayerStatsOnline>();
  if (!stats) return;
  appliedEliteLevel_ = stats->eliteLevel;
  const int32_t bonus = TotalHpBonus(skin, appliedEliteLevel_);
  stats->ServerRefitHull(bonus - std::exchange(appliedHp_, bonus));
}
