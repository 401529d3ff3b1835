// What a ship's skin, or design, does for its captain. Works on the server; on clients every factor is 1.
#pragma once

#include "common/content/ShipSkinDefinition.h"
#include "engine/Component.h"

class ShipSkinBonusManager : public Component {
 public:
  // Null takes the bonuses away. The ship keeps its share of HP.
  void ServerApplySkinBonus(const ShipSkinDefinition* skin);

  float GetNpcDamageMultiplier() const { return 1 + skin_.bonusNpcDamagePercent / 100; }
  float GetPlayerDamageMultiplier() const { return 1 + skin_.bonusPlayerDamagePercent / 100; }
  float GetDamageReductionMultiplier() const { return 1 - skin_.bonusDamageReductionPercent / 100; }
  float GetChestRewardMultiplier() const { return 1 + skin_.bonusChestRewardPercent / 100; }
  float GetBpMultiplier() const { return 1 + skin_.bonusBpPercent / 100; }

  // A special skin adds what the best elite skin of that level gives. Null gives 0.
  static int32_t TotalHpBonus(const ShipSkinDefinition* skin, int32_t eliteLevel);
  static int32_t EliteHpBonus(int32_t eliteLevel);

  void OnStart() override;

 private:
  void FollowEliteLevel();

  ShipSkinDefinition skin_;  // the one whose bonuses are applied; skin 0 has none
  int32_t appliedHp_ = 0, appliedEliteLevel_ = 0;
};

// The elite skin with the highest level that this one reaches; null for none.
const ShipSkinDefinition* BestEliteSkin(int32_t eliteLevel);
