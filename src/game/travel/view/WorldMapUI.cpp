#include "game/travel/view/WorldMapUI.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "common/content/Catalogue.h"
#include "common/localization/HudUi.h"
#include "common/maps/MapCharts.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "common/maps/OwnShip.h"
#include "common/windows/HudElements.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "game/hud/MinimapController.h"
#include "game/islands/IslandManager.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/travel/view/WorldMapRestyle.h"
#include "net/Network.h"

namespace {

Rect CellOf(int32_t mapNumber, int32_t mapLayer) {
  const MapGridLayout::GridCell at = MapGridLayout::MapToGrid(mapNumber, mapLayer);
  return WorldMapRestyle::Cell(at.row, at.col);
}

}  // namespace

WorldMapUI& WorldMapUI::AddTo(UiRect& hud) {
  auto& window = hud.object().AddChild("WorldMap").Add<WorldMapUI>();
  MinimapController::AddCornerButton({1, -1}, "MapButton", "Icons/icon_map",
                                     HudUi::L("Dünya Haritası", "World Map"),
                                     {window, [&window] { window.Toggle(); }});
  PlayerLevelOnline::OwnLevelChanged().Subscribe(window, [&window] { window.UpdateLevelOverlays(); });
  IslandManager::OwnersChanged().Subscribe(window, [&window] { window.RefreshOwnerTags(); });
  return window;
}

void WorldMapUI::BuildContent(UiRect& body) {
  WorldMapRestyle::Apply(body);
  overlays_ = UiRect::Add(body, "Overlays").Stretch();
  tagRoot_ = UiRect::Add(body, "OwnerTags").Stretch();
  UiImage& icon = HudUi::Img("PlayerIcon", body, "Combat/portrait_ring", {0.98f, 0.84f, 0.5f, 1});
  icon.rect().sizeDelta = {24, 24};
  HudUi::Img("Glow", icon.rect(), "Combat/soft_circle", {1, 0.8f, 0.4f, 0.55f}).rect().sizeDelta = {38, 38};
  HudUi::Img("Dot", icon.rect(), "Combat/soft_circle", {1, 0.96f, 0.82f, 1}).rect().sizeDelta = {9, 9};
  icon.object().Add<WorldMapPulse>();
  playerIcon_ = icon.rect();
}

void WorldMapUI::OnOpened() {
  UpdatePlayerIcon();
  UpdateLevelOverlays();
  RefreshOwnerTags();
}

// The hunt map and the bonus maps are not on the chart.
void WorldMapUI::UpdatePlayerIcon() {
  const auto* ship = OfOwnShip<MapLocationOnline>();
  const bool isOnChart = ship && MapRulesOnline::IsSeaMap(ship->mapNumber, ship->mapLayer);
  playerIcon_->object().SetActive(isOnChart);
  if (!isOnChart) return;
  playerIcon_->anchorMin = playerIcon_->anchorMax = CellOf(ship->mapNumber, ship->mapLayer).Center();
  playerIcon_->anchoredPosition = {0, 22};
}

void WorldMapUI::UpdateLevelOverlays() {
  if (!overlays_) return;
  Clear(*overlays_);
  const auto* level = OfOwnShip<PlayerLevelOnline>();
  if (!level) return;
  for (int32_t map = 1; map <= MapRulesOnline::SeaMapLast; ++map) {
    if (level->CanAccessMap(map)) continue;
    for (int32_t layer = 1; layer <= MapRulesOnline::SeaMapLayers; ++layer) {
      UiImage& shade = HudUi::Img(Format("Overlay_{0}_{1}", map, layer), *overlays_, {}, {0, 0, 0, 0.6f});
      WorldMapRestyle::Place(shade.rect(), CellOf(map, layer), 1.5f);
      UiLabel& needed =
          HudUi::Txt("Needed", shade.rect(),
                     Format(HudUi::L("Seviye {0}+", "Level {0}+"), PlayerLevelOnline::GetRequiredLevel(map)),
                     14, UiKit::Sub, {TextSide::Center, TextHeight::Top});
      needed.style.minSize = 9;
      needed.rect().Stretch(4, 0, 4, 8);
    }
  }
}

void WorldMapUI::RefreshOwnerTags() {
  const auto* islands = IslandManager::Instance();
  if (!tagRoot_ || !islands) return;
  Clear(*tagRoot_);
  for (const auto& [islandId, owner] : islands->islandOwners) {
    const IslandPlacement* island = ContentOf<Catalogue<IslandPlacement>>().Find(islandId);
    if (owner.guildId < 1 || !island) continue;
    const Rect cell = CellOf(island->mapNumber, island->mapLayer);
    UiLabel& label = HudUi::Txt("OwnerTag", *tagRoot_, owner.guildTag, 14, {0.7f, 0.85f, 1, 1},
                                {TextSide::Center, TextHeight::Middle});
    label.style.readsTags = false;
    const float height = cell.Center().y - 0.28f * cell.Size().y;
    label.rect().anchorMin = {cell.min.x, height};
    label.rect().anchorMax = {cell.max.x, height};
    label.rect().sizeDelta = {-8, 20};
  }
}

void WorldMapPulse::OnFrame() {
  const double now = Clock::Current().UnscaledTime();
  const float scale = 0.85f + 0.35f * (0.5f + 0.5f * static_cast<float>(std::sin(4 * now)));
  glow_->SetLocalScale({scale, scale});
}
