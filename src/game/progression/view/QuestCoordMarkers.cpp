#include "game/progression/view/QuestCoordMarkers.h"

#include <cmath>

#include "base/Text.h"
#include "common/content/QuestDefinition.h"
#include "common/maps/OwnShip.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/sea/ships/ShipFxSprites.h"
#include "render/SpriteRenderer.h"

namespace {

constexpr int kGroundOrder = 3, kSignOrder = 60;
constexpr float kRing = 4, kSign = 1.6f, kHeight = 1.5f;
constexpr Color kColor = Color::Hex(0xFFD27A);

// Those still to be reached on the ship's own map.
std::string OpenPlaces(const PlayerQuestOnline& quests) {
  std::string places;
  for (const QuestGoal* goal : quests.OpenGoals()) {
    if (goal->goalType == QuestGoalType::ReachCoord && quests.PlaceOf(goal->targetName))
      places += (places.empty() ? "" : ";") + goal->targetName;
  }
  return places;
}

}  // namespace

void QuestCoordMarkers::OnFrame() {
  const auto* quests = OfOwnShip<PlayerQuestOnline>();
  const std::string places = quests ? OpenPlaces(*quests) : "";
  if (places != shown_) Rebuild(places);
  if (places.empty()) return;
  const auto time = static_cast<float>(std::fmod(Clock::Current().GameTime(), 1000));
  const float ring = 1 + 0.06f * std::sin(time * 3), lift = kHeight + 0.15f * std::sin(time * 2);
  for (const Ref<Object>& mark : marks_) {
    mark->FindBelow("Ring")->SetLocalScale({ring, ring});
    mark->FindBelow("Sign")->SetLocalPosition({0, lift});
  }
}

void QuestCoordMarkers::Rebuild(const std::string& places) {
  shown_ = places;
  for (const Ref<Object>& mark : marks_) mark->Destroy();
  marks_.clear();
  for (const std::string_view place : Split(places, ';')) {
    if (place.empty()) continue;
    marks_.emplace_back(scene().Build("QuestMark", [&](Object& mark) {
      mark.SetPosition(*OfOwnShip<PlayerQuestOnline>()->PlaceOf(place));
      mark.Build("Ring", [](Object& ring) {
        ring.SetLayer(Scene::LayerByName("IsoGround"));
        auto& picture = ring.Add<SpriteRenderer>(ShipFxSprites::RingOuter(), kGroundOrder);
        picture.size = Vec2{kRing, kRing};
        picture.color = kColor;
      });
      mark.Build("Sign", [](Object& sign) {
        auto& picture = sign.Add<SpriteRenderer>(Sprites::Load("Icons/quest_travel"), kSignOrder);
        picture.size = Vec2{kSign, kSign};
      });
    }));
  }
}
