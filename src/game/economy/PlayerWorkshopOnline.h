// The ship's workshop: old cannons, gold and materials become a better cannon. The materials come with what
// the captain does: scrap from sunk ships, wood from monsters, cloth from glitter.
#pragma once

#include <string>
#include <string_view>

#include "common/saving/PlayerModule.h"

struct WorkshopRecipe;

class PlayerWorkshopOnline : public PlayerModule {
 public:
  static constexpr int32_t MaterialCap = 1'000'000;
  static constexpr int32_t LastMap = 2;  // beyond it nothing is crafted
  Synced<int32_t> scrap{this}, wood{this}, cloth{this};

  // On either side: "ok", or why not.
  std::string_view BlockReason(const WorkshopRecipe* recipe) const;
  // In the player's language.
  static std::string Reason(std::string_view code);

  void CmdCraft(std::string recipeId);
  void TargetResult(std::string code);
  // What a captain does, by one of TrophyProgressKeys.
  static void ServerForward(const Object& captain, std::string_view key, int32_t amount);

  bool IsForOwnerOnly() const override { return true; }

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
  void Craft(const WorkshopRecipe& recipe);
};

template <>
inline constexpr CommandRule kCommandRule<&PlayerWorkshopOnline::CmdCraft> = {.perSecond = 1};
