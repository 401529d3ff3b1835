#include "game/hud/AmmoPanelUI.h"

#include <algorithm>

#include "base/Format.h"
#include "common/content/AmmoDefinition.h"
#include "common/content/Databases.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/windows/IconAutoFit.h"
#include "common/windows/UiKit.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/hud/HotbarPanelUI.h"
#include "game/hud/SlotIcon.h"

namespace {

constexpr auto& L = LocalizationManager::L;
constexpr float kWidth = 300, kRowHeight = 52, kPadding = 12, kSpacing = 4;
constexpr Color kNormal = {0.75f, 0.8f, 0.95f, 1}, kSelected = {1, 0.85f, 0.45f, 1};

}  // namespace

AmmoPanelUI& AmmoPanelUI::AddTo(UiRect& hud) {
  UiRect& root = UiKit::Img("AmmoPanel", hud, "win_bg", true).rect();
  root.Put({0.5f, 0}, {0.5f, 0}, {-108, 300}, {kWidth, 2 * kPadding});
  auto& panel = root.object().Add<AmmoPanelUI>();
  UiRect& list = UiRect::Add(root, "Rows").Stretch(kPadding, kPadding, kPadding, kPadding);
  panel.list_ = list;
  panel.Hide();
  return panel;
}

void AmmoPanelUI::Toggle(PlayerAmmoInventoryOnline& inventory) {
  inventory_ = inventory;
  if (object().IsActive()) return Hide();
  Refresh();
  object().SetActive(true);
  object().MoveToEnd();
}

void AmmoPanelUI::OnFrame() {
  if (!inventory_) return Hide();
  if (!HotbarDragSource::IsDragging() && State() != shown_) Refresh();
}

std::string AmmoPanelUI::State() const {
  std::string state = inventory_->selectedAmmoId.Get() + std::to_string(static_cast<int>(HudUi::Lang()));
  for (const auto& [ammoId, amount] : inventory_->ammoAmounts)
    state += ' ' + ammoId + ' ' + std::to_string(amount);
  return state;
}

void AmmoPanelUI::Refresh() {
  shown_ = State();
  list_->object().DestroyChildren();
  float height = 0;
  for (const auto& [ammoId, amount] : inventory_->ammoAmounts) {
    const AmmoDefinition* ammo = AmmoDatabase::GetAmmo(ammoId);
    if (!ammo || amount < 1) continue;
    AddRow(*ammo, amount, height);
    height += kRowHeight + kSpacing;
  }
  object().Get<UiRect>()->SetSize({kWidth, 2 * kPadding + std::max(0.0f, height - kSpacing)});
}

void AmmoPanelUI::AddRow(const AmmoDefinition& ammo, int32_t amount, float down) {
  const bool isSelected = inventory_->selectedAmmoId.Get() == ammo.ammoId;
  UiButton& row = HudUi::Btn("Ammo", *list_, "Kit/card", isSelected ? kSelected : kNormal,
                             {*this, [this, ammoId = ammo.ammoId] {
                                inventory_->ToServer<&PlayerAmmoInventoryOnline::CmdSelectAmmo>(ammoId);
                                Hide();
                              }});
  row.rect().Put({0.5f, 1}, {0.5f, 1}, {0, -down}, {kWidth - 2 * kPadding, kRowHeight});
  const SpritePtr picture = Sprites::Load(ammo.icon);
  UiImage& icon = HudUi::Img("Icon", row.rect(), "", {});
  icon.rect().Put({0, 0.5f}, {0, 0.5f}, {8, 0}, {38, 38});
  IconAutoFit::ApplyNormalized(&icon, picture);
  HudUi::Txt("Name", row.rect(), L(ammo.nameKey, ammo.displayName), 15, HudUi::TextColor)
      .rect()
      .Stretch(54, 24, 8, 4);
  HudUi::Txt("Damage", row.rect(), FormatOrRaw(L("UI_DAMAGE_LABEL", "Hasar: {0}"), ammo.damagePerCannon),
             12.5f, HudUi::SubText)
      .rect()
      .Stretch(54, 5, 120, 26);
  HudUi::Txt("Amount", row.rect(), FormatOrRaw(L("UI_SHOT_COUNT", "Atış: {0}"), SlotIcon::Grouped(amount)),
             12.5f, HudUi::Gold, {TextSide::Right, TextHeight::Middle})
      .rect()
      .Stretch(130, 5, 10, 26);
  row.object().Add<HotbarDragSource>().Configure(HotbarAction::Ammo, ammo.ammoId, picture);
}
