#include "game/economy/view/EquipmentLoadoutWindow.h"

#include <algorithm>
#include <functional>

#include "base/Format.h"
#include "common/content/AmmoDefinition.h"
#include "common/content/Databases.h"
#include "common/content/HarpoonDefinition.h"
#include "common/localization/HudUi.h"
#include "common/localization/ItemNameLocalizer.h"
#include "common/maps/OwnShip.h"
#include "common/windows/TooltipUI.h"
#include "engine/Scene.h"
#include "game/economy/EquipmentSetup.h"
#include "game/hud/HotbarPanelUI.h"
#include "game/hud/TopBarDrawers.h"

namespace {

constexpr int32_t kRoles = 4;

std::string SlotName(int32_t slot) {
  return slot == 0   ? HudUi::L("PvE / Av", "PvE / Hunting")
         : slot == 1 ? "PvP"
                     : HudUi::L("Özel Düzen", "Custom Setup");
}

std::string RoleName(int32_t role) {
  switch (role) {
    case 1:
      return "PvP";
    case 2:
      return HudUi::L("Menzil", "Range");
    case 3:
      return HudUi::L("Üretim", "Crafting");
    default:
      return HudUi::L("Av", "Hunting");
  }
}

int64_t CountOf(const std::vector<EquipmentCount>& entries) {
  int64_t count = 0;
  for (const EquipmentCount& entry : entries) count += std::max(0, entry.count);
  return count;
}

std::optional<EquipmentSetup> SetupIn(const PlayerEquipmentLoadoutOnline* own, int32_t slot) {
  return own && slot < static_cast<int32_t>(own->profiles.Size())
             ? PlayerEquipmentLoadoutOnline::TryRead(own->profiles[slot])
             : std::nullopt;
}

template <auto Command>
void Order(int32_t slot) {
  if (auto* own = OfOwnShip<PlayerEquipmentLoadoutOnline>()) own->ToServer<Command>(slot);
}

}  // namespace

EquipmentLoadoutWindow& EquipmentLoadoutWindow::AddTo(Scene& scene) {
  auto& window = scene.Add("EquipmentLoadoutWindow").Add<EquipmentLoadoutWindow>();
  TopBarDrawers::Offer("EquipmentLoadoutButton", {window, [&window] { window.Toggle(); }});
  return window;
}

std::string EquipmentLoadoutWindow::SummaryOf(const EquipmentSetup& setup) {
  const auto nameOf = [](const auto* definition, std::string none) {
    return definition ? ItemNameLocalizer::LocalizeName(definition->displayName) : std::move(none);
  };
  std::string text =
      Format(HudUi::L("{0} top · {1} yelken · {2} korsan", "{0} cannons · {1} sails · {2} pirates"),
             CountOf(setup.cannons), CountOf(setup.sails), CountOf(setup.pirates));
  if (setup.version >= 2) {
    text +=
        "\n" +
        nameOf(AmmoDatabase::GetAmmo(setup.ammoId), HudUi::L("Gülle seçimi yok", "No ammo selection")) +
        " · " +
        nameOf(HarpoonDatabase::Get(setup.harpoonId), HudUi::L("Zıpkın seçimi yok", "No harpoon selection"));
  }
  if (setup.hasTrophyLayout)
    text += "\n" + Format(HudUi::L("{0} kupa yerleşimi", "{0} trophies placed"), setup.trophies.size());
  return text;
}

void EquipmentLoadoutWindow::BuildContent(UiRect& body) {
  Note(body,
       HudUi::L("Top, yelken, korsan, gülle/zıpkın seçimi ve kupa rafı yerleşimini sakla. Kaydet yuvanın "
                "üzerine yazar. Eksik ekipman veya tükenmiş mühimmatta hiçbir parça değişmez. Savaş "
                "sırasında kullanılamaz.",
                "Saves your cannons, sails, pirates, ammo and harpoon choice and trophy shelf. Save "
                "overwrites the slot. If equipment is missing or ammo is used up, nothing changes. Not "
                "available in battle."),
       6, 44);
  for (int32_t slot = 0; slot < PlayerEquipmentLoadoutOnline::SlotCount; ++slot)
    cards_[slot] = BuildCard(body, slot);
}

EquipmentLoadoutWindow::Card EquipmentLoadoutWindow::BuildCard(UiRect& body, int32_t slot) {
  constexpr float kTop = 60, kHeight = 162, kGap = 8;
  constexpr size_t kLongestName = 24;
  UiRect& panel = Panel("Setup", body, "card").rect();
  Box(panel, 0, kTop + (kHeight + kGap) * static_cast<float>(slot), 0, kHeight);

  UiTextField& name = UiTextField::Add(panel, "SetupName");
  UiKit::StyleInput(&name);
  Box(name.rect(), 14, 12, 270, 36);
  name.limit = kLongestName;
  name.placeholder->text = SlotName(slot);
  name.label->style.size = name.placeholder->style.size = 16;
  UiButton& role = UiKit::Btn("Role", panel, RoleName(0), UiKit::Variant::Normal,
                              {*this, [this, slot] { Customize(slot, 1); }});
  Box(role.rect(), 294, 12, 130, 36);
  role.object().Add<ItemTooltipTrigger>().SetContent(
      HudUi::L("Amaç", "Purpose"),
      HudUi::L("Bu düzen ne için? Buradan değiştir.", "What is this setup for? Change it here."));
  UiButton& rename = UiKit::Btn("Rename", panel, HudUi::L("Adı Kaydet", "Save Name"), UiKit::Variant::Normal,
                                {*this, [this, slot] { Customize(slot, 0); }});
  Box(rename.rect(), 434, 12, 150, 36);

  UiLabel& summary = Label("Summary", panel, "", 15, UiKit::Text, {TextSide::Left, TextHeight::Top});
  Box(summary.rect(), 16, 62, -260, 90);
  summary.isPointerTarget = true;
  summary.object().Add<ItemTooltipTrigger>();

  const auto order = [&](const char* text, std::string label, UiKit::Variant variant, float up,
                         std::function<void()> act) {
    UiButton& button = UiKit::Btn(text, panel, std::move(label), variant, {*this, std::move(act)}, 16);
    button.rect().Put({1, 0.5f}, {1, 0.5f}, {-14, up}, {220, 48});
    return Ref<UiButton>(button);
  };
  Card card{
      .summary = summary, .name = name, .role = role, .rename = rename, .save = {}, .apply = {}, .shown = {}};
  card.apply = order("Apply", HudUi::L("Uygula", "Apply"), UiKit::Variant::Success, 29,
                     [slot] { Order<&PlayerEquipmentLoadoutOnline::CmdApply>(slot); });
  card.save = order("Save", HudUi::L("Kaydet", "Save"), UiKit::Variant::Primary, -29,
                    [slot] { Order<&PlayerEquipmentLoadoutOnline::CmdSave>(slot); });
  return card;
}

void EquipmentLoadoutWindow::Customize(int32_t slot, int32_t roleStep) {
  auto* own = OfOwnShip<PlayerEquipmentLoadoutOnline>();
  if (const auto setup = SetupIn(own, slot)) {
    own->ToServer<&PlayerEquipmentLoadoutOnline::CmdCustomize>(slot, cards_[slot].name->text(),
                                                               (setup->role + roleStep) % kRoles);
  }
}

void EquipmentLoadoutWindow::ShowNow() {
  const auto* own = OfOwnShip<PlayerEquipmentLoadoutOnline>();
  const bool isReady = own && own->profiles.Size() == PlayerEquipmentLoadoutOnline::SlotCount;
  const std::string hotbar =
      "\n" + HudUi::L("Hızlı erişim çubuğu bu cihazda kayıtlı", "Hotbar saved on this device");
  for (int32_t slot = 0; slot < PlayerEquipmentLoadoutOnline::SlotCount; ++slot) {
    Card& card = cards_[slot];
    const auto setup = SetupIn(own, slot);
    card.save->isInteractable = isReady;
    for (UiControl* control :
         {static_cast<UiControl*>(card.name.Get()), static_cast<UiControl*>(card.role.Get()),
          static_cast<UiControl*>(card.rename.Get()), static_cast<UiControl*>(card.apply.Get())})
      control->isInteractable = setup.has_value();
    // What the player is writing stays.
    if (isReady && card.shown != own->profiles[slot]) {
      card.shown = own->profiles[slot];
      if (!card.name->HasKeyboard()) card.name->SetSilently(setup ? setup->displayName : "");
      card.role->object().GetBelow<UiLabel>()->text = RoleName(setup ? setup->role : 0);
    }
    card.summary->text = setup ? SummaryOf(*setup) + (HotbarPanelUI::HasLoadoutSnapshot(slot) ? hotbar : "")
                         : isReady ? HudUi::L("Boş yuva — ekipmanını kuşanıp Kaydet'e bas.",
                                              "Empty — equip your gear, then Save.")
                                   : HudUi::L("Oyuncu verileri bekleniyor…", "Waiting for player data…");
    card.summary->color = setup ? UiKit::Text : UiKit::Sub;
    card.summary->object().Get<ItemTooltipTrigger>()->SetContent(SlotName(slot),
                                                                 setup ? card.summary->text : "");
  }
}
