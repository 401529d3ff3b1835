#include "game/islands/view/CastlePanelUI.h"

#include <algorithm>
#include <functional>

#include "base/Format.h"
#include "base/Text.h"
#include "common/content/Catalogue.h"
#include "common/content/ShipSkinDefinition.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "common/windows/MobileControls.h"
#include "common/windows/RestsUntilAnswered.h"
#include "common/windows/TooltipUI.h"
#include "engine/Scene.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/hud/ShipPreview.h"
#include "game/hud/TopBarDrawers.h"
#include "game/islands/PlayerCastleOnline.h"

namespace {

constexpr int32_t kNone = PlayerCastleOnline::None, kMost = CastleDatabase::MaxLevel;
constexpr TextAlign kUpperLeft = {TextSide::Left, TextHeight::Top};
constexpr Color kLocked = {0.5f, 0.45f, 0.35f, 1};

const CastleDatabase& Castles() {
  return ContentOf<CastleDatabase>();
}

std::string CastleName(int32_t castle) {
  const CastleDatabase::Castle& definition = Castles().castles[static_cast<size_t>(castle)];
  return L("CASTLE_NAME_" + ToUpper(definition.id), definition.displayName);
}

std::string SkillName(const CastleDatabase::Skill& skill) {
  return L("CASTLE_SKILL_" + ToUpper(skill.id), skill.displayName);
}

std::string SkillEffect(const CastleDatabase::Skill& skill, int32_t level) {
  return FormatOrRaw(L("CASTLE_DESC_" + ToUpper(skill.id), skill.description),
                     Decimal(CastleDatabase::ValueAt(&skill, level), "#,0.##"));
}

std::string LevelText(int32_t level) {
  return Format("{0}/{1}", level, kMost);
}

// Of a skill where it works: nothing for an empty slot.
std::string EffectIn(const PlayerCastleOnline& own, int32_t slot) {
  const int32_t index = own.GetSlotSkill(slot);
  const CastleDatabase::Skill* skill = Castles().GetSkill(index);
  return skill ? SkillEffect(*skill, std::min(own.GetSkillLevel(index), own.GetSlotLevel(slot))) : "";
}

std::string EmptySlotText(int32_t level) {
  return level > 0 ? L("CASTLE_EMPTY_SLOT", "Boş yuva — buraya bir yetenek yerleştir.")
                   : L("CASTLE_SLOT_LOCKED", "Bu yuva henüz açılmadı — önce Slot Satın Al.");
}

// A price that is too high is red. Returns whether the captain can pay it.
bool ShowPrice(UiButton& button, std::string_view key, std::string_view turkish, int64_t price) {
  const auto* wallet = OfOwnShip<PlayerWalletOnline>();
  const bool isShort = wallet && wallet->pearl < price;
  button.object().GetBelow<UiLabel>()->text = FormatOrRaw(
      L(key, turkish), isShort ? "<color=#FF8F70>" + Grouped(price) + "</color>" : Grouped(price));
  return !isShort;
}

// A price for the next level, until there is none.
void ShowUpgrade(UiButton& button, int32_t level, std::string_view key, std::string_view turkish,
                 const std::vector<int64_t>& costs) {
  const bool isMost = level >= kMost;
  button.object().FindBelow("Pearl")->SetActive(!isMost);
  button.isInteractable =
      !isMost && ShowPrice(button, key, turkish, CastleDatabase::CostAt(costs, level + 1));
  if (isMost) button.object().GetBelow<UiLabel>()->text = L("CASTLE_MAXED", "En yüksek seviye");
}

void ShowIcon(UiImage& icon, const CastleDatabase::Skill* skill, int32_t slotLevel) {
  icon.sprite = Sprites::Load(skill ? skill->icon : "Icons/castle_slot");
  icon.color = skill || slotLevel > 0 ? Color{1, 1, 1, 1} : kLocked;
}

UiImage& AddIcon(UiRect& well) {
  UiImage& icon = UiKit::Img("Icon", well);
  icon.keepsAspect = true;
  icon.rect().Stretch(7, 7, 7, 7);
  return icon;
}

// Before the price.
void AddPearl(UiButton& button) {
  UiImage& pearl = UiKit::Img("Pearl", button.rect());
  pearl.sprite = Sprites::Load("Icons/pearl");
  pearl.keepsAspect = true;
  pearl.rect().Put({0, 0.5f}, {0, 0.5f}, {7, 0}, {18, 18});
  button.object().GetBelow<UiLabel>(Object::Which::All)->rect().Stretch(26, 0, 4, 0);
}

// Both cost pearls. Fingers find them side by side, a fingertip away from each other and from the next row.
void PlaceInSkillRow(UiButton& button, bool isFirst) {
  const bool isForFingers = MobileControls::Enabled();
  if (isForFingers)
    button.rect().Put({1, 0.5f}, {1, 0.5f}, {isFirst ? -100.0f : -8.0f, 0}, {88, 56});
  else
    button.rect().Put({1, 1}, {1, 1}, {-8, isFirst ? -2.5f : -35.5f}, {180, 31});
  button.object().GetBelow<UiLabel>()->style.wraps = isForFingers;
  // The gaps belong to the next button.
  button.target->pointerMargins = isForFingers ? std::array<float, 4>{}
                                  : isFirst    ? std::array{-6.0f, -1.0f, -6.0f, -5.0f}
                                               : std::array{-6.0f, -5.0f, -6.0f, -1.0f};
}

template <auto Command, class... Arguments>
void Order(Arguments... arguments) {
  if (auto* own = OfOwnShip<PlayerCastleOnline>()) own->ToServer<Command>(arguments...);
}

}  // namespace

void CastlePanelUI::AddTo(Scene& scene) {
  if (!Castles().active) return;
  auto& window = scene.Add("CastleWindow").Add<CastlePanelUI>();
  if (UiButton* sign = TopBarDrawers::AddBeside("CastleButton", "TopBarIcons/CastleButton",
                                                {window, [&window] { window.Toggle(); }}))
    sign->object().Add<ItemTooltipTrigger>().SetContent(
        L("CASTLE_TITLE", "Kaleler"), L("CASTLE_BUTTON_TIP", "Geminin kalelerine yetenek yerleştir."));
}

// ---- Building

void CastlePanelUI::BuildContent(UiRect& body) {
  constexpr float kUpper = 478, kGap = 8;
  UiRect& stage = Panel("Stage", body).rect();
  Box(stage, 0, 0, 0, kUpper);
  stage_ = stage;
  ship_ = ShipPreview::AddTo(stage, "Ships/skin_1");
  shownLook_.clear();
  UiLabel& hint = Label("Hint", stage, L("CASTLE_BUTTON_TIP", "Geminin kalelerine yetenek yerleştir."), 15,
                        UiKit::Text, {TextSide::Center, TextHeight::Bottom});
  hint.rect().Stretch(10, 12, 10, 10);

  UiRect& details = UiRect::Add(body, "Details");
  Box(details, 0, 0, 0, kUpper);
  details_ = details;
  BuildDetails(details);

  const float width = (Size().x - 20 + kGap) / CastleDatabase::CastleCount - kGap;
  for (int32_t castle = 0; castle < CastleDatabase::CastleCount; ++castle) {
    UiRect& card = Panel("Castle" + std::to_string(castle), body, "card").rect();
    Box(card, (width + kGap) * static_cast<float>(castle), kUpper + kGap, width, 0);
    BuildCastle(card, castle);
  }
}

void CastlePanelUI::BuildCastle(UiRect& card, int32_t castle) {
  UiLabel& name = Label("Name", card, CastleName(castle), 16, UiKit::Title, kCentred);
  name.style.bold = true;
  Box(name.rect(), 8, 6, -8, 22);
  for (int32_t place = 0; place < CastleDatabase::SlotsPerCastle; ++place) {
    const int32_t slot = castle * CastleDatabase::SlotsPerCastle + place;
    const float x = 98 * static_cast<float>(place - 1);
    UiButton& button = UiKit::Btn("Slot" + std::to_string(slot), card, "", UiKit::Variant::Normal,
                                  {*this, [this, slot] { OpenDetails(slot); }});
    button.rect().Put({0.5f, 1}, {0.5f, 1}, {x, -32}, {72, 72});
    Cell& cell = cells_[static_cast<size_t>(slot)];
    cell.frame = button.object().Get<UiImage>();
    cell.icon = AddIcon(button.rect());
    button.object().Add<ItemTooltipTrigger>();
    UiLabel& level = Label("Level", card, "", 14, UiKit::Text, kCentred);
    level.rect().Put({0.5f, 1}, {0.5f, 1}, {x, -105}, {72, 20});
    cell.level = level;
  }
  UiLabel& effects = Label("Effects", card, "", 13, UiKit::Sub, {TextSide::Center, TextHeight::Top});
  effects.style.minSize = 9;
  Box(effects.rect(), 8, 130, -8, -6);
  effects_[static_cast<size_t>(castle)] = effects;
}

void CastlePanelUI::BuildDetails(UiRect& details) {
  UiLabel& title = Label("Title", details, "", 17, UiKit::Title);
  title.style.bold = true;
  Box(title.rect(), 8, 0, 340, 28);
  detailsTitle_ = title;
  UiLabel& rule = Label("Rule", details, L("CASTLE_SLOT_RULE", {}), 13, UiKit::Sub,
                        {TextSide::Right, TextHeight::Glyphs});
  rule.style.minSize = 9;
  Box(rule.rect(), 350, 0, -40, 28);
  UiButton& close =
      UiKit::Btn("Close", details, "", UiKit::Variant::Normal, {*this, [this] { CloseDetails(); }});
  UiKit::Set(close.object().Get<UiImage>(), "close", false);
  close.rect().Put({1, 1}, {1, 1}, {-4, -1}, {26, 26});
  close.target->pointerMargins = {-8, -6, -6, -6};  // for fingers

  UiRect &slots = UiRect::Add(details, "Slots"), &skills = UiRect::Add(details, "Skills");
  Box(slots, 0, 34, 400, 0);
  Box(skills, 408, 34, 0, 0);
  for (int32_t row = 0; row < CastleDatabase::SlotsPerCastle; ++row) BuildSlotRow(slots, row);
  for (int32_t row = 0; row < kMostSkills; ++row) BuildSkillRow(skills, row);
}

void CastlePanelUI::BuildSlotRow(UiRect& parent, int32_t row) {
  constexpr float kHeight = 144, kSpacing = 6;
  SlotRow& parts = slotRows_[static_cast<size_t>(row)];
  UiButton& card = UiKit::Btn("SlotRow" + std::to_string(row), parent, "", UiKit::Variant::Normal,
                              {*this, [this, row] { OpenDetails(SlotOfRow(row)); }});
  Box(card.rect(), 0, (kHeight + kSpacing) * static_cast<float>(row), 0, kHeight);
  parts.frame = card.object().Get<UiImage>();

  UiRect& well = Panel("IconBox", card.rect()).rect();
  Box(well, 12, 12, 88, 88);
  parts.icon = AddIcon(well);
  UiLabel& level = Label("Level", card.rect(), "", 16, UiKit::Text, kCentred);
  Box(level.rect(), 12, 106, 88, 26);
  parts.level = level;
  UiLabel& info = Label("Info", card.rect(), "", 14, UiKit::Text, kUpperLeft);
  info.style.wraps = true;
  info.style.minSize = 10;
  Box(info.rect(), 114, 12, -12, 80);
  parts.info = info;

  parts.buy =
      UiKit::Btn("BuySlot", card.rect(), " ", UiKit::Variant::Normal,
                 {*this, [this, row] { Order<&PlayerCastleOnline::CmdBuySlotLevel>(SlotOfRow(row)); }}, 14);
  Box(parts.buy->rect(), 114, 98, 182, 36);
  AddPearl(*parts.buy);
  RestsUntilAnswered::On(*parts.buy);
  parts.remove =
      UiKit::Btn("Remove", card.rect(), L("CASTLE_REMOVE", "Çıkar"), UiKit::Variant::Danger,
                 {*this, [this, row] { Order<&PlayerCastleOnline::CmdRemove>(SlotOfRow(row)); }}, 14);
  Box(parts.remove->rect(), 302, 98, -10, 36);
}

void CastlePanelUI::BuildSkillRow(UiRect& parent, int32_t row) {
  constexpr float kHeight = 69, kSpacing = 6, kRight = -196;
  SkillRow& parts = skillRows_[static_cast<size_t>(row)];
  UiRect& card = Panel("SkillRow" + std::to_string(row), parent, "card").rect();
  Box(card, 0, (kHeight + kSpacing) * static_cast<float>(row), 0, kHeight);
  parts.rect = card;

  UiRect& well = Panel("IconBox", card).rect();
  Box(well, 8, 8, 53, 53);
  parts.icon = AddIcon(well);
  UiLabel& level = Label("Level", card, "", 15, UiKit::Text, kCentred);
  Box(level.rect(), 64, 8, 44, 53);
  parts.level = level;
  UiLabel& name = Label("Name", card, "", 15, UiKit::Title);
  name.style.bold = true;
  name.style.minSize = 10;
  Box(name.rect(), 112, 6, kRight, 22);
  parts.name = name;
  UiLabel& effect = Label("Desc", card, "", 13, UiKit::Text, kUpperLeft);
  effect.style.minSize = 9;
  Box(effect.rect(), 112, 29, kRight, 36);
  parts.effect = effect;

  const auto button = [&](std::string title, UiKit::Variant variant,
                          std::function<void(int32_t)> order) -> UiButton& {
    UiButton& made =
        UiKit::Btn(std::move(title), card, " ", variant,
                   {*this, [this, row, order = std::move(order)] { order(SkillOfRow(row)); }}, 13);
    AddPearl(made);
    return RestsUntilAnswered::On(made);
  };
  parts.buy = button("BuySkill", UiKit::Variant::Normal,
                     [](int32_t skill) { Order<&PlayerCastleOnline::CmdBuySkillLevel>(skill); });
  parts.activate = button("Activate", UiKit::Variant::Primary, [this](int32_t skill) {
    Order<&PlayerCastleOnline::CmdActivate>(skill, selectedSlot_);
  });
}

// ---- Showing

void CastlePanelUI::OnOpened() {
  CloseDetails();
}

void CastlePanelUI::OpenDetails(int32_t slot) {
  selectedSlot_ = slot;
  details_->object().SetActive(true);
  stage_->object().SetActive(false);
  ShowNow();
}

void CastlePanelUI::CloseDetails() {
  details_->object().SetActive(false);
  stage_->object().SetActive(true);
  ShowNow();
}

int32_t CastlePanelUI::SkillOfRow(int32_t row) const {
  for (int32_t index = 0; const CastleDatabase::Skill* skill = Castles().GetSkill(index); ++index) {
    if (skill->castle == ShownCastle() && row-- == 0) return index;
  }
  return kNone;
}

void CastlePanelUI::ShowNow() {
  const auto* own = OfOwnShip<PlayerCastleOnline>();
  if (!own) return;
  for (int32_t castle = 0; castle < CastleDatabase::CastleCount; ++castle) ShowCastle(*own, castle);
  if (!details_->object().IsActiveSelf()) return ShowShip();
  detailsTitle_->text = L("CASTLE_DETAILS", "Ayrıntılar") + " - " + CastleName(ShownCastle());
  for (int32_t row = 0; row < CastleDatabase::SlotsPerCastle; ++row) ShowSlotRow(*own, row);
  for (int32_t row = 0; row < kMostSkills; ++row) ShowSkillRow(*own, row);
}

void CastlePanelUI::ShowShip() {
  const auto* skins = OfOwnShip<PlayerShipSkinOnline>();
  const ShipSkinDefinition* skin = skins ? skins->GetSelectedSkin() : nullptr;
  if (!skin || shownLook_ == skin->model3D) return;
  shownLook_ = skin->model3D;
  ship_->Show(shownLook_);
}

void CastlePanelUI::ShowCastle(const PlayerCastleOnline& own, int32_t castle) {
  std::string effects;
  for (int32_t place = 0; place < CastleDatabase::SlotsPerCastle; ++place) {
    const int32_t slot = castle * CastleDatabase::SlotsPerCastle + place;
    const CastleDatabase::Skill* skill = Castles().GetSkill(own.GetSlotSkill(slot));
    const std::string effect = EffectIn(own, slot);
    if (skill) effects += (effects.empty() ? "" : "\n") + effect;
    const Cell& cell = cells_[static_cast<size_t>(slot)];
    const bool isChosen = details_->object().IsActiveSelf() && slot == selectedSlot_;
    UiKit::Set(cell.frame.Get(), isChosen ? "tab_on" : "well");
    ShowIcon(*cell.icon, skill, own.GetSlotLevel(slot));
    cell.level->text = LevelText(own.GetSlotLevel(slot));
    cell.frame->object().Get<ItemTooltipTrigger>()->SetContent(
        skill ? SkillName(*skill) : CastleName(castle),
        skill ? effect : EmptySlotText(own.GetSlotLevel(slot)));
  }
  effects_[static_cast<size_t>(castle)]->text = effects;
}

void CastlePanelUI::ShowSlotRow(const PlayerCastleOnline& own, int32_t row) {
  const SlotRow& parts = slotRows_[static_cast<size_t>(row)];
  const int32_t slot = SlotOfRow(row), level = own.GetSlotLevel(slot);
  const CastleDatabase::Skill* skill = Castles().GetSkill(own.GetSlotSkill(slot));
  UiKit::Set(parts.frame.Get(), slot == selectedSlot_ ? "tab_on" : "card");
  ShowIcon(*parts.icon, skill, level);
  parts.level->text = LevelText(level);
  parts.info->text = skill ? "<color=#F2DB99><b>" + SkillName(*skill) + "</b></color>\n" + EffectIn(own, slot)
                           : EmptySlotText(level);
  ShowUpgrade(*parts.buy, level, "CASTLE_BUY_SLOT", "Slot Satın Al ({0})", Castles().slotCosts);
  parts.remove->object().SetActive(skill != nullptr);
}

void CastlePanelUI::ShowSkillRow(const PlayerCastleOnline& own, int32_t row) {
  const SkillRow& parts = skillRows_[static_cast<size_t>(row)];
  const int32_t index = SkillOfRow(row);
  const CastleDatabase::Skill* skill = Castles().GetSkill(index);
  parts.rect->object().SetActive(skill != nullptr);
  if (!skill) return;
  PlaceInSkillRow(*parts.buy, true);  // he may have changed his hand
  PlaceInSkillRow(*parts.activate, false);
  const int32_t level = own.GetSkillLevel(index), slot = own.SlotOfSkill(index);
  parts.icon->sprite = Sprites::Load(skill->icon);
  parts.level->text = LevelText(level);
  parts.name->text = SkillName(*skill);
  if (slot != kNone) parts.name->text += " <color=#9BE37A>(" + L("CASTLE_IN_SLOT", "Yuvada") + ")</color>";
  // What it does, and what the next level would do.
  parts.effect->text = level > 0 ? SkillEffect(*skill, level) : "";
  if (level < kMost)
    parts.effect->text += Format("{0}<color=#99ADCC>→ {1}: {2}</color>", level > 0 ? "\n" : "",
                                 LevelText(level + 1), SkillEffect(*skill, level + 1));
  ShowUpgrade(*parts.buy, level, "CASTLE_BUY_SKILL", "Yetenek Satın Al ({0})", skill->costs);
  const bool canPay =
      ShowPrice(*parts.activate, "CASTLE_ACTIVATE", "Etkinleştir ({0})", Castles().activationCost);
  parts.activate->isInteractable = canPay && level > 0 && slot != selectedSlot_;
}
