#include "game/sea/plates/FighterPlate.h"

#include "engine/Object.h"
#include "game/sea/plates/WorldHpBarFX.h"
#include "render/WorldText.h"

namespace {

constexpr int kOrder = 100;  // over all ships, as captains' names
constexpr float kNameSize = 0.5f, kNameLine = -0.28f, kHpLine = -0.72f;

}  // namespace

void FighterPlate::AddTo(Object& fighter, float height, Color nameColor) {
  fighter.Build("Nameplate", [&](Object& plate) {
    plate.SetLocalPosition({0, height});
    auto& name = plate.AddChild("NameText").Add<WorldText>();
    name.object().SetLocalPosition({0, kNameLine});
    name.sortingOrder = kOrder;
    name.style.size = kNameSize;
    name.style.bold = true;
    name.style.readsTags = false;
    name.paint.color = nameColor;
    name.paint.outline = {0.03f, 0.03f, 0.05f, 0.95f};
    name.paint.outlineWidth = kNameSize * 0.1f;
    auto& hull = plate.AddChild("ShipHpBar").Add<WorldHpBarFX>();
    hull.object().SetLocalPosition({0, kHpLine});
    hull.sortingOrder = kOrder;
    plate.Add<FighterPlate>().name_ = &name;
  });
}
