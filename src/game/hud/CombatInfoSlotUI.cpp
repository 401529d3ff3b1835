#include "game/hud/CombatInfoSlotUI.h"

#include <algorithm>

#include "base/Format.h"
#include "common/localization/HudUi.h"
#include "common/maps/OwnShip.h"
#include "common/windows/HudBarFill.h"
#include "common/windows/HudElements.h"
#include "common/windows/IconAutoFit.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/sea/ships/ShipSpriteController.h"
#include "render/SpriteRenderer.h"
#include "ui/UiControl.h"

namespace {

constexpr Vec2 kSlotMiddle = {0.5f, 0.5f};
constexpr Color kHigh = {0.22f, 0.8f, 0.3f, 1}, kMid = {0.95f, 0.75f, 0.18f, 1},
                kLow = {0.92f, 0.22f, 0.18f, 1};

std::string KindOf(const Combatant& fighter) {
  switch (fighter.kind()) {
    case Combatant::Kind::CaptainsShip:
      return HudUi::L("OYUNCU", "PLAYER");
    case Combatant::Kind::SeaMonster:
      return HudUi::L("DENİZ CANAVARI", "SEA MONSTER");
    case Combatant::Kind::Tower:
      return HudUi::L("KULE", "TOWER");
    case Combatant::Kind::NpcShip:
      break;
  }
  const auto* npc = dynamic_cast<const NpcIdentityOnline*>(&fighter);
  if (npc && npc->IsMonster()) return HudUi::L("DENİZ CANAVARI", "SEA MONSTER");
  if (npc && npc->IsAdmiral()) return HudUi::L("AMİRAL", "ADMIRAL");
  return npc && npc->isEventNpc ? HudUi::L("ETKİNLİK GEMİSİ", "EVENT SHIP")
                                : HudUi::L("NPC GEMİSİ", "NPC SHIP");
}

}  // namespace

CombatInfoSlotUI& CombatInfoSlotUI::AddTo(UiRect& parent, Role role) {
  auto& slot = UiRect::Add(parent, "CombatSlot").object().Add<CombatInfoSlotUI>();
  slot.role_ = role;
  slot.Build();
  return slot;
}

void CombatInfoSlotUI::Build() {
  UiRect& root = *Sibling<UiRect>();
  root.sizeDelta = kSize;
  const bool isTarget = role_ == Role::Target;
  const auto image = [&](const char* name, const char* sprite, Vec2 place, Vec2 size, Color color = {},
                         float borderDivisor = 0) -> UiImage& {
    UiImage& made = HudUi::Img(name, root, sprite, color, borderDivisor > 0);
    if (borderDivisor > 0) made.borderDivisor = borderDivisor;
    made.keepsAspect = borderDivisor == 0;
    made.rect().Put(kSlotMiddle, kSlotMiddle, place, size);
    return made;
  };
  const auto text = [&](const char* name, float size, Color color, TextSide side, Vec2 place,
                        Vec2 room) -> UiLabel& {
    UiLabel& made = HudUi::Txt(name, root, "", size, color, {side, TextHeight::Middle});
    made.outlineWidth = 1.5f;
    made.rect().Put(kSlotMiddle, kSlotMiddle, place, room);
    return made;
  };

  UiImage& plate =
      image("Background", "Combat/target_plate", {}, kSize, isTarget ? Color{} : Color{1, 0.72f, 0.7f, 1}, 1);
  plate.isPointerTarget = true;
  plate.object().Add<UiButton>().onClick.Subscribe(*this, [this] {
    if (auto* targeting = OfOwnShip<PlayerTargeting>()) targeting->SelectTarget(fighter_.Get());
  });
  porthole_ = image("PortraitFrame", "Combat/portrait_ring", {-113, 0}, {62, 62});
  portrait_ = image("Portrait", "", {-113, 2}, {52, 46});
  image("HpBack", "bar_trough", {36, -18}, {200, 20}, {}, 2);
  UiImage& fill = image("HpFill", "bar_fill_v2", {}, {}, kHigh, 16 / 7.0f);
  fill.rect().Put(kSlotMiddle, {0, 0.5f}, {-61, -18}, {194, 14});
  UiImage& gloss = HudUi::Img("Gloss", fill.rect(), "bar_gloss", {}, true);
  gloss.borderDivisor = fill.borderDivisor;
  gloss.rect().Stretch();
  fill.object().Add<HudBarFill>().Init(194, &gloss);
  hpFill_ = fill;

  name_ = text("NameText", 16, {0.98f, 0.93f, 0.8f, 1}, TextSide::Left, {6, 20}, {140, 22});
  name_->style.readsTags = false;  // a captain chose it
  name_->style.minSize = 12;       // "[KB] Leviathan (4)"
  kind_ = text("Kind", 11.5f, {0.66f, 0.74f, 0.86f, 1}, TextSide::Left, {36, 2}, {200, 16});
  percent_ = text("Percent", 15, kHigh, TextSide::Right, {108, 20}, {58, 22});
  percent_->style.bold = true;
  hp_ = text("HpText", 11.5f, {}, TextSide::Center, {36, -17.5f}, {200, 18});
  image("RoleTag", "chip", {-113, -31}, {78, 16},
        isTarget ? Color{0.95f, 0.75f, 0.3f, 1} : Color{0.85f, 0.2f, 0.16f, 1}, 2);
  UiLabel& role = text("Role", 10, {}, TextSide::Center, {-113, -31}, {78, 16});
  role.style.bold = true;
  role.text = isTarget ? HudUi::L("HEDEF", "TARGET") : HudUi::L("SALDIRIYOR", "ATTACKING");
}

void CombatInfoSlotUI::Show(Combatant& fighter, bool isAttacking) {
  fighter_ = &fighter;
  porthole_->color = isAttacking ? Color{1, 0.36f, 0.3f, 1} : Color{};  // red like the ring on the water
  name_->text = fighter.FighterName();
  kind_->text = KindOf(fighter);
  const auto* ship = fighter.object().Get<ShipSpriteController>();
  const auto* picture = fighter.object().Get<SpriteRenderer>();
  if (ship || picture)
    IconAutoFit::ApplyNormalized(portrait_.Get(), ship ? ship->Portrait() : picture->sprite);
  // Of the target counts what the shots under way will leave.
  SetHp(role_ == Role::Target ? fighter.EffectiveRemainingHp() : fighter.currentHp.Get(), fighter.maxHp);
}

void CombatInfoSlotUI::SetHp(int32_t hp, int32_t most) {
  most = std::max(most, 1);
  hp = std::clamp(hp, 0, most);
  const int64_t percent = (int64_t{hp} * 100 + most - 1) / most;
  const float share = static_cast<float>(hp) / static_cast<float>(most);
  const Color color = share > 0.5f ? kHigh : share > 0.25f ? kMid : kLow;
  hp_->text = Grouped(hp) + " / " + Grouped(most);
  percent_->text = HudUi::Percent(std::to_string(percent));
  percent_->color = hpFill_->color = color;
  hpFill_->filled = share;
}
