#include "game/hud/BottomPanelUI.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "common/content/AmmoDefinition.h"
#include "common/content/Databases.h"
#include "common/content/HarpoonDefinition.h"
#include "common/content/RankDefinitions.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "common/windows/HudBarFill.h"
#include "common/windows/HudElements.h"
#include "common/windows/IconAutoFit.h"
#include "common/windows/MobileControls.h"
#include "common/windows/NewsDot.h"
#include "common/windows/TooltipUI.h"
#include "engine/Clock.h"
#include "game/combat/Combatant.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerBoardingOnline.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/hud/AmmoPanelUI.h"
#include "game/hud/BottomPanelSlideToggleUI.h"
#include "game/hud/BuffPanelUI.h"
#include "game/hud/HarpoonPanelUI.h"
#include "game/hud/HudLayout.h"
#include "game/hud/ItemPanelUI.h"
#include "game/hud/SlotIcon.h"
#include "game/platform/SettingsControlsUI.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerRankingStatsOnline.h"
#include "game/sea/SeaCameraController.h"
#include "net/Network.h"

namespace {

constexpr Color kGreen = {16 / 255.0f, 139 / 255.0f, 30 / 255.0f, 1}, kYellow = {1, 210 / 255.0f, 0, 1},
                kRed = {200 / 255.0f, 35 / 255.0f, 35 / 255.0f, 1};
constexpr double kBlinkSeconds = 0.35;  // of the repair button while the ship is damaged

// On a button that is grey while something is missing: whoever presses it reads what, as with its key.
class AnswersInGrey : public Component, public HandlesClick {
 public:
  void OnPointerClick(const PointerEvent& event) override {
    auto* button = Sibling<UiButton>();
    if (event.button == 0 && !button->isInteractable) button->Press();
  }
};

}  // namespace

// ---- Structure

BottomPanelUI& BottomPanelUI::AddTo(UiRect& hud) {
  UiRect& root = UiRect::Add(hud, "BottomPanel").Stretch();
  auto& panel = root.object().Add<BottomPanelUI>();
  // The hotbar has its place between the two.
  UiRect& bars = UiRect::Add(root, "StatusBars").Put({0.5f, 0}, {0.5f, 0}, {0, 177}, {600, 54});
  bars.object().Add<MovablePanel>("bars", "Durum çubukları", "Status bars");
  bars.object().Add<TooltipsAbove>();
  panel.hp_ = AddBar(bars, "HpBar", {-167, 0}, 32, kGreen);
  panel.battlePoints_ = AddBar(bars, "BpBar", {167, 12}, 22, {1, 0.64f, 0.16f, 1});
  panel.xp_ = AddBar(bars, "XpBar", {167, -12}, 22, {0.27f, 0.62f, 1, 1});
  panel.Explain(panel.battlePoints_,
                {"Savaş Puanı", "Battle Points", "", "Rütbe kazanmak için savaş puanı topla.",
                 "Earn battle points to get a rank."});
  panel.Explain(panel.xp_,
                {"Tecrübe (XP)", "Experience (XP)", "",
                 "En çok XP'yi görevler verir, birazını da batırdığın düşmanlar. Çubuk dolunca "
                 "seviye sınavın açılır.",
                 "Quests give the most XP, sunk enemies a little. A full bar opens your level trial."});
  panel.AddCentreButton(bars);

  UiRect& row = HudUi::Img("ActionButtonRow", root, "dock", {}, true, true).rect();
  row.Put({0.5f, 0}, {0.5f, 0}, {0, 8}, {600, 84});
  row.object().Add<MovablePanel>("actions", "Savaş çubuğu", "Action bar");
  row.object().Add<TooltipsAbove>();
  panel.AddActions(row);
  BottomPanelSlideToggleUI::AddTo(row);
  return panel;
}

void BottomPanelUI::AddActions(UiRect& row) {
  attack_ = AddAction(row, "AttackButton", 0, "act_attack", {"Saldır", "Attack", "Attack"}, [] {
    if (auto* targeting = OfOwnShip<PlayerTargeting>()) targeting->Attack();
  });
  stop_ = AddAction(row, "StopAttackButton", 1, "act_stop",
                    {"Saldırıyı durdur", "Cease fire", "CancelAttack"}, [] {
                      if (auto* targeting = OfOwnShip<PlayerTargeting>()) targeting->CeaseFire();
                    });
  board_ =
      AddAction(row, "BoardButton", 2, "act_board", {"Gemiyi ele geçir", "Board the ship", "Boarding"}, [] {
        if (auto* targeting = OfOwnShip<PlayerTargeting>()) targeting->Board();
      });
  for (const auto& button : {attack_, board_}) button->object().Add<AnswersInGrey>();
  repair_ = AddAction(row, "RepairButton", 7, "act_repair", {"Tamir et", "Repair", "Repair"}, [] {
    if (auto* repair = OfOwnShip<PlayerRepairOnline>()) repair->ClientToggle();
  });
  repairTick_ = CooldownLabel::AddTo(repair_->rect());

  UiRect& hud = *row.Parent()->Parent();
  const auto opens = [&hud]<class Panel>(UiButton& button, Panel& (*addTo)(UiRect&, UiRect&)) {
    Panel& panel = addTo(hud, button.rect());
    NewsDot::AddTo(button.rect(), [&panel] { return panel.HasNews(); });
    button.onClick.Subscribe(panel, [&panel] { panel.Toggle(); });
    return &panel;
  };
  UiButton& ammo = AddAction(row, "CannonballPanelButton", 3, "", {"Mühimmat", "Ammunition", "AmmoPanel"});
  UiButton& harpoons = AddAction(row, "HarpoonPanelButton", 4, "", {"Zıpkınlar", "Harpoons"});
  ammo_ = AddWeapon(ammo.rect());
  harpoon_ = AddWeapon(harpoons.rect());
  ammoPanel_ = opens(ammo, &AmmoPanelUI::AddTo);
  opens(harpoons, &HarpoonPanelUI::AddTo);
  opens(AddAction(row, "ItemPanelButton", 5, "act_items", {"Eşyalar", "Items"}), &ItemPanelUI::AddTo);
  opens(AddAction(row, "BuffPanelButton", 6, "act_buff", {"Takviyeler", "Boosts"}), &BuffPanelUI::AddTo);
}

BottomPanelUI::Bar BottomPanelUI::AddBar(UiRect& panel, std::string_view name, Vec2 place, float height,
                                         Color colour) {
  constexpr float kWidth = 266;
  const bool isTall = height > 30;
  const float rim = isTall ? 10 : 8;
  UiImage& trough = HudUi::Img(std::string(name) + "Background", panel, "bar_trough", {}, true);
  trough.borderDivisor = 40 / height;
  trough.rect().Put({0.5f, 0.5f}, {0.5f, 0.5f}, place, {kWidth, height});
  UiImage& fill = HudUi::Img(std::string(name) + "Fill", trough.rect(), "bar_fill_v2", colour, true);
  fill.borderDivisor = 32 / (height - rim);
  fill.rect().Put({0, 0.5f}, {0, 0.5f}, {rim / 2, 0}, {kWidth - rim, height - rim});
  UiImage& gloss = HudUi::Img("Gloss", fill.rect(), "bar_gloss", {}, true);
  gloss.borderDivisor = fill.borderDivisor;
  gloss.rect().Stretch();
  fill.object().Add<HudBarFill>().Init(kWidth - rim, &gloss);
  UiLabel& text = HudUi::Txt(std::string(name) + "Text", trough.rect(), "", isTall ? 15 : 12,
                             HudUi::TextColor, {TextSide::Center, TextHeight::Glyphs});
  text.style.evenDigits = true;
  text.outlineWidth = 1.5f;
  text.rect().Stretch();
  trough.object().SetActive(false);  // until there is something to show
  return {fill, text};
}

void BottomPanelUI::Explain(const Bar& bar, const Words& words) {
  Object& trough = *bar.fill->object().parent();
  trough.Get<UiImage>()->isPointerTarget = true;
  hints_.emplace_back(trough.Add<ItemTooltipTrigger>(), words);
}

void BottomPanelUI::AddCentreButton(UiRect& panel) {
  UiButton& button = HudUi::Btn("CenterShipButton", panel, "action_slot", {},
                                {*this, [] {
                                   if (auto* camera = SeaCameraController::Instance())
                                     camera->ReturnToLocalPlayerNow();
                                 }});
  button.rect().Put({0.5f, 0.5f}, {0.5f, 0.5f}, {}, {54, 54});
  UiImage& glyph = HudUi::Img("Glyph", button.rect(), "Icons/icon_recenter", {});
  glyph.keepsAspect = true;
  glyph.rect().Stretch(9, 13, 9, 5);
  UiLabel& key = HudUi::Txt("KeyHint", button.rect(), "", 10, {0.8f, 0.87f, 0.97f, 0.95f},
                            {TextSide::Center, TextHeight::Glyphs});
  key.rect().Put({0.5f, 0}, {0.5f, 0}, {0, 3}, {50, 12});
  centreKey_ = key;
  hints_.emplace_back(button.object().Add<ItemTooltipTrigger>(),
                      Words{"Gemine dön", "Back to your ship", "CenterShip"});
}

UiButton& BottomPanelUI::AddAction(UiRect& row, std::string_view name, int place, std::string_view icon,
                                   Words words, std::function<void()> act) {
  UiImage& frame = SlotIcon::Frame(std::string(name), row, place);
  auto& button = frame.object().Add<UiButton>();
  button.target = frame;
  button.colors = {.normal = {},
                   .hovered = {1.15f, 1.15f, 1.2f, 1},
                   .pressed = {0.8f, 0.85f, 0.95f, 1},
                   .selected = {},
                   .disabled = {0.55f, 0.58f, 0.65f, 0.7f}};
  if (act) button.onClick.Subscribe(*this, std::move(act));
  if (!icon.empty()) SlotIcon::Icon("Icon", frame.rect(), "Icons/" + std::string(icon));
  hints_.emplace_back(frame.object().Add<ItemTooltipTrigger>(), words);
  return button;
}

BottomPanelUI::Weapon BottomPanelUI::AddWeapon(UiRect& slot) {
  return {SlotIcon::Icon("LoadedIcon", slot), SlotIcon::Count(slot), CooldownLabel::AddTo(slot), {}};
}

// ---- Bars

void BottomPanelUI::Bar::Show(float share, std::string words) {
  fill->filled = std::clamp(share, 0.0f, 1.0f);
  text->text = std::move(words);
  fill->object().parent()->SetActive(true);
}

void BottomPanelUI::SetHp(int32_t current, int32_t most) {
  const float share = most > 0 ? static_cast<float>(current) / static_cast<float>(most) : 0;
  hp_.fill->color = share > 0.5f ? kGreen : share > 0.25f ? kYellow : kRed;
  hp_.Show(share, FormatOrRaw(L("UI_HP_LABEL", "HP: {0} / {1}"), Grouped(current), Grouped(most)));
}

void BottomPanelUI::SetQuestXp(int32_t current, int32_t required) {
  if (required < 1) return xp_.Show(1, FormatOrRaw(L("UI_XP_MAX_LABEL", "XP: {0} / MAX"), Grouped(current)));
  xp_.Show(static_cast<float>(current) / static_cast<float>(required),
           FormatOrRaw(L("UI_XP_LABEL", "XP: {0} / {1}"), Grouped(current), Grouped(required)));
}

void BottomPanelUI::SetBattlePoint(int64_t battlePoint) {
  const int64_t goal = BattleRankDatabase::GetGoal(battlePoint);
  if (goal < 1) return battlePoints_.Show(0, FormatOrRaw(L("UI_BP_LABEL", "BP: {0}"), Grouped(battlePoint)));
  battlePoints_.Show(
      static_cast<float>(battlePoint) / static_cast<float>(goal),
      FormatOrRaw(L("UI_BP_REQUIRED_LABEL", "BP: {0} / {1}"), Grouped(battlePoint), Grouped(goal)));
}

// ---- What the ship says

void BottomPanelUI::OnFrame() {
  centreKey_->text = MobileControls::Enabled()
                         ? ""
                         : SettingsControlsUI::KeyToDisplay(SettingsControlsUI::GetSavedKey("CenterShip"));
  if (SettingsControlsUI::WentDown("AmmoPanel")) ammoPanel_->Toggle();
  const auto* hull = OfOwnShip<Combatant>();
  if (!hull) return;
  SetHp(hull->currentHp, hull->maxHp);
  if (const auto* level = OfOwnShip<PlayerLevelOnline>())
    SetQuestXp(level->questXp, level->GetRequiredXpForCurrentLevel());
  if (const auto* ranking = OfOwnShip<PlayerRankingStatsOnline>()) SetBattlePoint(ranking->battlePoint);
  if (const auto* combat = OfOwnShip<PlayerCombatOnline>()) ShowReload(*combat);
  if (const double now = Clock::Current().UnscaledTime(); now >= nextScan_) {
    nextScan_ = now + 0.25;
    const auto* boarding = OfOwnShip<PlayerBoardingOnline>();
    board_->isInteractable = boarding && boarding->FindBoardTarget();
    ShowHints();
  }
  if (const auto* inventory = OfOwnShip<PlayerAmmoInventoryOnline>()) {
    const AmmoDefinition* ammo = AmmoDatabase::GetAmmo(inventory->selectedAmmoId.Get());
    ammo_.Show(ammo ? ammo->icon : "", ammo ? inventory->GetAmmoAmount(ammo->ammoId) : 0);
  }
  if (const auto* harpoons = OfOwnShip<PlayerHarpoonOnline>()) {
    const HarpoonDefinition* harpoon = harpoons->Selected();
    harpoon_.Show(harpoon ? harpoon->icon : "", harpoon ? harpoons->GetCount(harpoon->harpoonId) : 0);
    harpoon_.reload->Set(harpoons->GetCooldownFill01(), harpoons->GetCooldownRemaining());
  }
  if (const auto* repair = OfOwnShip<PlayerRepairOnline>())
    ShowRepair(*repair, hull->currentHp > 0 && hull->currentHp < hull->maxHp);
}

void BottomPanelUI::ShowHints() const {
  for (const auto& [hint, words] : hints_) {
    hint->title = HudUi::L(words.turkish, words.english);
    if (!words.turkishBody.empty()) hint->body = HudUi::L(words.turkishBody, words.englishBody);
    if (words.key.empty() || MobileControls::Enabled()) continue;
    hint->title += " (" + SettingsControlsUI::KeyToDisplay(SettingsControlsUI::GetSavedKey(words.key)) + ")";
  }
}

void BottomPanelUI::ShowReload(const PlayerCombatOnline& combat) {
  const auto* targeting = combat.object().Get<PlayerTargeting>();
  stop_->isInteractable = targeting->IsAttacking() || targeting->AwaitedTarget();
  attack_->isInteractable = targeting->HasNewTarget();
  const double left = combat.nextFireTime - Clock::Current().NetworkTime();
  ammo_.reload->Set(combat.lastVolleyReload > 0 ? static_cast<float>(left) / combat.lastVolleyReload : 0,
                    left);
}

void BottomPanelUI::Weapon::Show(const std::string& picture, int32_t amount) {
  count->text = picture.empty() ? std::string() : SlotIcon::Stock(amount);
  if (shown == picture && icon->IsEnabled() != picture.empty()) return;
  shown = picture;
  IconAutoFit::ApplyNormalized(icon.Get(), picture.empty() ? nullptr : Sprites::Load(picture));
  icon->SetEnabled(!picture.empty());
}

// It blinks red while the ship could do with a repair.
void BottomPanelUI::ShowRepair(const PlayerRepairOnline& repair, bool isDamaged) {
  repair_->isInteractable = isDamaged;
  const bool isRed = isDamaged && !repair.isRepairing &&
                     std::fmod(Clock::Current().UnscaledTime(), 2 * kBlinkSeconds) < kBlinkSeconds;
  repair_->object().FindBelow("Icon")->Get<UiImage>()->color = isRed ? Color{1, 0.35f, 0.35f, 1} : Color{};
  repairTick_->Set(repair.isRepairing ? repair.GetRepairCooldownFill01() : 0, 0);
}
