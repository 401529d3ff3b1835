/*
 * Takes a ship over the edge of its map to the neighbouring one. On the client CurrentOffer
 * decides what the button shows, and ClientClickChangeMap sends the wish without any data. On the
 * server CmdChangeMap works out edge, neighbour and permission again from its own position of the
 * ship, then places it and answers the owner. Both sides use the same helpers for edge, access and
 * combat, so a change there affects the button and the decision alike. Each side keeps its own
 * waiting time between changes.
 */
#include "game/maps/MapTransitionOnline.h"

#include "base/Format.h"
#include "base/Json.h"
#include "base/Numbers.h"
#include "engine/Program.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/hud/RewardMessageUI.h"
#include "game/localization/HudUi.h"
#include "game/localization/LocalizationManager.h"
#include "game/maps/MapLocationOnline.h"
#include "game/maps/MapRulesOnline.h"
#include "game/maps/ShipMovement.h"
#include "game/progression/LevelRequirements.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/sea/SeaCameraController.h"
#include "game/server/ActivityLog.h"

namespace {

// Where along an edge a place lies, from 0 to 1.
float Share(float value, float from, float to) {
  // A place at 30 on an edge from 10 to 50 gives 0.5. Places outside are clamped, and an edge
  // without length gives 0 instead of a division by zero.
  return to > from ? std::clamp((value - from) / (to - from), 0.0f, 1.0f) : 0;
}

std::string Code(MapGridLayout::MapId map) {
  return Format("{0}/{1}", map.mapNumber, map.mapLayer);
}

}  // namespace

void MapTransitionOnline::OnCreate() {
  location_ = object().Get<MapLocationOnline>();
}

// The step to the neighbour, with one of the two numbers always 0. In a corner the x sides are
// tested first, so the ship is offered the map to the side and not the one above or below.
std::optional<Vec2i> MapTransitionOnline::EdgeAt(Vec2 place) const {
  const Rect box = MapGridLayout::Instance()->GetMapBounds(location_->mapNumber, location_->mapLayer);
  if (place.x >= box.max.x - edgeMargin) return Vec2i{1, 0};
  if (place.x <= box.min.x + edgeMargin) return Vec2i{-1, 0};
  if (place.y >= box.max.y - edgeMargin) return Vec2i{0, 1};
  if (place.y <= box.min.y + edgeMargin) return Vec2i{0, -1};
  return std::nullopt;
}

std::optional<MapGridLayout::MapId> MapTransitionOnline::NeighbourAt(Vec2i edge) const {
  return MapGridLayout::Instance()->Neighbor(location_->mapNumber, location_->mapLayer, edge.x, edge.y);
}

// A ship without a level component is let in everywhere.
bool MapTransitionOnline::CanAccess(MapGridLayout::MapId map) const {
  const auto* level = object().Get<PlayerLevelOnline>();
  return !level || level->CanAccessMap(map.mapNumber);
}

// Only the way from a PvP map to a PvE map counts as fleeing, and only during a fight; between two
// PvP maps a fighting ship may pass.
bool MapTransitionOnline::WouldFlee(MapGridLayout::MapId map) const {
  return MapRulesOnline::IsPvpMap(location_->mapNumber, location_->mapLayer) &&
         MapRulesOnline::IsPveMap(map.mapNumber, map.mapLayer) && IsInActiveCombat();
}

// Either side of a fight is enough: the ship attacks by itself, or it is under attack.
bool MapTransitionOnline::IsInActiveCombat() const {
  const auto* combat = object().Get<PlayerCombatOnline>();
  const auto* stats = object().Get<PlayerStatsOnline>();
  return (combat && combat->autoAttacking) || (stats && stats->IsUnderAttack());
}

// ---- Server

void MapTransitionOnline::CmdChangeMap() {
  const double now = Program::Current().clock.UnscaledTime();
  // The 0.05 seconds of slack let through a client whose own waiting time ended slightly before
  // the server's.
  if (now < serverNextChangeAllowed_ - 0.05 || !MapGridLayout::Instance()) return;
  const Vec2 place = object().position().Flat();
  const auto edge = EdgeAt(place);
  const auto target = edge ? NeighbourAt(*edge) : std::nullopt;
  if (!target) return;
  // Refusals return before serverNextChangeAllowed_ is set, so they cost the player no waiting
  // time on the server.
  if (!CanAccess(*target)) return ToOwner<&MapTransitionOnline::TargetMapChangeDenied>();
  if (WouldFlee(*target)) return ToOwner<&MapTransitionOnline::TargetMapChangeDeniedCombat>();

  const MapGridLayout& grid = *MapGridLayout::Instance();
  const Rect from = grid.GetMapBounds(location_->mapNumber, location_->mapLayer);
  const Rect to = grid.GetMapBounds(target->mapNumber, target->mapLayer);
  // Just inside the facing edge, and as far along it as before.
  const auto arriveAt = [this](int32_t way, float share, float low, float high) {
    // On the axis of travel the ship arrives teleportPadding inside the opposite side: going
    // right, at low plus the padding. On the other axis way is 0 and the share is kept. From y 25
    // on a map from 0 to 100 the share is 0.25, which is y 50 on a map from 0 to 200.
    return way == 0 ? Lerp(low, high, share) : way > 0 ? low + teleportPadding : high - teleportPadding;
  };
  const Vec2 arrival = {arriveAt(edge->x, Share(place.x, from.min.x, from.max.x), to.min.x, to.max.x),
                        arriveAt(edge->y, Share(place.y, from.min.y, from.max.y), to.min.y, to.max.y)};
  // Must be read before ServerPlaceOnMap, after which the location may already name the new map.
  const std::string before = location_->MapCode(), after = Code(*target);
  ActivityLog::Event(this, "player.map", "Harita değiştirdi: " + before + " → " + after, AuditSeverity::Info,
                     "{\"from\":" + JsonString(std::string_view(before)) +
                         ",\"to\":" + JsonString(std::string_view(after)) + "}");
  serverNextChangeAllowed_ = now + MapChangeCooldownSeconds;
  object().Get<ShipMovement>()->ServerPlaceOnMap(target->mapNumber, target->mapLayer, arrival);
  ToOwner<&MapTransitionOnline::TargetShowMapChanged>(
      after, MapRulesOnline::IsPvpMap(target->mapNumber, target->mapLayer));
}

// ---- Client

MapTransitionOnline::Offer MapTransitionOnline::CurrentOffer() const {
  // No button during the waiting time, so a second click can't follow while the first is being
  // answered.
  if (!MapGridLayout::Instance() || Program::Current().clock.UnscaledTime() < clientCooldownUntil_) return {};
  const auto edge = EdgeAt(object().position().Flat());
  if (!edge) return {};
  const auto target = NeighbourAt(*edge);
  if (!target) return {true, {}};
  // A ship that would flee gets no button at all, unlike one of too low a level, which sees a
  // locked button with the reason.
  if (WouldFlee(*target)) return {};
  if (CanAccess(*target)) return {true, {}};
  const int32_t required = PlayerLevelOnline::GetRequiredLevel(target->mapNumber);
  // A required level above the highest one can't be reached by anybody, so the map is shown as not
  // open yet instead of naming that level.
  if (required > kMaxLevel) {
    return {true, FormatOrRaw(HudUi::L("{0}/{1} henüz açılmadı", "{0}/{1} not open yet"), target->mapNumber,
                              target->mapLayer)};
  }
  return {true, FormatOrRaw(HudUi::L("{0}/{1}: seviye {2} gerekli", "{0}/{1}: level {2} required"),
                            target->mapNumber, target->mapLayer, required)};
}

void MapTransitionOnline::ClientClickChangeMap() {
  const Offer offer = CurrentOffer();
  if (!IsOwner() || !offer.isShown) return;
  if (!offer.locked.empty()) return TargetMapChangeDenied();
  // Starts before the server has answered, which hides the button at once. It isn't taken back
  // when the server refuses.
  clientCooldownUntil_ = Program::Current().clock.UnscaledTime() + MapChangeCooldownSeconds;
  ToServer<&MapTransitionOnline::CmdChangeMap>();
}

void MapTransitionOnline::TargetShowMapChanged(std::string, bool) {
  // Starts the time anew when the answer arrives. The server began its own before it sent the
  // answer, so the button doesn't come back much too early.
  clientCooldownUntil_ = Program::Current().clock.UnscaledTime() + MapChangeCooldownSeconds;
  // The ship has jumped to another place, so a camera that was looking elsewhere is brought back
  // to it.
  if (SeaCameraController* camera = SeaCameraController::Instance()) camera->ReturnToLocalPlayerNow();
}

void MapTransitionOnline::TargetMapChangeDenied() {
  Notify("MAP_TRANSITION_LEVEL_TOO_LOW", "Bu haritaya geçmek için seviyeniz yetmiyor!");
}

void MapTransitionOnline::TargetMapChangeDeniedCombat() {
  Notify("MAP_TRANSITION_PVP_COMBAT_BLOCK", "Aktif savaş esnasında PVE haritasına geçemezsin!");
}

void MapTransitionOnline::Notify(std::string_view key, std::string_view turkish) {
  // Where the scene has no RewardMessageUI the notice is dropped without a word.
  if (auto* notices = scene().First<RewardMessageUI>(Object::Which::All)) {
    notices->ShowSimple(LocalizationManager::L(key, turkish));
  }
}
