#include "game/economy/view/ShipDepotUI.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/content/CannonDefinition.h"
#include "common/content/Databases.h"
#include "common/content/PirateDefinition.h"
#include "common/content/SailDefinition.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "common/windows/HudElements.h"
#include "common/windows/KitLayer.h"
#include "common/windows/MobileControls.h"
#include "common/windows/RestsUntilAnswered.h"
#include "common/windows/TooltipUI.h"
#include "engine/Input.h"
#include "game/combat/ShipAttackPower.h"
#include "game/economy/MarketItemTexts.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerEquipmentLoadoutOnline.h"
#include "game/economy/PlayerPirateInventoryOnline.h"
#include "game/economy/PlayerShipInventoryOnline.h"
#include "game/hud/SlotIcon.h"
#include "ui/Interface.h"
#include "ui/UiSlider.h"
#include "ui/UiTextField.h"

namespace {

// What the three kinds of equipment are to the page.
struct View {
  EquipmentDepot* depot = nullptr;
  const EquipmentDepot::Counts *onBoard = nullptr, *stored = nullptr;
};

View ViewOf(int kind) {
  if (kind == 0) {
    if (auto* cannons = OfOwnShip<PlayerCannonInventoryOnline>())
      return {cannons, &cannons->equippedCannons, &cannons->depotCannons};
  } else if (kind == 1) {
    if (auto* sails = OfOwnShip<PlayerShipInventoryOnline>())
      return {sails, &sails->equippedSails, &sails->depotSails};
  } else if (auto* pirates = OfOwnShip<PlayerPirateInventoryOnline>()) {
    return {pirates, &pirates->equippedPirates, &pirates->depotPirates};
  }
  return {};
}

struct Looks {
  std::string name, icon, description;
};

Looks LooksOf(int kind, const std::string& id) {
  const auto of = [&id](const auto* definition) {
    return definition ? Looks{L(definition->nameKey, definition->displayName), definition->icon,
                              MarketItemTexts::Facts(*definition)}
                      : Looks{id, {}, {}};
  };
  return kind == 0   ? of(CannonDatabase::GetCannon(id))
         : kind == 1 ? of(SailDatabase::GetSail(id))
                     : of(PirateDatabase::GetPirate(id));
}

std::string StateOf(const View& view) {
  std::string state = std::to_string(static_cast<int>(HudUi::Lang()));
  for (const auto* counts : {view.onBoard, view.stored}) {
    for (const auto& [id, count] : *counts) state += Format("{0} {1} ", id, count);
    state += '|';
  }
  return state + std::to_string(view.depot->MostEquipped());
}

// At the left end, and the text beside it.
void AddIcon(UiRect& parent, std::string_view name, UiLabel& text) {
  UiImage& icon = HudUi::Img("Icon", parent, "Icons/" + std::string(name), {});
  icon.keepsAspect = true;
  icon.rect().Put({0, 0.5f}, {0, 0.5f}, {12, 0}, {24, 24});
  text.style.align.side = TextSide::Left;
  text.rect().Stretch(46, 0, 6, 0);
}

class OtherClick : public Component, public HandlesOtherClick {
 public:
  std::function<void()> call;
  void OnOtherClick() override {
    if (Sibling<UiButton>()->AcceptsInput()) call();
  }
};

}  // namespace

// ---- Structure

void ShipDepotUI::Build(UiRect& page, UiRect& window) {
  window_ = window;
  UiRect& card = UiKit::Img("Orders", page, "card").rect();
  KitWindow::Box(card, 0, 0, 250, 0);
  BuildOrders(card);
  depot_ = BuildSide(page, 258);
  RestsUntilAnswered::AddTo(*depot_.grid);
  board_ = BuildSide(page, 632);
  UiLabel& hint = UiKit::Txt("Hint", page, "", 14, UiKit::Sub, kCentred);
  hint.style.minSize = 10;
  hint_ = hint;
  hint.rect().anchorMin = {0, 0};
  hint.rect().anchorMax = {1, 0};
  hint.rect().SetOffsets({258, 0}, {0, 24});
  ShowKind(0);
}

void ShipDepotUI::BuildOrders(UiRect& card) {
  KitWindow::Section(card, "Kategori", "Category", 14, 10, -14);
  const std::pair<std::string, const char*> kinds[] = {{HudUi::L("Toplar", "Cannons"), "act_attack"},
                                                       {HudUi::L("Yelkenler", "Sails"), "icon_shippanel"},
                                                       {HudUi::L("Korsanlar", "Pirates"), "icon_user"}};
  for (int kind = 0; kind < 3; ++kind) {
    const auto& [name, icon] = kinds[kind];
    UiButton& tab = UiKit::Tab("Kind", card, name, {*this, [this, kind] { ShowKind(kind); }});
    KitWindow::Box(tab.rect(), 14, 36 + 44 * static_cast<float>(kind), -14, 38);
    AddIcon(tab.rect(), icon, *tab.object().GetBelow<UiLabel>(Object::Which::All));
    tabs_[static_cast<size_t>(kind)] = tab;
  }
  KitWindow::Section(card, "GEMİ GÜCÜ", "SHIP POWER", 14, 184, -14);
  constexpr const char* kPowerIcons[] = {"act_attack", "icon_recenter", "act_buff", "icon_shippanel"};
  for (size_t i = 0; i < power_.size(); ++i) {
    UiRect& well = UiKit::Img("Power", card, "well").rect();
    KitWindow::Box(well, 14, 210 + 50 * static_cast<float>(i), -14, 44);
    UiLabel& line = UiKit::Txt("Text", well, "", 14, UiKit::Text);
    line.style.minSize = 10;
    line.style.wraps = true;
    AddIcon(well, kPowerIcons[i], line);
    power_[i] = line;
  }
  KitWindow::Section(card, "HIZLI İŞLEMLER", "QUICK ACTIONS", 14, 450, -14);
  const auto order = [&](const char* name, std::string text, UiKit::Variant variant, float up,
                         std::function<void()> send) {
    UiButton& button = UiKit::Btn(name, card, std::move(text), variant, {*this, std::move(send)}, 16);
    button.rect().Put({0.5f, 0}, {0.5f, 0}, {0, up}, {222, 46});
  };
  order("EquipStrongest", HudUi::L("En güçlüleri tak", "Equip strongest"), UiKit::Variant::Primary, 68,
        [this] { EquipStrongest(); });
  order("UnequipAll", HudUi::L("Tümünü çıkar", "Unequip all"), UiKit::Variant::Normal, 14, [this] {
    if (EquipmentDepot* depot = ViewOf(kind_).depot) depot->ToServer<&EquipmentDepot::CmdUnequipAll>();
  });
}

// Free places of all kinds: who has bought cannons may still look at the sails. What he has chosen for the
// ship gives way only where he sees it.
void ShipDepotUI::EquipStrongest() {
  for (int kind = 0; kind < static_cast<int>(tabs_.size()); ++kind) {
    const View view = ViewOf(kind);
    if (!view.depot || view.stored->Size() == 0) continue;
    // The refusal tells why, once.
    if (PlayerEquipmentLoadoutOnline::IsFighting(view.depot->object()))
      return view.depot->ToServer<&EquipmentDepot::CmdEquipStrongest>();
    if (kind == kind_ && view.depot->HasStronger())
      view.depot->ToServer<&EquipmentDepot::CmdUnequipAll>();
    else if (view.depot->TotalEquipped() >= view.depot->MostEquipped())
      continue;
    view.depot->ToServer<&EquipmentDepot::CmdEquipStrongest>();
  }
}

ShipDepotUI::Side ShipDepotUI::BuildSide(UiRect& page, float x) {
  UiRect& well = UiKit::Img("Side", page, "well").rect();
  KitWindow::Box(well, x, 0, 366, -30);
  UiLabel& heading = UiKit::Txt("Heading", well, "", 15, UiKit::Title);
  heading.style.minSize = 10;
  KitWindow::Box(heading.rect(), 14, 8, -12, 26);
  UiScroll& scroll = UiKit::Scroll("Slots", well);
  scroll.rect().Stretch(8, 8, 6, 40);
  KitWindow::Cells(*scroll.content, 3, {104, 124});
  return {scroll.content, heading};
}

// ---- What it shows

void ShipDepotUI::ShowKind(int kind) {
  kind_ = kind;
  for (size_t i = 0; i < tabs_.size(); ++i) UiKit::Choose(tabs_[i].Get(), i == static_cast<size_t>(kind));
  shown_.clear();
  for (const Side* side : {&board_, &depot_}) KitWindow::StartAtTop(*side->grid);
  Refresh();
}

void ShipDepotUI::Refresh() {
  ShowPower();
  const View view = ViewOf(kind_);
  const auto isPressed = [](const Side& side) {
    return Interface::Current().IsPressing(side.grid->object());
  };
  if (!view.depot || StateOf(view) == shown_ || isPressed(board_) || isPressed(depot_)) return;
  shown_ = StateOf(view);
  depot_.heading->text = HudUi::L("DEPODA", "IN STORAGE");
  board_.heading->text = Format("{0}   {1} / {2}", HudUi::L("GEMİDE TAKILI", "EQUIPPED"),
                                Grouped(view.depot->TotalEquipped()), view.depot->MostEquipped());
  for (const bool isOnBoard : {true, false}) {
    UiRect& grid = *(isOnBoard ? board_ : depot_).grid;
    grid.object().DestroyChildren();
    for (const auto& [id, count] : isOnBoard ? *view.onBoard : *view.stored)
      AddSlot(grid, {id, count, isOnBoard});
  }
  const bool isHeldBack = view.depot->KeepsBackStronger();
  hint_->text = isHeldBack ? HudUi::L("Depoda daha güçlüsü var: en güçlüleri tak",
                                      "Stronger ones wait in storage: equip strongest")
                : MobileControls::Enabled()
                    ? HudUi::L("Dokun: bir tane taşı · Basılı tut: kaç tane olduğunu seç",
                               "Tap: move one · Hold: choose how many")
                    : HudUi::L("Tıkla: bir tane taşı · Sağ tıkla: kaç tane olduğunu seç",
                               "Click: move one · Right-click: choose how many");
  hint_->color = isHeldBack ? UiKit::Title : UiKit::Sub;
}

void ShipDepotUI::ShowPower() {
  const NetworkIdentity* ship = Network::Current().localPlayer();
  if (!ship) return;
  const ShipAttackPower power = ShipAttackPower::Compute(ship->object());
  const auto* movement = ship->object().Get<ShipMovement>();
  std::string damage = power.anyCannon ? ShipAttackPower::FormatDamage(power.damage) : "-";
  if (power.anyCannon && power.ammo)
    damage += Format(" <size=80%>({0})</size>", L(power.ammo->nameKey, power.ammo->displayName));
  const std::string texts[] = {
      Format(L("UI_ATTACK_POWER_LABEL", "Saldırı Gücü: {0}"), damage),
      Format(L("UI_CANNON_RANGE_LABEL", "Top Saldırı Menzil: {0}"), ShipAttackPower::FormatRange(power)),
      Format(L("UI_CANNON_SPEED_LABEL", "Top Saldırı Hızı: {0}"), ShipAttackPower::FormatReload(power)),
      Format(L("UI_SHIP_SPEED_LABEL", "Gemi hızı: {0}"),
             "+" + Decimal(movement ? std::max(0.0f, movement->TotalFlatSpeedBonus()) : 0))};
  for (size_t i = 0; i < power_.size(); ++i) power_[i]->text = texts[i];
}

void ShipDepotUI::AddSlot(UiRect& grid, const Stack& stack) {
  const Looks looks = LooksOf(kind_, stack.id);
  UiButton& slot =
      UiKit::Tab("Slot_" + stack.id, grid, "",
                 {*this, [this, stack] {
                    const Input& input = Input::Current();
                    Move(stack, input.IsControlHeld() ? stack.count : input.IsShiftHeld() ? 10 : 1);
                  }});
  UiKit::Set(slot.object().Get<UiImage>(), "card");
  slot.object().Add<OtherClick>().call = [this, stack] { AskAmount(stack); };
  slot.object().Add<ItemTooltipTrigger>().SetContent(looks.name, looks.description);
  UiRect& well = UiKit::Img("Well", slot.rect(), "well").rect();
  KitWindow::Box(well, 6, 6, -6, 84);
  UiImage& icon = UiKit::Img("Icon", well);
  icon.keepsAspect = true;
  icon.sprite = Sprites::Load(looks.icon);
  icon.rect().Stretch(5, 5, 5, 5);
  UiLabel& count =
      UiKit::Txt("Count", slot.rect(), SlotIcon::Compact(stack.count), 16, UiKit::Title, kCentred);
  count.style.bold = true;
  KitWindow::Box(count.rect(), 4, 94, -4, 24);
}

void ShipDepotUI::Move(const Stack& stack, int32_t amount) {
  EquipmentDepot* depot = ViewOf(kind_).depot;
  if (!depot) return;
  if (stack.isOnBoard)
    depot->ToServer<&EquipmentDepot::CmdUnequip>(stack.id, amount);
  else
    depot->ToServer<&EquipmentDepot::CmdEquip>(stack.id, amount);
}

// ---- How many?

void ShipDepotUI::AskAmount(const Stack& stack) {
  asked_ = stack;
  const Looks looks = LooksOf(kind_, stack.id);
  KitLayer& layer = KitLayer::Over(*window_, looks.name, {460, 300});
  layer_ = layer;
  UiRect& body = *layer.body;
  UiRect& well = UiKit::Img("Well", body, "well").rect();
  KitWindow::Box(well, 0, 6, 96, 96);
  UiLabel& share = UiKit::Txt("Share", body, "", 15, UiKit::Sub);
  KitWindow::Box(share.rect(), 112, 6, -4, 24);
  share_ = share;
  UiImage& icon = UiKit::Img("Icon", well);
  icon.keepsAspect = true;
  icon.sprite = Sprites::Load(looks.icon);
  icon.rect().Stretch(6, 6, 6, 6);

  const auto step = [&](const char* name, std::string sign, float x, float width, auto amount) {
    UiButton& button = UiKit::Btn(name, body, std::move(sign), UiKit::Variant::Normal,
                                  {*this, [this, amount] { SetAmount(amount()); }}, 18);
    KitWindow::Box(button.rect(), x, 34, width, 40);
  };
  step("AmountLess", "−", 112, 44, [this] { return Amount() - 1; });
  UiTextField& field = UiTextField::Add(body, "AmountField");
  UiKit::StyleInput(&field);
  field.isWholeNumber = true;
  field.limit = 9;
  field.label->style.size = 18;
  field.label->style.align = kCentred;
  KitWindow::Box(field.rect(), 162, 34, 110, 40);
  amount_ = field;
  step("AmountMore", "+", 278, 44, [this] { return Amount() + 1; });
  step("AmountMost", HudUi::L("Maks", "Max"), 328, 104, [this] { return asked_.count; });

  UiSlider& slider = UiSlider::Add(body, "AmountSlider");
  UiKit::StyleSlider(&slider);
  slider.least = 1;
  slider.most = static_cast<float>(std::max(1, stack.count));
  slider.isWhole = true;
  slider.isInteractable = stack.count > 1;
  KitWindow::Box(slider.rect(), 4, 122, -4, 22);
  slider_ = slider;
  slider.onChange.Subscribe(*this, [this](float value) { SetAmount(RoundHalfEven(value)); });
  field.onChange.Subscribe(*this, [this](const std::string&) { ShowAmount(); });
  field.onSubmit.Subscribe(*this, [this](const std::string&) { SetAmount(Amount()); });

  const auto act = [&](const char* name, std::string text, UiKit::Variant variant, Vec2 side, auto call) {
    UiKit::Btn(name, body, std::move(text), variant, {*this, call}, 17).rect().Put(side, side, {}, {206, 46});
  };
  if (!stack.isOnBoard)
    act("Discard", HudUi::L("Sil", "Delete"), UiKit::Variant::Danger, {0, 0}, [this] { AskDiscard(); });
  act("Move", HudUi::L("Taşı", "Move"), UiKit::Variant::Success, {1, 0}, [this] {
    Move(asked_, Amount());
    layer_->Close();
  });
  SetAmount(stack.count);
}

int32_t ShipDepotUI::Amount() const {
  return std::clamp(ParseInt(amount_->text()).value_or(1), 1, std::max(1, asked_.count));
}

void ShipDepotUI::SetAmount(int32_t amount) {
  amount = std::clamp(amount, 1, std::max(1, asked_.count));
  amount_->SetSilently(std::to_string(amount));
  ShowAmount();
  // What the player types next is another number, and no order to his ship.
  if (!MobileControls::Enabled()) amount_->Activate();
}

void ShipDepotUI::ShowAmount() {
  slider_->SetSilently(static_cast<float>(Amount()));
  share_->text = Format(HudUi::L("Adet: {0}", "Qty: {0}"), Grouped(Amount()) + " / " + Grouped(asked_.count));
}

void ShipDepotUI::AskDiscard() {
  const int32_t amount = Amount();
  layer_->Close();
  KitLayer::Ask(
      *window_, HudUi::L("Sil", "Delete"),
      Format(HudUi::L("<b>{0} adet {1}</b> depodan kalıcı olarak silinsin mi?\nBu işlem geri alınamaz.",
                      "Permanently delete <b>{0}x {1}</b> from the depot?\nThis cannot be undone."),
             Grouped(amount), LooksOf(kind_, asked_.id).name),
      HudUi::L("Evet, sil", "Yes, delete"), UiKit::Variant::Danger,
      {*this, [this, amount] {
         EquipmentDepot* depot = ViewOf(kind_).depot;
         if (!depot) return;
         depot->ToServer<&EquipmentDepot::CmdDiscard>(asked_.id, amount);
         depot_.grid->object().Get<RestsUntilAnswered>()->Begin();
       }});
}
