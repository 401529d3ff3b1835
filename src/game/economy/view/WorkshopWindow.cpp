#include "game/economy/view/WorkshopWindow.h"

#include "base/Format.h"
#include "common/content/CannonDefinition.h"
#include "common/content/Catalogue.h"
#include "common/content/Databases.h"
#include "common/content/WorkshopDefinition.h"
#include "common/localization/HudUi.h"
#include "common/localization/ItemNameLocalizer.h"
#include "common/maps/OwnShip.h"
#include "common/windows/RestsUntilAnswered.h"
#include "engine/Scene.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/economy/PlayerWorkshopOnline.h"
#include "game/economy/ShipStock.h"
#include "game/hud/TopBarDrawers.h"

namespace {

constexpr Color kReady = {0.55f, 0.87f, 0.60f, 1};

std::string CannonName(const std::string& id) {
  const CannonDefinition* cannon = CannonDatabase::GetCannon(id);
  return cannon ? ItemNameLocalizer::LocalizeName(cannon->displayName) : id;
}

void AddCannon(UiRect& parent, std::string name, const std::string& id, Vec2 place, float size) {
  UiImage& well = UiKit::Img(std::move(name), parent, "well");
  well.rect().Put({0, 0.5f}, {0, 0.5f}, place, {size, size});
  UiImage& icon = UiKit::Img("Icon", well.rect());
  icon.keepsAspect = true;
  icon.rect().Stretch(5, 5, 5, 5);
  if (const CannonDefinition* cannon = CannonDatabase::GetCannon(id))
    icon.sprite = Sprites::Load(cannon->icon);
}

}  // namespace

WorkshopWindow& WorkshopWindow::AddTo(Scene& scene) {
  auto& window = scene.Add("WorkshopWindow").Add<WorkshopWindow>();
  TopBarDrawers::Offer("WorkshopButton", {window, [&window] { window.Toggle(); }});
  return window;
}

std::string WorkshopWindow::CostText(const WorkshopRecipe& recipe, const PlayerWorkshopOnline* workshop) {
  const auto* wallet = workshop ? workshop->Sibling<PlayerWalletOnline>() : nullptr;
  const auto* cannons = workshop ? workshop->Sibling<PlayerCannonInventoryOnline>() : nullptr;
  const auto part = [](const std::string& text, bool isShort) {
    return isShort ? "<color=#FF8F70>" + text + "</color>" : text;
  };
  const auto material = [&](int32_t cost, int32_t owned, std::string_view turkish, std::string_view english) {
    return part(std::to_string(cost) + HudUi::L(turkish, english), workshop && owned < cost);
  };
  return part(Format("{0} × {1}", recipe.inputCount, CannonName(recipe.inputCannon)),
              cannons && ShipStock::CountOf(cannons->depotCannons, recipe.inputCannon) < recipe.inputCount) +
         " · " +
         part(Grouped(recipe.gold) + HudUi::L(" altın", " gold"), wallet && wallet->gold < recipe.gold) +
         "\n" + material(recipe.scrap, workshop ? workshop->scrap : 0, " metal · ", " metal · ") +
         material(recipe.wood, workshop ? workshop->wood : 0, " ahşap · ", " timber · ") +
         material(recipe.cloth, workshop ? workshop->cloth : 0, " bez", " cloth");
}

void WorkshopWindow::BuildContent(UiRect& body) {
  UiLabel& materials = Label("Materials", body, "", 19, UiKit::Title);
  Box(materials.rect(), 12, 4, -12, 30);
  materials_ = materials;
  Note(body,
       HudUi::L("NPC batır: metal · Canavar avla: ahşap · Pırıltı topla: bez. Üretim 1–2 PvE "
                "haritalarında savaş dışında yapılır. Sadece depodaki toplar tüketilir; yeni top "
                "depoya gider.",
                "Sink NPCs: metal · Hunt monsters: timber · Collect glitter: cloth. Crafting works on "
                "PvE maps 1–2, out of battle. Only cannons in the depot are used up; the new one goes "
                "to the depot."),
       40, 42);

  UiRect& area = Panel("RecipeArea", body).rect();
  Box(area, 0, 88, 0, 0);
  UiScroll& scroll = UiKit::Scroll("Recipes", area);
  scroll.rect().Stretch(6, 6, 6, 6);
  Vertical(*scroll.content, 8);
  cards_.clear();
  for (const WorkshopRecipe& recipe : ContentOf<Catalogue<WorkshopRecipe>>())
    cards_.push_back(BuildCard(*scroll.content, recipe));
}

WorkshopWindow::Card WorkshopWindow::BuildCard(UiRect& list, const WorkshopRecipe& recipe) {
  constexpr float kLeft = 216, kRight = -176;
  UiRect& card = Row(list, 134);
  AddCannon(card, "Input", recipe.inputCannon, {14, 0}, 66);
  Label("Arrow", card, "→", 24, UiKit::Title, {TextSide::Center, TextHeight::Glyphs})
      .rect()
      .Put({0, 0.5f}, {0.5f, 0.5f}, {95, 0}, {24, 30});
  AddCannon(card, "Output", recipe.outputCannon, {110, 0}, 92);
  Box(Label("Name", card,
            HudUi::L(recipe.title, recipe.titleEnglish) + " · " + HudUi::L("Seviye ", "Level ") +
                std::to_string(recipe.minimumLevel),
            18, UiKit::Title)
          .rect(),
      kLeft, 8, kRight, 26);
  UiLabel& stats = Label("Stats", card, "", 14, UiKit::Sub);
  if (const CannonDefinition* cannon = CannonDatabase::GetCannon(recipe.outputCannon))
    stats.text = Format(
        HudUi::L("Menzil {0} · Doldurma {1} sn · İsabet %{2}", "Range {0} · Reload {1}s · Accuracy {2}%"),
        Decimal(cannon->range), Decimal(cannon->reloadSeconds), cannon->hitChancePercent);
  Box(stats.rect(), kLeft, 36, kRight, 20);
  UiLabel& cost = Label("Cost", card, "", 15, UiKit::Text, {TextSide::Left, TextHeight::Top});
  cost.style.minSize = 11;
  Box(cost.rect(), kLeft, 60, kRight, 40);
  UiLabel& status = Label("Status", card, "", 14, UiKit::Sub);
  Box(status.rect(), kLeft, 104, kRight, 22);
  UiButton& craft = UiKit::Btn("Craft", card, HudUi::L("Üret", "Craft"), UiKit::Variant::Success,
                               {*this,
                                [id = recipe.id] {
                                  if (auto* workshop = OfOwnShip<PlayerWorkshopOnline>())
                                    workshop->ToServer<&PlayerWorkshopOnline::CmdCraft>(id);
                                }},
                               17);
  craft.rect().Put({1, 0.5f}, {1, 0.5f}, {-14, 0}, {148, 48});
  return {&recipe, cost, status, RestsUntilAnswered::On(craft)};
}

void WorkshopWindow::ShowNow() {
  const auto* workshop = OfOwnShip<PlayerWorkshopOnline>();
  materials_->text =
      workshop
          ? Format(HudUi::L("Metal: {0} · Ahşap: {1} · Bez: {2}", "Metal: {0} · Timber: {1} · Cloth: {2}"),
                   Grouped(workshop->scrap), Grouped(workshop->wood), Grouped(workshop->cloth))
          : HudUi::L("Oyuncu bekleniyor…", "Waiting for player…");
  for (const Card& card : cards_) {
    const std::string_view reason = workshop ? workshop->BlockReason(card.recipe) : "not_ready";
    card.cost->text = CostText(*card.recipe, workshop);
    card.status->text = PlayerWorkshopOnline::Reason(reason);
    card.status->color = reason == "ok" ? kReady : UiKit::Sub;
    card.craft->isInteractable = reason == "ok";
  }
}
