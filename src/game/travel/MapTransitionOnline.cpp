#include "game/travel/MapTransitionOnline.h"

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/content/LevelRequirements.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "common/maps/ShipMovement.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/TrailData.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/ServerNotice.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/QuestGuide.h"

namespace {

// Where along an edge a place lies, from 0 to 1.
float Share(float value, float from, float to) {
  return to > from ? std::clamp((value - from) / (to - from), 0.0f, 1.0f) : 0;
}

}  // namespace

void MapTransitionOnline::OnCreate() {
  location_ = Sibling<MapLocationOnline>();
}

std::optional<MapTransitionOnline::Exit> MapTransitionOnline::ExitAt(Vec2 place, float margin) const {
  const MapGridLayout* grid = MapGridLayout::Instance();
  if (!grid || Sibling<ShipMovement>()->IsHeld()) return std::nullopt;
  const Rect box = grid->GetMapBounds(location_->mapNumber, location_->mapLayer);
  const std::pair<bool, Vec2i> edges[] = {{place.x >= box.max.x - margin, {1, 0}},
                                          {place.x <= box.min.x + margin, {-1, 0}},
                                          {place.y >= box.max.y - margin, {0, 1}},
                                          {place.y <= box.min.y + margin, {0, -1}}};
  for (const auto& [isNear, way] : edges) {
    if (!isNear) continue;
    const auto map = grid->Neighbor(location_->mapNumber, location_->mapLayer, way.x, way.y);
    if (map) return Exit{way, *map};
  }
  return std::nullopt;
}

bool MapTransitionOnline::CanAccess(MapGridLayout::MapId map) const {
  const auto* level = Sibling<PlayerLevelOnline>();
  return !level || level->CanAccessMap(map.mapNumber);
}

bool MapTransitionOnline::WouldFlee(MapGridLayout::MapId map) const {
  return MapRulesOnline::IsPvpMap(location_->mapNumber, location_->mapLayer) &&
         MapRulesOnline::IsPveMap(map.mapNumber, map.mapLayer) && IsInActiveCombat();
}

std::string MapTransitionOnline::WhyNot(MapGridLayout::MapId map) const {
  if (!CanAccess(map))
    return L("MAP_TRANSITION_LEVEL_TOO_LOW", "Bu haritaya geçmek için seviyeniz yetmiyor!");
  if (WouldFlee(map))
    return L("MAP_TRANSITION_PVP_COMBAT_BLOCK", "Aktif savaş esnasında PVE haritasına geçemezsin!");
  return {};
}

bool MapTransitionOnline::IsInActiveCombat() const {
  const auto* combat = Sibling<PlayerCombatOnline>();
  const auto* stats = Sibling<PlayerStatsOnline>();
  return (combat && combat->autoAttacking) || (stats && stats->IsUnderAttack());
}

// ---- Server

void MapTransitionOnline::CmdChangeMap() {
  const double now = Clock::Current().UnscaledTime();
  if (now < serverNextChangeAllowed_ - 0.05) return;
  const Vec2 place = object().position().Flat();
  const auto exit = ExitAt(place);
  if (!exit) return;
  const auto [way, target] = *exit;
  if (std::string refusal = WhyNot(target); !refusal.empty())
    return ServerNotice::ToOwner(identity(), std::move(refusal));

  const MapGridLayout& grid = *MapGridLayout::Instance();
  const Rect from = grid.GetMapBounds(location_->mapNumber, location_->mapLayer);
  const Rect to = grid.GetMapBounds(target.mapNumber, target.mapLayer);
  // Just inside the facing edge, and as far along it as before.
  const auto arriveAt = [this](int32_t step, float share, float low, float high) {
    return step == 0 ? Lerp(low, high, share) : step > 0 ? low + teleportPadding : high - teleportPadding;
  };
  const Vec2 arrival = {arriveAt(way.x, Share(place.x, from.min.x, from.max.x), to.min.x, to.max.x),
                        arriveAt(way.y, Share(place.y, from.min.y, from.max.y), to.min.y, to.max.y)};
  const std::string before = location_->MapCode(),
                    after = Format("{0}/{1}", target.mapNumber, target.mapLayer);
  ActivityLog::Event(this, "player.map", "Harita değiştirdi: " + before + " → " + after, AuditSeverity::Info,
                     TrailData({{"from", before}, {"to", after}}));
  serverNextChangeAllowed_ = now + MapChangeCooldownSeconds;
  Sibling<ShipMovement>()->ServerPlaceOnMap(target.mapNumber, target.mapLayer, arrival);
  ToOwner<&MapTransitionOnline::TargetShowMapChanged>();
}

// ---- Client

MapTransitionOnline::Offer MapTransitionOnline::CurrentOffer() const {
  if (Clock::Current().UnscaledTime() < clientCooldownUntil_) return {};
  const auto exit = ExitAt(object().position().Flat());
  if (!exit || WouldFlee(exit->map)) return {};
  return {true, LevelNeeded(exit->map)};
}

std::string MapTransitionOnline::LevelNeeded(MapGridLayout::MapId map) const {
  if (CanAccess(map)) return {};
  const int32_t required = PlayerLevelOnline::GetRequiredLevel(map.mapNumber);
  return required > kMaxLevel
             ? FormatOrRaw(HudUi::L("{0}/{1} henüz açılmadı", "{0}/{1} not open yet"), map.mapNumber,
                           map.mapLayer)
             : FormatOrRaw(HudUi::L("{0}/{1}: seviye {2} gerekli", "{0}/{1}: level {2} required"),
                           map.mapNumber, map.mapLayer, required);
}

void MapTransitionOnline::ClientClickChangeMap() {
  if (!IsOwner() || !CurrentOffer().isShown) return;
  const std::string refusal = WhyNot(ExitAt(object().position().Flat())->map);
  if (!refusal.empty()) return RewardMessageUI::Notify(refusal);
  clientCooldownUntil_ = Clock::Current().UnscaledTime() + MapChangeCooldownSeconds;
  ToServer<&MapTransitionOnline::CmdChangeMap>();
}

void MapTransitionOnline::ClientTellWhyNot() {
  const bool isJustDone = Clock::Current().UnscaledTime() < clientCooldownUntil_;
  if (isJustDone || Sibling<ShipMovement>()->IsHeld() ||
      MapRulesOnline::IsSpecialMap(location_->mapNumber, location_->mapLayer))
    return;
  // Who is near an edge reads what the list of his quests says of it.
  constexpr float kNearEdge = 15;
  for (float margin = edgeMargin; margin < kNearEdge; ++margin) {
    const auto exit = ExitAt(object().position().Flat(), margin);
    if (!exit) continue;
    std::string answer = WhyNot(exit->map);
    if (const std::string level = LevelNeeded(exit->map); !level.empty()) answer += "\n" + level;
    if (answer.empty() && margin > edgeMargin)
      answer = QuestGuide::Heading({location_->mapNumber, location_->mapLayer}, exit->map);
    return RewardMessageUI::Notify(answer);
  }
  RewardMessageUI::Notify(HudUi::L("Buradan geçilmez: başka haritaya açılan bir kenara yelken aç.",
                                   "No way across here: sail to an edge with another map beyond it."));
}

void MapTransitionOnline::TargetShowMapChanged() {
  clientCooldownUntil_ = Clock::Current().UnscaledTime() + MapChangeCooldownSeconds;
}
