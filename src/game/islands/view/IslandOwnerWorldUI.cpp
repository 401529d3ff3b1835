#include "game/islands/view/IslandOwnerWorldUI.h"

#include <algorithm>

#include "common/content/Catalogue.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/MapCharts.h"
#include "common/maps/MapGridLayout.h"
#include "engine/Scene.h"
#include "game/islands/IslandManager.h"
#include "game/sea/SeaPointer.h"
#include "game/sea/plates/Nameplate.h"
#include "game/social/PlayerGuildOnline.h"
#include "game/social/view/GuildTagColor.h"
#include "render/Camera.h"
#include "render/WorldText.h"

void IslandOwnerWorldUI::AddAllTo(Scene& sea) {
  for (const IslandPlacement& island : ContentOf<Catalogue<IslandPlacement>>()) {
    sea.Build("IslandOwner", [&](Object& label) {
      const Vec2 corner = MapGridLayout::Instance()->GetMapBounds(island.mapNumber, island.mapLayer).min;
      label.SetPosition(corner + island.at);
      label.Add<WorldText>();
      label.Add<IslandOwnerWorldUI>().islandId_ = island.islandId;
    });
  }
}

void IslandOwnerWorldUI::OnCreate() {
  constexpr int kOrder = 99;  // under the names of ships
  constexpr float kSize = 0.9f;
  tag_ = Sibling<WorldText>();
  tag_->sortingOrder = kOrder;
  tag_->style.size = kSize;
  tag_->style.bold = true;
  tag_->style.readsTags = false;  // players write them
  tag_->paint.outlineWidth = kSize * 0.1f;
  IslandManager::OwnersChanged().Subscribe(*this, [this] { Refresh(); });
  PlayerGuildOnline::OwnGuildChanged().Subscribe(*this, [this] { Refresh(); });
}

void IslandOwnerWorldUI::Refresh() {
  const auto* islands = IslandManager::Instance();
  const IslandOwner* owner = islands ? islands->islandOwners.Find(islandId_) : nullptr;
  const bool isOwned = owner && owner->guildId > 0 && !owner->guildTag.empty();
  tag_->text =
      isOwned ? "[" + owner->guildTag + "]" : LocalizationManager::L("ISLAND_TAG_OWNERLESS", "Sahipsiz");
  tag_->paint.color = isOwned ? GuildTagColor(owner->guildTag) : Color{0.85f, 0.88f, 0.9f, 0.9f};
}

bool IslandOwnerWorldUI::Covers(Vec2 pixel) const {
  constexpr float kRoom = 0.3f;  // round the letters
  const Camera& camera = *Camera::Main();
  const Vec2 place = object().position().Flat(),
             away = (pixel - camera.ToScreen(place)) / camera.PixelsPerUnit();
  return tag_->Bounds().Grown(kRoom).Contains(place + away);
}

int32_t IslandOwnerWorldUI::IslandAt(Vec2 pixel) {
  if (!Camera::Main()) return 0;
  const auto labels = Scene::Current().All<IslandOwnerWorldUI>();
  const auto found =
      std::ranges::find_if(labels, [pixel](const auto* label) { return label->Covers(pixel); });
  return found == labels.end() ? 0 : (*found)->islandId_;
}

void IslandOwnerWorldUI::OnAfterFrame() {
  const float scale = Nameplate::ScaleForView();
  if (object().localScale().x != scale) object().SetLocalScale({scale, scale});
  const SeaPointer& pointer = SeaPointer::Current();
  tag_->paint.outline = Camera::Main() && pointer.isOverSea && Covers(pointer.at)
                            ? Color{0.35f, 0.55f, 0.85f, 1}
                            : Color{0.02f, 0.04f, 0.08f, 0.9f};
}
