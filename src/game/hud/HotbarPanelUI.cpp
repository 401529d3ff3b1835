#include "game/hud/HotbarPanelUI.h"

#include "base/Format.h"
#include "common/Captain.h"
#include "common/content/AmmoDefinition.h"
#include "common/content/Databases.h"
#include "common/content/HarpoonDefinition.h"
#include "common/content/UsableItemDefinition.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "common/windows/HudElements.h"
#include "common/windows/IconAutoFit.h"
#include "common/windows/InputBlocker.h"
#include "common/windows/MobileControls.h"
#include "common/windows/ScreenOrder.h"
#include "common/windows/TooltipUI.h"
#include "engine/Clock.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/economy/MarketItemTexts.h"
#include "game/economy/PlayerEquipmentLoadoutOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/hud/BottomPanelSlideToggleUI.h"
#include "game/hud/CooldownLabel.h"
#include "game/hud/HudLayout.h"
#include "game/hud/ItemPanelUI.h"
#include "game/hud/SlotIcon.h"
#include "game/platform/SettingsControlsUI.h"
#include "net/Network.h"
#include "ui/UiLabel.h"
#include "ui/UiLayout.h"

namespace {

constexpr Color kEmpty = {0.75f, 0.82f, 0.95f, 0.55f}, kFilled = {0.9f, 0.95f, 1, 0.95f};

// The picture that hangs on the pointer meanwhile, over everything that is dragged across.
struct Ghost {
  Ref<UiImage> image;
  Ref<HotbarDragSource> source;
};
const ProgramLocal<Ghost> ghost;

void ShowGhost(const Object& from, const SpritePtr& icon, Vec2 pixel) {
  const UiCanvas* canvas = from.GetUpwards<UiCanvas>();
  if (!canvas || !icon) return;
  if (!ghost->image) {
    UiImage& image = HudUi::Img("HotbarDragGhost", canvas->Root().rect(), "", {1, 1, 1, 0.85f});
    UiCanvas::PutAbove(image.object(), ScreenOrder::DraggedGoods);
    image.keepsAspect = true;
    image.rect().sizeDelta = {64, 64};
    ghost->image = image;
  }
  ghost->image->sprite = icon;
  ghost->image->object().SetActive(true);
  ghost->image->rect().SetWorldPosition(pixel);
}

void MoveGhost(Vec2 pixel) {
  if (ghost->image) ghost->image->rect().SetWorldPosition(pixel);
}

void HideGhost() {
  if (ghost->image) ghost->image->object().SetActive(false);
}

// Or not farther than so many pixels away.
HotbarSlot* SlotAt(Vec2 pixel, float around = 0) {
  for (auto* slot : Scene::Current().All<HotbarSlot>()) {
    if (slot->object().Get<UiRect>()->ScreenArea().Grown(around).Contains(pixel)) return slot;
  }
  return nullptr;
}

// Where the slots of an account are kept, and those of its saved setups.
std::string BarOf(int32_t account) {
  return Format("HotbarSlot_{0}_", account);
}
std::string SetupOf(int32_t account, int32_t setup) {
  return Format("HotbarSetup_{0}_{1}_", account, setup);
}

// Earlier versions kept one bar for the whole device. Each account begins with it.
void TakeOverOldSlots(const std::string& bar) {
  Preferences& saved = Program::Current().preferences;
  if (saved.GetInt(bar + "Init") == 1) return;
  for (int i = 0; i < HotbarPanelUI::kSlots; ++i) {
    const std::string action = std::to_string(i) + "_Type", id = std::to_string(i) + "_Id";
    if (!saved.Has("HotbarSlot_" + action) || !saved.Has("HotbarSlot_" + id)) continue;
    saved.SetInt(bar + action, saved.GetInt("HotbarSlot_" + action));
    saved.SetText(bar + id, saved.GetText("HotbarSlot_" + id));
  }
  saved.SetInt(bar + "Init", 1);
}

void SaveSlot(const std::string& bar, int index, const HotbarSlot& slot) {
  Preferences& saved = Program::Current().preferences;
  saved.SetInt(Format("{0}{1}_Type", bar, index), static_cast<int>(slot.action()));
  saved.SetText(Format("{0}{1}_Id", bar, index), slot.id());
}

std::string NameOf(HotbarAction action, std::string_view id) {
  const auto name = [](const auto* definition) {
    return definition ? LocalizationManager::L(definition->nameKey, definition->displayName) : std::string();
  };
  if (action == HotbarAction::Ammo) return name(AmmoDatabase::GetAmmo(id));
  if (action == HotbarAction::Harpoon) return name(HarpoonDatabase::Get(id));
  return name(ItemDatabase::GetItem(id));
}

std::string EffectOf(const std::string& id) {
  const UsableItemDefinition* item = ItemDatabase::GetItem(id);
  return item ? ItemPanelUI::EffectOf(*item) : MarketItemTexts::Facts(id);
}

void UseItem(PlayerItemInventoryOnline& items, const std::string& id) {
  const UsableItemDefinition* item = ItemDatabase::GetItem(id);
  if (!item) return;
  const ItemUse use = UseOf(*item);
  if (use == ItemUse::Switch) return items.ToServer<&PlayerItemInventoryOnline::CmdToggleBuffItem>(id);
  if (use == ItemUse::Throw) return items.Sibling<PlayerTargeting>()->Throw(*item);
  items.ToServer<&PlayerItemInventoryOnline::CmdUseItem>(id);
}

}  // namespace

// ---- What the kinds mean

SpritePtr HotbarPanelUI::IconOf(HotbarAction action, std::string_view id) {
  const auto load = [](const auto* definition) {
    return definition ? Sprites::Load(definition->icon) : nullptr;
  };
  switch (action) {
    case HotbarAction::Ammo:
      return load(AmmoDatabase::GetAmmo(id));
    case HotbarAction::Harpoon:
      return load(HarpoonDatabase::Get(id));
    case HotbarAction::Item:
    case HotbarAction::BuffItem: {
      const UsableItemDefinition* item = ItemDatabase::GetItem(id);
      return item ? Sprites::Load(item->GetMainIcon()) : nullptr;
    }
    case HotbarAction::None:
      break;
  }
  return nullptr;
}

int32_t HotbarPanelUI::AmountOf(HotbarAction action, const std::string& id) {
  const auto count = [&id](const auto* inventory, auto amounts) {
    const int32_t* amount = inventory ? (inventory->*amounts).Find(id) : nullptr;
    return amount ? *amount : 0;
  };
  switch (action) {
    case HotbarAction::Ammo:
      return count(OfOwnShip<PlayerAmmoInventoryOnline>(), &PlayerAmmoInventoryOnline::ammoAmounts);
    case HotbarAction::Harpoon:
      return count(OfOwnShip<PlayerHarpoonOnline>(), &PlayerHarpoonOnline::inventory);
    case HotbarAction::Item:
    case HotbarAction::BuffItem:
      return count(OfOwnShip<PlayerItemInventoryOnline>(), &PlayerItemInventoryOnline::itemAmounts);
    case HotbarAction::None:
      break;
  }
  return 0;
}

void HotbarPanelUI::Use(HotbarAction action, const std::string& id) {
  const NetworkIdentity* ship = Network::Current().localPlayer();
  if (!ship || id.empty()) return;
  switch (action) {
    case HotbarAction::Ammo:
      return ship->object()
          .Get<PlayerAmmoInventoryOnline>()
          ->ToServer<&PlayerAmmoInventoryOnline::CmdSelectAmmo>(id);
    case HotbarAction::Harpoon:
      return ship->object().Get<PlayerHarpoonOnline>()->ToServer<&PlayerHarpoonOnline::CmdSelectHarpoon>(id);
    case HotbarAction::Item:
    case HotbarAction::BuffItem:
      return UseItem(*ship->object().Get<PlayerItemInventoryOnline>(), id);
    case HotbarAction::None:
      return;
  }
}

// ---- The bar

HotbarPanelUI& HotbarPanelUI::AddTo(UiRect& hud) {
  UiRect& row = HudUi::Img("HotbarPanel", hud, "dock", {}, true, true).rect();
  row.Put({0.5f, 0}, {0.5f, 0}, {0, 94}, {600, 84});
  row.object().Add<MovablePanel>("hotbar", "Hızlı erişim çubuğu", "Hotbar");
  row.object().Add<TooltipsAbove>();
  UiGroup& group = row.object().Add<UiGroup>();
  group.direction = UiGroup::Direction::Row;
  group.spacing = 2;
  group.padding = {13, 7, 13, 7};
  group.setsWidth = group.setsHeight = group.stretchesWidth = group.stretchesHeight = false;
  auto& fit = row.object().Add<UiFitContent>();
  fit.width = fit.height = true;
  auto& bar = row.object().Add<HotbarPanelUI>();
  for (int i = 0; i < kSlots; ++i) bar.slots_[i] = HotbarSlot::AddTo(row, bar, i);
  BottomPanelSlideToggleUI::AddTo(row);
  PlayerEquipmentLoadoutOnline::LoadoutSaved().Subscribe(
      bar, [&bar](int32_t setup) { bar.SnapshotForLoadout(setup); });
  PlayerEquipmentLoadoutOnline::LoadoutApplied().Subscribe(
      bar, [&bar](int32_t setup) { bar.RestoreForLoadout(setup); });
  return bar;
}

const std::string& HotbarPanelUI::KeyForSlot(int index) {
  return SettingsControlsUI::GetSavedKey("Hotbar" + std::to_string(index + 1));
}

void HotbarPanelUI::SyncAccount() {
  const int32_t account = Captain::Own().account;
  if (account < 1 || account == account_) return;
  account_ = 0;  // nothing is saved while the slots change hands
  TakeOverOldSlots(BarOf(account));
  Load(BarOf(account));
  account_ = account;
}

void HotbarPanelUI::Load(const std::string& from) {
  const Preferences& saved = Program::Current().preferences;
  for (int i = 0; i < kSlots; ++i) {
    const int action = saved.GetInt(Format("{0}{1}_Type", from, i));
    const bool isKnown = action > 0 && action <= static_cast<int>(HotbarAction::BuffItem);
    slots_[i]->Assign(isKnown ? static_cast<HotbarAction>(action) : HotbarAction::None,
                      saved.GetText(Format("{0}{1}_Id", from, i)));
  }
}

void HotbarPanelUI::Save(int index) {
  if (account_ > 0) SaveSlot(BarOf(account_), index, *slots_[index]);
}

bool HotbarPanelUI::HasLoadoutSnapshot(int32_t setup) {
  return Program::Current().preferences.GetInt(SetupOf(Captain::Own().account, setup) + "Has") == 1;
}

void HotbarPanelUI::SnapshotForLoadout(int32_t setup) const {
  if (account_ < 1) return;
  for (int i = 0; i < kSlots; ++i) SaveSlot(SetupOf(account_, setup), i, *slots_[i]);
  Program::Current().preferences.SetInt(SetupOf(account_, setup) + "Has", 1);
}

void HotbarPanelUI::RestoreForLoadout(int32_t setup) {
  if (account_ > 0 && HasLoadoutSnapshot(setup)) Load(SetupOf(account_, setup));
}

void HotbarPanelUI::OnFrame() {
  SyncAccount();
  if (InputBlocker::IsTyping()) return;
  const Input& input = Input::Current();
  for (int i = 0; i < kSlots; ++i) {
    const std::string keypad = "Keypad" + std::to_string(i + 1);
    if (input.WentDown(KeyForSlot(i)) || (input.WentDown(keypad) && !SettingsControlsUI::IsTaken(keypad)))
      Use(slots_[i]->action(), slots_[i]->id());
  }
  for (const Ref<HotbarSlot>& slot : slots_) ShowCooldown(*slot->cooldown_, slot->action_, slot->id_);
  const double now = Clock::Current().UnscaledTime();
  if (now < nextRefresh_) return;
  nextRefresh_ = now + 0.25;
  for (const Ref<HotbarSlot>& slot : slots_) slot->Refresh();
}

// ---- A slot

HotbarSlot& HotbarSlot::AddTo(UiRect& row, HotbarPanelUI& bar, int index) {
  UiImage& frame = SlotIcon::Frame("HotbarSlot" + std::to_string(index + 1), row, index);
  auto& slot = frame.object().Add<HotbarSlot>();
  slot.bar_ = bar;
  slot.index_ = index;
  slot.frame_ = frame;
  slot.icon_ = SlotIcon::Icon("Icon", frame.rect());
  slot.cooldown_ = CooldownLabel::AddTo(frame.rect());
  slot.count_ = SlotIcon::Count(frame.rect());
  UiLabel& key = HudUi::Txt("Key", frame.rect(), "", 11, {0.8f, 0.86f, 0.96f, 0.9f},
                            {TextSide::Right, TextHeight::Glyphs});
  key.rect().Put({1, 1}, {1, 1}, {-8, -7}, {40, 12});
  slot.key_ = key;
  slot.hint_ = frame.object().Add<ItemTooltipTrigger>();
  slot.Assign(HotbarAction::None, {});
  return slot;
}

void HotbarSlot::Assign(HotbarAction action, std::string id) {
  action_ = id.empty() ? HotbarAction::None : action;
  id_ = action_ == HotbarAction::None ? std::string() : std::move(id);
  bar_->Save(index_);
  Refresh();
}

void HotbarSlot::Refresh() {
  const SpritePtr picture = HotbarPanelUI::IconOf(action_, id_);
  IconAutoFit::ApplyNormalized(icon_.Get(), picture);
  icon_->SetEnabled(picture != nullptr);
  const int32_t amount = HotbarPanelUI::AmountOf(action_, id_);
  count_->text = id_.empty() ? std::string() : SlotIcon::Stock(amount);
  count_->object().parent()->SetActive(!id_.empty());
  frame_->color = amount > 0 ? kFilled : kEmpty;
  key_->text =
      MobileControls::Enabled() ? "" : SettingsControlsUI::KeyToDisplay(HotbarPanelUI::KeyForSlot(index_));
  if (id_.empty()) {
    hint_->SetContent(HudUi::L("Hızlı erişim çubuğu", "Hotbar"),
                      HudUi::L("Aşağıdan gülle, zıpkın ya da eşyaları aç ve buraya sürükle.",
                               "Open shot, harpoons or items below and drag them here."));
  } else {
    hint_->SetContent(NameOf(action_, id_), EffectOf(id_));
  }
}

// Of what is used up: the rest is chosen or switched.
void HotbarPanelUI::ShowCooldown(CooldownLabel& label, HotbarAction action, const std::string& id) {
  const auto* items = OfOwnShip<PlayerItemInventoryOnline>();
  const UsableItemDefinition* item =
      items && action == HotbarAction::Item ? ItemDatabase::GetItem(id) : nullptr;
  if (!item) return label.Set(0, 0);
  const float whole = UseOf(*item) == ItemUse::Heal ? item->healCooldown : item->cooldownSeconds;
  const double left = items->GetNextUseTime(id) - Clock::Current().NetworkTime();
  label.Set(whole > 0 ? static_cast<float>(left) / whole : 0, left);
}

void HotbarSlot::OnPointerClick(const PointerEvent&) {
  HotbarPanelUI::Use(action_, id_);
}

void HotbarSlot::OnDragBegin(const PointerEvent& event) {
  if (!id_.empty()) ShowGhost(object(), icon_->sprite, event.position);
}

void HotbarSlot::OnDrag(const PointerEvent& event) {
  MoveGhost(event.position);
}

void HotbarSlot::OnDragEnd(const PointerEvent& event) {
  HideGhost();
  // A thumb that slips off is still near.
  constexpr float kNear = 15 / 25.4f;  // inches
  const float near = event.pointer == PointerEvent::kMouse ? 0 : kNear * Input::Current().dotsPerInch;
  if (!SlotAt(event.position, near)) Assign(HotbarAction::None, {});
}

// ---- Where goods come from

void HotbarDragSource::Configure(HotbarAction action, std::string id, SpritePtr icon) {
  action_ = action;
  id_ = std::move(id);
  icon_ = std::move(icon);
}

void HotbarDragSource::OnDragBegin(const PointerEvent& event) {
  ghost->source = *this;
  ShowGhost(object(), icon_, event.position);
}

void HotbarDragSource::OnDrag(const PointerEvent& event) {
  MoveGhost(event.position);
}

void HotbarDragSource::OnDragEnd(const PointerEvent& event) {
  OnDisable();
  if (HotbarSlot* slot = SlotAt(event.position)) slot->Assign(action_, id_);
}

void HotbarDragSource::OnDisable() {
  if (ghost->source.Get() != this) return;
  ghost->source = nullptr;
  HideGhost();
}
