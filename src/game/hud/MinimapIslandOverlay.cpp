#include "game/hud/MinimapIslandOverlay.h"

#include <algorithm>

#include "common/maps/OnlineSeaMap.h"
#include "common/windows/HudElements.h"
#include "engine/Scene.h"
#include "render/SpriteRenderer.h"
#include "ui/UiImage.h"

void MinimapIslandOverlay::OnFrame() {
  const OnlineSeaMap* sea = OnlineSeaMap::Instance();
  if (!sea || sea->MapBounds() == shown_) return;
  shown_ = sea->MapBounds();
  ShowIslands();
}

void MinimapIslandOverlay::ShowIslands() {
  object().DestroyChildren();
  std::vector<const SpriteRenderer*> islands;
  for (const SpriteRenderer* sprite : scene().All<SpriteRenderer>()) {
    if (sprite->object().layer() == Scene::LayerByName("Island") && sprite->Bounds().Overlaps(shown_))
      islands.push_back(sprite);
  }
  std::ranges::stable_sort(islands, {}, [](const SpriteRenderer* island) { return island->sortingOrder; });
  const Vec2 perUnit = {1 / shown_.Width(), 1 / shown_.Height()};
  for (const SpriteRenderer* island : islands) {
    const Rect bounds = island->Bounds();
    UiImage& image = HudUi::Img(island->object().name(), *Sibling<UiRect>(), "", island->color);
    image.sprite = island->sprite;
    image.rect().anchorMin = (bounds.min - shown_.min) * perUnit;
    image.rect().anchorMax = (bounds.max - shown_.min) * perUnit;
    image.rect().sizeDelta = {};
  }
}
