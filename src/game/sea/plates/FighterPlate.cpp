#include "game/sea/plates/FighterPlate.h"

#include "engine/Object.h"
#include "game/sea/plates/WorldHpBarFX.h"
#include "render/WorldText.h"

namespace {

constexpr int kOrder = 100;  // over all ships, as captains' names
constexpr float kFighterNameSize = 0.5f, kFighterNameLine = -0.28f, kFighterHpLine = -0.72f;

}  // namespace

void FighterPlate::AddTo(Object& fighter, float height, Color nameColor) {
  fighter.Build("Nameplate", [&](Object& plate) {
    plate.SetLocalPosition({0, height});
    auto& name = plate.AddChild("NameText").Add<WorldText>();
    name.object().SetLocalPosition({0, kFighterNameLine});
    name.sortingOrder = kOrder;
    name.style.size = kFighterNameSize;
    name.style.bold = true;
    name.style.readsTags = false;
    name.paint.color = nameColor;
    name.paint.outline = {0.03f, 0.03f, 0.05f, 0.95f};
    name.paint.outlineWidth = kFighterNameSize * 0.1f;
    auto& hull = plate.AddChild("ShipHpBar").Add<WorldHpBarFX>();
    hull.object().SetLocalPosition({0, kFighterHpLine});
    hull.sortingOrder = kOrder;
    plate.Add<FighterPlate>().name_ = &name;
  });
}
