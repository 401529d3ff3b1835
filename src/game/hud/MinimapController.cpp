#include "game/hud/MinimapController.h"

#include <algorithm>

#include "common/maps/HarborZone.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OnlineSeaMap.h"
#include "common/maps/OwnShip.h"
#include "common/windows/HudElements.h"
#include "common/windows/TooltipUI.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/combat/Combatant.h"
#include "game/economy/GlitterPickupOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/hud/HudLayout.h"
#include "game/hud/MinimapIslandOverlay.h"
#include "game/hud/PlayerCoordinateUI.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/npc/PlayerBonusMapOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/QuestGuide.h"
#include "game/sea/SeaCameraController.h"
#include "net/Network.h"
#include "render/SpriteRenderer.h"
#include "ui/UiCanvas.h"
#include "ui/UiControl.h"

namespace {

constexpr Vec2 kMiddle = {0.5f, 0.5f}, kPanelSize = {250, 262}, kDotSize = {7, 7}, kCaptainSize = {11, 11},
               kRenownedSize = {14, 14}, kGoalSize = {17, 17};
constexpr float kSmallestView = 12, kTitleY = 113;
constexpr double kScanInterval = 0.35;
constexpr Color kNoSea = {0.09f, 0.25f, 0.38f, 1};
constexpr Color kOwnShip = {0, 1, 0, 1}, kOtherCaptain = {1, 0, 0, 1}, kNpc = {1, 0.55f, 0, 1},
                kMonster = {0.9f, 0.6f, 1, 1}, kGlitter = QuestGuide::GlitterColor;

const MapLocationOnline* OwnLocation() {
  const NetworkIdentity* ship = Network::Current().localPlayer();
  return ship ? ship->object().Get<MapLocationOnline>() : nullptr;
}

Color DotColor(Combatant& fighter) {
  const auto* npc = CastComponent<NpcIdentityOnline>(&fighter);
  if (fighter.kind() == Combatant::Kind::SeaMonster || (npc && npc->IsMonster()))
    return kMonster;  // hunters look for them
  if (fighter.kind() != Combatant::Kind::CaptainsShip) return kNpc;
  return &fighter.identity() == Network::Current().localPlayer() ? kOwnShip : kOtherCaptain;
}

// Four edges inside the rectangle, which reaches `out` over the parent's.
void AddBorder(UiRect& parent, std::string name, Color color, float thickness, float out) {
  UiRect& border = UiRect::Add(parent, std::move(name)).Stretch(-out, -out, -out, -out);
  const auto edge = [&](Vec2 from, Vec2 to) {
    UiRect& line = HudUi::Img("Edge", border, "", color).rect();
    line.anchorMin = from;
    line.anchorMax = to;
    line.pivot = {from.x == to.x ? from.x : 0.5f, from.y == to.y ? from.y : 0.5f};
    line.anchoredPosition = {};
    line.sizeDelta = {from.x == to.x ? thickness : 0, from.y == to.y ? thickness : 0};
  };
  edge({0, 1}, {1, 1});
  edge({0, 0}, {1, 0});
  edge({0, 0}, {0, 1});
  edge({1, 0}, {1, 1});
}

UiLabel& AddTitleText(UiRect& panel, std::string name, std::string text, float x, Vec2 size, float fontSize,
                      Color color) {
  UiLabel& label = HudUi::Txt(std::move(name), panel, std::move(text), fontSize, color,
                              {TextSide::Center, TextHeight::Middle});
  label.rect().Put(kMiddle, kMiddle, {x, kTitleY}, size);
  label.style.minSize = 9;
  label.style.overflow = TextOverflow::Shown;
  return label;
}

}  // namespace

// ---- Building

MinimapController& MinimapController::AddTo(UiRect& hud) {
  UiRect& panel = HudUi::Img("MinimapPanel", hud, "minimap_frame2", {}, true, true).rect();
  panel.Put({1, 1}, {1, 1}, {-14, -96}, kPanelSize);  // below the top bar and the ping
  panel.object().Add<MovablePanel>("minimap", "Mini harita", "Minimap");
  UiRect& content = HudUi::Img("MinimapContent", panel, "", kNoSea, false, true).rect();
  content.Stretch(20, 20, 20, 40);
  content.object().Add<UiMask>();
  UiRect::Add(content, "IslandOverlay").Stretch().object().Add<MinimapIslandOverlay>();

  auto& map = content.object().Add<MinimapController>();
  UiRect& harbor = HudUi::Img("HarborMarker", content, "Icons/icon_anchor", {1.6f, 1.6f, 1.5f, 1}).rect();
  harbor.sizeDelta = {18, 18};
  map.harborMarker_ = harbor;
  UiRect& view = HudUi::Img("ViewRect", content, "", {1, 1, 1, 0.06f}).rect();
  AddBorder(view, "OutlineBlack", {0, 0, 0, 0.9f}, 3, 1.5f);
  AddBorder(view, "OutlineWhite", {1, 1, 1, 1}, 1.5f, 0);
  map.viewRect_ = view;
  map.dotLayer_ = UiRect::Add(content, "Dots").Stretch();
  map.dot_ = HudUi::Sprite("Combat/pip");
  map.captain_ = HudUi::Sprite("Combat/captain");
  map.goal_ = HudUi::Sprite("Combat/goal");
  map.BuildTitle(panel);
  PlayerCoordinateUI::AddTo(panel);
  return map;
}

void MinimapController::BuildTitle(UiRect& panel) {
  UiImage& plate = HudUi::Img("TitlePlate", panel, "title_plate", {}, true);
  plate.rect().Put(kMiddle, kMiddle, {0, kTitleY}, {196, 32});
  UiLabel& code = AddTitleText(panel, "MapCodeText", "1/1", -50, {76, 24}, 15, HudUi::Gold);
  code.style.font = Fonts::Load(Fonts::kTitles);
  code.style.characterSpacing = 1;
  mapCodeText_ = code;
  constexpr Color kQuiet = {0.75f, 0.82f, 0.92f, 1};
  AddTitleText(panel, "TitleX", "X", -4, {14, 22}, 13, kQuiet);
  AddTitleText(panel, "TitleY", "Y", 36, {14, 22}, 13, kQuiet);
  coordNumberText_ = AddTitleText(panel, "CoordNumberText", "", 14, {24, 24}, 14, HudUi::TextColor);
  coordLettersText_ = AddTitleText(panel, "CoordLettersText", "", 58, {32, 24}, 14, HudUi::TextColor);
}

UiButton* MinimapController::AddCornerButton(Vec2 corner, std::string name, std::string_view icon,
                                             std::string hint, OwnedCall onClick) {
  const auto* map = Scene::Current().First<MinimapController>(Object::Which::All);
  if (!map) return nullptr;
  UiButton& button = HudUi::Btn(std::move(name), *map->content().Parent(), "corner_button", {1, 1, 1, 1},
                                std::move(onClick));
  button.rect().Put(kMiddle, kMiddle, corner * Vec2{109, 115}, {44, 44});
  HudUi::Img("Icon", button.rect(), icon, {}).rect().sizeDelta = {24, 24};
  button.object().Add<ItemTooltipTrigger>().SetContent(std::move(hint), "");
  return &button;
}

// ---- Places

Vec2 MinimapController::WorldToMinimapLocal(Vec2 world) const {
  return (bounds_.Clamp(world) - bounds_.Center()) * scale_;
}

Vec2 MinimapController::MinimapLocalToWorld(Vec2 local) const {
  return bounds_.Clamp(bounds_.Center() + Vec2{local.x / scale_.x, local.y / scale_.y});
}

Vec2 MinimapController::ClampViewRect(Vec2 middle) const {
  return Rect::FromCenter({}, content().Size() - viewRect_->sizeDelta).Clamp(middle);
}

void MinimapController::MoveCameraTo(Vec2 pixel) {
  Camera* camera = Camera::Main();
  if (!camera || bounds_.Width() <= 0) return;
  const Vec2 middle = ClampViewRect(content().FromScreen(pixel) - content().Area().Center());
  viewRect_->anchoredPosition = middle;
  camera->object().SetPosition({MinimapLocalToWorld(middle), camera->object().position().z});
  if (auto* control = camera->object().Get<SeaCameraController>()) control->SetFollowPlayer(false);
}

// ---- Each frame

void MinimapController::OnAfterFrame() {
  const OnlineSeaMap* sea = OnlineSeaMap::Instance();
  if (!sea) return;
  bounds_ = sea->MapBounds();
  scale_ = {content().Size().x / bounds_.Width(), content().Size().y / bounds_.Height()};
  const double now = Clock::Current().UnscaledTime();
  if (now >= nextScan_) {
    nextScan_ = now + kScanInterval;
    Scan();
  }
  UpdateDots();
  UpdateViewRect();
  UpdateTexts();
  UpdateHarborMarker();
  UpdateBackground();
}

void MinimapController::Scan() {
  tracked_.clear();
  places_.clear();
  const auto* quests = OfOwnShip<PlayerQuestOnline>();
  const auto marks = QuestGuide::MarksOf(quests ? quests->OpenGoals() : QuestGuide::Goals());
  for (const auto& [goal, color] : marks) {
    if (const auto place = quests->PlaceOf(goal->targetName)) places_.emplace_back(*place, color);
  }
  const bool wantsGlitter = std::ranges::any_of(
      marks, [](const auto& mark) { return mark.goal->goalType == QuestGoalType::CollectGlitter; });
  for (const GlitterPickupOnline* glitter : scene().All<GlitterPickupOnline>())
    tracked_.push_back({glitter->Sibling<MapLocationOnline>(), nullptr, kGlitter, wantsGlitter});
  for (Combatant* fighter : scene().All<Combatant>()) {
    const auto mark = std::ranges::find_if(
        marks, [&](const auto& each) { return QuestGuide::Wants(*each.goal, *fighter); });
    const bool isGoal = mark != marks.end();
    const auto* enemy = CastComponent<Enemy>(fighter);
    tracked_.push_back({fighter->Sibling<MapLocationOnline>(), fighter,
                        isGoal ? mark->color : DotColor(*fighter), isGoal, enemy && enemy->IsRenowned()});
  }
  std::erase_if(tracked_, [](const Tracked& one) { return !one.location; });
  // What one looks for lies over the others, and the own dot on top.
  std::ranges::stable_sort(tracked_, {}, [](const Tracked& one) {
    return one.color == kOwnShip ? 2 : one.isGoal || one.isRenowned ? 1 : 0;
  });
}

bool MinimapController::Tracked::IsShownOn(const MapLocationOnline* map) const {
  if (!location || !location->object().IsActive() || (map && !location->IsSameMap(map))) return false;
  if (color == kGlitter) return true;
  return fighter && fighter->currentHp > 0 && !PlayerStealthOnline::IsHidden(fighter->object());
}

void MinimapController::UpdateDots() {
  const MapLocationOnline* own = OwnLocation();
  size_t count = 0;
  const auto show = [&](Vec2 place, Color color, const SpritePtr& mark, Vec2 size) {
    if (count == dots_.size()) dots_.emplace_back(HudUi::Img("Dot", *dotLayer_, "", {}));
    UiImage& dot = *dots_[count++];
    dot.color = color;
    dot.sprite = mark;
    const Rect inside = Rect::FromCenter({}, content().Size() - size);  // seen whole at the map's edge
    dot.rect().sizeDelta = size;
    dot.rect().anchoredPosition = inside.Clamp(WorldToMinimapLocal(place));
    dot.object().SetActive(true);
  };
  for (const auto& [place, color] : places_) show(place, color, goal_, kGoalSize);
  for (const Tracked& one : tracked_) {
    if (!one.IsShownOn(own)) continue;
    const Vec2 place = one.location->object().position().Flat();
    if (one.isGoal)
      show(place, one.color, goal_, kGoalSize);
    else if (one.color == kOtherCaptain)  // of another shape too: many players can't tell red from orange
      show(place, one.color, captain_, kCaptainSize);
    else
      show(place, one.color, dot_, one.isRenowned ? kRenownedSize : kDotSize);
  }
  for (; count < dots_.size(); ++count) dots_[count]->object().SetActive(false);
}

void MinimapController::UpdateViewRect() {
  const Camera* camera = Camera::Main();
  if (!camera) return;
  const Rect seen = camera->SeenGround();
  viewRect_->sizeDelta = Rect{{kSmallestView, kSmallestView}, content().Size()}.Clamp(seen.Size() * scale_);
  viewRect_->anchoredPosition = ClampViewRect(WorldToMinimapLocal(seen.Center()));
}

void MinimapController::UpdateTexts() {
  const MapLocationOnline* own = OwnLocation();
  if (!own) return;
  mapCodeText_->text = PlayerBonusMapOnline::MapTitle(own->MapCode());
  const std::string place = OnlineSeaMap::Instance()->GetCoordText(own->object().position().Flat());
  const size_t slash = place.find('/');
  coordNumberText_->text = place.substr(0, slash);
  coordLettersText_->text = place.substr(slash + 1);
}

void MinimapController::UpdateHarborMarker() {
  const MapLocationOnline* own = OwnLocation();
  const std::optional<Vec2> harbor = HarborZone::TryGetPoint();
  const bool isHere = own && harbor && own->IsOn(HarborZone::MapNumber, HarborZone::MapLayer);
  harborMarker_->object().SetActive(isHere);
  if (isHere) harborMarker_->anchoredPosition = WorldToMinimapLocal(*harbor);
}

// The water of the map that the captain is on.
void MinimapController::UpdateBackground() {
  const auto* sea = OnlineSeaMap::Instance()->object().Get<SpriteRenderer>();
  auto& ground = *Sibling<UiImage>();
  ground.sprite = sea ? sea->sprite : nullptr;
  ground.color = ground.sprite ? sea->color : kNoSea;
}
