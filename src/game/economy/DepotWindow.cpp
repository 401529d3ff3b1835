/*
 * Shows one kind of equipment at a time in two lists, on board and in the depot, and sends the
 * captain's clicks to the server. The window changes no counts itself: it sends commands to the
 * EquipmentDepot of the own ship, and Tick notices when the lists there have changed. Refresh then
 * builds all rows anew. The chosen kind decides through ViewOf which module is read and which one
 * gets the commands.
 */
#include "game/economy/DepotWindow.h"

#include "base/Format.h"
#include "common/content/CannonDefinition.h"
#include "common/content/Databases.h"
#include "common/content/PirateDefinition.h"
#include "common/content/SailDefinition.h"
#include "common/localization/HudUi.h"
#include "common/localization/ItemNameLocalizer.h"
#include "engine/Input.h"
#include "engine/Scene.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerPirateInventoryOnline.h"
#include "game/economy/PlayerShipInventoryOnline.h"
#include "game/hud/OwnShip.h"
#include "game/hud/SlotIcon.h"
#include "game/hud/TopBarDrawers.h"

namespace {

// What the three kinds of equipment are to the window.
struct View {
  // The three pointers are set together, so a depot that is not null vouches for both lists. They
  // point into a module of the ship, so a View is fetched anew for each use and not kept.
  EquipmentDepot* depot = nullptr;
  const EquipmentDepot::Counts *onBoard = nullptr, *stored = nullptr;
};

// Kind 0 is cannons, 1 is sails and everything else pirates, in the order of the tabs. The View is
// empty when there is no such module to be had.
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
  std::string name, icon;
};

Looks LooksOf(int kind, const std::string& id) {
  // An id that the catalogue does not know is shown as it is, without an icon.
  const auto of = [&id](const auto* definition) {
    return definition ? Looks{ItemNameLocalizer::LocalizeName(definition->displayName), definition->icon}
                      : Looks{id, {}};
  };
  return kind == 0   ? of(CannonDatabase::GetCannon(id))
         : kind == 1 ? of(SailDatabase::GetSail(id))
                     : of(PirateDatabase::GetPirate(id));
}

// A text of all that the rows and headings depend on, so that one comparison finds a change. Two
// of "a" on board, one in the depot and at most 24 give "a 2 |a 1 |24"; the bars keep a stack that
// moves over from going unnoticed. The view must have a depot.
std::string StateOf(const View& view) {
  std::string state;
  for (const auto* counts : {view.onBoard, view.stored}) {
    for (const auto& [id, count] : *counts) state += Format("{0} {1} ", id, count);
    state += '|';
  }
  return state + std::to_string(view.depot->MostEquipped());
}

}  // namespace

DepotWindow& DepotWindow::AddTo(Scene& scene) {
  auto& window = scene.Add("DepotWindow").Add<DepotWindow>();
  TopBarDrawers::Offer("ShipPanelButton", {window, [&window] { window.Toggle(); }});
  return window;
}

void DepotWindow::BuildContent(UiRect& body) {
  const std::string names[] = {HudUi::L("Toplar", "Cannons"), HudUi::L("Yelkenler", "Sails"),
                               HudUi::L("Mürettebat", "Crew")};
  for (int i = 0; i < 3; ++i) {
    UiButton& tab =
        UiKit::Btn("Kind", body, names[i], UiKit::Variant::Normal, {*this, [this, i] { ShowKind(i); }});
    Box(tab.rect(), static_cast<float>(i) * 146, 0, 140, 36);
    tabs_.push_back(tab);
  }
  board_ = BuildSide(body, 0);
  depot_ = BuildSide(body, 0.5f);
  // Here x is 0 for the left corner and 1 for the right. The depot is looked up at the click, so
  // the button acts on the kind shown at that moment and does nothing without a depot.
  const auto order = [&](std::string text, UiKit::Variant variant, float x, auto send) {
    UiButton& button = UiKit::Btn("Order", body, std::move(text), variant,
                                  {*this, [this, send] {
                                     if (EquipmentDepot* depot = ViewOf(kind_).depot) send(*depot);
                                   }});
    button.rect().Put({x, 0}, {x, 0}, {0, 0}, {260, 42});
  };
  order(HudUi::L("Hepsini depoya al", "Take all off"), UiKit::Variant::Normal, 0,
        [](EquipmentDepot& depot) { depot.ToServer<&EquipmentDepot::CmdUnequipAll>(); });
  order(HudUi::L("En güçlüleri tak", "Equip the strongest"), UiKit::Variant::Success, 1,
        [](EquipmentDepot& depot) { depot.ToServer<&EquipmentDepot::CmdEquipStrongest>(); });
}

DepotWindow::Side DepotWindow::BuildSide(UiRect& body, float anchor) {
  UiRect& well = Panel("Side", body).rect();
  well.anchorMin = {anchor, 0};
  well.anchorMax = {anchor + 0.5f, 1};
  // The 52 at the bottom leave room for the orders, which are 42 high, and the 44 at the top for
  // the tabs, which are 36 high. The two wells keep 4 each from the middle, a gap of 8.
  well.SetOffsets({anchor > 0 ? 4.0f : 0.0f, 52}, {anchor > 0 ? 0.0f : -4.0f, -44});
  UiLabel& heading = UiKit::Txt("Heading", well, "", 14, UiKit::Title);
  heading.rect().Put({0, 1}, {0, 1}, {12, -8}, {360, 22});
  UiScroll& scroll = UiKit::Scroll("Rows", well);
  scroll.rect().Stretch(6, 6, 6, 34);
  Vertical(*scroll.content, 4);
  return {scroll.content, heading};
}

void DepotWindow::ShowKind(int kind) {
  // Set before Refresh, which reads it to choose the lists.
  kind_ = kind;
  for (size_t i = 0; i < tabs_.size(); ++i)
    UiKit::StyleButton(tabs_[i].Get(),
                       i == static_cast<size_t>(kind) ? UiKit::Variant::Primary : UiKit::Variant::Normal);
  Refresh();
}

void DepotWindow::Tick() {
  if (const View view = ViewOf(kind_); view.depot && StateOf(view) != shown_) Refresh();
}

void DepotWindow::Refresh() {
  const View view = ViewOf(kind_);
  // Without a depot the rows and shown_ stay as they were.
  if (!view.depot) return;
  // Remembered along with the rows, so that the next Tick compares with what they show and does
  // not build them again.
  shown_ = StateOf(view);
  board_.heading->text = Format("{0}  {1} / {2}", HudUi::L("Gemide", "On board"), view.depot->TotalEquipped(),
                                view.depot->MostEquipped());
  depot_.heading->text = HudUi::L("Depoda", "In the depot");
  for (const bool isOnBoard : {true, false}) {
    UiRect& list = *(isOnBoard ? board_ : depot_).list;
    Clear(list);
    for (const auto& [id, count] : isOnBoard ? *view.onBoard : *view.stored)
      AddRow(list, id, count, isOnBoard);
  }
}

void DepotWindow::AddRow(UiRect& list, const std::string& id, int32_t count, bool isOnBoard) {
  const Looks looks = LooksOf(kind_, id);
  UiRect& row = Row(list, 54);
  UiImage& icon = UiKit::Img("Icon", row);
  icon.rect().Put({0, 0.5f}, {0, 0.5f}, {8, 0}, {42, 42});
  icon.keepsAspect = true;
  icon.sprite = Sprites::Load(looks.icon);
  UiKit::Txt("Name", row, looks.name, 15, UiKit::Text).rect().Stretch(58, 4, 150, 4);
  UiKit::Txt("Count", row, "×" + SlotIcon::Grouped(count), 15, UiKit::Title,
             {TextSide::Right, TextHeight::Middle})
      .rect()
      .Stretch(200, 4, 116, 4);
  // The button keeps its own copies of the id and the count, because the entry they come from may
  // change or go before the click.
  UiButton& move =
      UiKit::Btn("Move", row, isOnBoard ? HudUi::L("Çıkar", "Take off") : HudUi::L("Tak", "Equip"),
                 isOnBoard ? UiKit::Variant::Normal : UiKit::Variant::Success,
                 {*this, [this, id, count, isOnBoard] { Move(id, count, isOnBoard); }}, 14);
  move.rect().Put({1, 0.5f}, {1, 0.5f}, {-8, 0}, {100, 36});
}

void DepotWindow::Move(const std::string& id, int32_t count, bool isOnBoard) {
  const Input& input = Input::Current();
  // Control wins over Shift. From a stack of 37 a click sends 1, with Shift 10, with Control 37.
  // Sending more than there is does no harm: of 4 left, Shift sends 10 and the server moves 4.
  const int32_t amount = input.IsControlHeld() ? count : input.IsShiftHeld() ? 10 : 1;
  EquipmentDepot& depot = *ViewOf(kind_).depot;
  if (isOnBoard)
    depot.ToServer<&EquipmentDepot::CmdUnequip>(id, amount);
  else
    depot.ToServer<&EquipmentDepot::CmdEquip>(id, amount);
}
