#include "game/sea/CloudFog.h"

#include <cmath>
#include <numbers>

#include "common/maps/OnlineSeaMap.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/platform/DisplaySettings.h"
#include "game/sea/ships/ShipDistanceFade.h"
#include "game/sea/water/MapEdgeWall.h"
#include "game/sea/water/SeaWaterStyle.h"
#include "net/Network.h"

namespace {

constexpr int kFogOrder = 2000;  // over all that sails
constexpr float kPadding = 0.5f, kFadeWidth = 7;
constexpr float kFollow = 2.5f;     // a second
constexpr float kLongestJump = 20;  // farther away the ship is on another map
constexpr float kTile = 34;         // units
constexpr float kCover = 0.27f;     // one still sees the islands
constexpr float kOutside = 200;

}  // namespace

void CloudFog::Start(Program& program) {
  if (!program.showsInterface) return;
  program.scene.AddLasting<CloudFog>("[CloudFog]").sortingOrder = kFogOrder;
}

void CloudFog::OnAfterFrame() {
  const NetworkIdentity* player = Network::Current().localPlayer();
  clear_ = 0;
  if (!player || !DisplaySettings::ShowsFog() || !SeaWaterStyle::HasSea()) return;
  Object& ship = player->object();
  const auto* sight = ship.Get<ShipDistanceFade>();
  clear_ = (sight ? sight->fadeFullVisibleDistance : ShipDistanceFade().fadeFullVisibleDistance) + kPadding;
  const Vec2 place = ship.position().Flat();
  if (ship_.Get() != &ship || Distance(place, center_) > kLongestJump) center_ = place;
  if (OnlineSeaMap* map = OnlineSeaMap::Instance(); !clouds_ || map != map_.Get()) {
    map_ = map;
    clouds_ = MapEdgeWall::MistHere();
  }
  ship_ = ship;
  center_ += (place - center_) * (1 - std::exp(-kFollow * Clock::Current().FrameStep()));
}

Rect CloudFog::Bounds() const {
  return Rect{center_, center_}.Grown(kOutside);
}

// Three rings: clear within the first, thick from the second on.
void CloudFog::Draw(WorldPainter& painter) const {
  constexpr int kParts = 48;
  if (clear_ <= 0 || !clouds_) return;
  const float radii[] = {clear_, clear_ + kFadeWidth, kOutside}, cover[] = {0, kCover, kCover};
  const auto corner = [&](size_t ring, int part) -> DrawVertex {
    const float angle = static_cast<float>(part) * 2 * std::numbers::pi_v<float> / kParts;
    const Vec2 at = center_ + Vec2{std::cos(angle), std::sin(angle)} * radii[ring];
    return {painter.WorldToPixels(at), at / kTile, {1, 1, 1, cover[ring]}};
  };
  painter.corners.clear();
  for (size_t ring = 0; ring + 1 < std::size(radii); ++ring) {
    for (int part = 0; part < kParts; ++part) {
      painter.corners.insert(painter.corners.end(), {corner(ring, part), corner(ring + 1, part),
                                                     corner(ring + 1, part + 1), corner(ring, part + 1)});
    }
  }
  painter.list.Begin(painter.order, clouds_, {.kind = Material::Kind::Mist}, {}, "clouds");
  painter.list.AddQuads(painter.corners);
}
