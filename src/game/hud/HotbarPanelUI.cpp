#include "game/hud/HotbarPanelUI.h"

#include "base/Format.h"
#include "common/content/AmmoDefinition.h"
#include "common/content/Databases.h"
#include "common/content/HarpoonDefinition.h"
#include "common/content/UsableItemDefinition.h"
#include "common/localization/HudUi.h"
#include "common/windows/IconAutoFit.h"
#include "common/windows/InputBlocker.h"
#include "engine/Clock.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/hud/OwnShip.h"
#include "game/hud/SlotIcon.h"
#include "game/platform/SettingsControlsUI.h"
#include "net/Network.h"
#include "ui/UiLabel.h"

namespace {

constexpr Color kEmpty = {0.75f, 0.82f, 0.95f, 0.55f}, kFilled = {0.9f, 0.95f, 1, 0.95f};

// The picture that hangs on the pointer meanwhile.
struct Ghost {
  Ref<UiImage> image;
  Ref<HotbarDragSource> source;
};
const ProgramLocal<Ghost> ghost;

void ShowGhost(const Object& from, const SpritePtr& icon, Vec2 pixel) {
  UiCanvas* canvas = from.GetUpwards<UiCanvas>();
  if (!canvas || !icon) return;
  if (!ghost->image) {
    UiImage& image = HudUi::Img("HotbarDragGhost", canvas->rect(), "", {1, 1, 1, 0.85f});
    image.keepsAspect = true;
    image.rect().sizeDelta = {64, 64};
    ghost->image = image;
  }
  ghost->image->sprite = icon;
  ghost->image->object().SetActive(true);
  ghost->image->object().MoveToEnd();
  ghost->image->rect().SetWorldPosition(pixel);
}

void MoveGhost(Vec2 pixel) {
  if (ghost->image) ghost->image->rect().SetWorldPosition(pixel);
}

void HideGhost() {
  if (ghost->image) ghost->image->object().SetActive(false);
}

HotbarSlot* SlotAt(Vec2 pixel) {
  for (auto* slot : Scene::Current().All<HotbarSlot>()) {
    if (slot->object().Get<UiRect>()->ScreenArea().Contains(pixel)) return slot;
  }
  return nullptr;
}

std::string KeyOf(int32_t account, int index, std::string_view what) {
  return Format("HotbarSlot_{0}_{1}_{2}", account, index, what);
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
    case HotbarAction::BuffItem: {
      auto& items = *ship->object().Get<PlayerItemInventoryOnline>();
      const UsableItemDefinition* item = ItemDatabase::GetItem(id);
      if (item && item->isToggleBuffItem)
        items.ToServer<&PlayerItemInventoryOnline::CmdToggleBuffItem>(id);
      else
        items.ToServer<&PlayerItemInventoryOnline::CmdUseItem>(id);
      return;
    }
    case HotbarAction::None:
      return;
  }
}

// ---- The bar

HotbarPanelUI& HotbarPanelUI::AddTo(UiRect& hud) {
  UiRect& row = HudUi::Img("HotbarPanel", hud, "dock", {}, true, true).rect();
  row.Put({0.5f, 0}, {0.5f, 0}, {0, 94}, {600, 84});
  auto& bar = row.object().Add<HotbarPanelUI>();
  for (int i = 0; i < kSlots; ++i) bar.slots_[i] = HotbarSlot::AddTo(row, bar, i);
  return bar;
}

const std::string& HotbarPanelUI::KeyForSlot(int index) {
  return SettingsControlsUI::GetSavedKey("Hotbar" + std::to_string(index + 1));
}

void HotbarPanelUI::SyncAccount() {
  const auto* profile = OfOwnShip<PlayerShipProfileOnline>();
  if (!profile || profile->accountId < 1 || profile->accountId == account_) return;
  account_ = 0;  // nothing is saved while the slots change hands
  const Preferences& saved = Program::Current().preferences;
  for (int i = 0; i < kSlots; ++i) {
    const int action = saved.GetInt(KeyOf(profile->accountId, i, "Type"));
    const bool isKnown = action > 0 && action <= static_cast<int>(HotbarAction::BuffItem);
    slots_[i]->Assign(isKnown ? static_cast<HotbarAction>(action) : HotbarAction::None,
                      saved.GetText(KeyOf(profile->accountId, i, "Id")));
  }
  account_ = profile->accountId;
}

void HotbarPanelUI::Save(int index) {
  if (account_ < 1) return;
  Preferences& saved = Program::Current().preferences;
  saved.SetInt(KeyOf(account_, index, "Type"), static_cast<int>(slots_[index]->action()));
  saved.SetText(KeyOf(account_, index, "Id"), slots_[index]->id());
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
  slot.count_ = SlotIcon::Count(frame.rect());
  UiLabel& key = HudUi::Txt("Key", frame.rect(), "", 11, {0.8f, 0.86f, 0.96f, 0.9f},
                            {TextSide::Right, TextHeight::Glyphs});
  key.rect().Put({1, 1}, {1, 1}, {-8, -7}, {40, 12});
  slot.key_ = key;
  slot.Assign(HotbarAction::None, {});
  return slot;
}

void HotbarSlot::Assign(HotbarAction action, std::string id) {
  action_ = id.empty() ? HotbarAction::None : action;
  id_ = action_ == HotbarAction::None ? std::string() : std::move(id);
  const SpritePtr picture = HotbarPanelUI::IconOf(action_, id_);
  IconAutoFit::ApplyNormalized(icon_.Get(), picture);
  icon_->SetEnabled(picture != nullptr);
  bar_->Save(index_);
  Refresh();
}

void HotbarSlot::Refresh() {
  const int32_t amount = HotbarPanelUI::AmountOf(action_, id_);
  count_->text = id_.empty() ? std::string() : SlotIcon::Stock(amount);
  count_->object().parent()->SetActive(!id_.empty());
  frame_->color = amount > 0 ? kFilled : kEmpty;
  key_->text = SettingsControlsUI::KeyToDisplay(HotbarPanelUI::KeyForSlot(index_));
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
  if (!SlotAt(event.position)) Assign(HotbarAction::None, {});
}

// ---- Where goods come from

void HotbarDragSource::Configure(HotbarAction action, std::string id, SpritePtr icon) {
  action_ = action;
  id_ = std::move(id);
  icon_ = std::move(icon);
}

bool HotbarDragSource::IsDragging() {
  return static_cast<bool>(ghost->source);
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
