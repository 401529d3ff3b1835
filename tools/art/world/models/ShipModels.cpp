// The ships of the pictures again, for the game to draw from any side.
#include <memory>
#include <mutex>

#include "world/WorldSubjects.h"
#include "world/models/LiveModel.h"
#include "world/render/Render.h"
#include "world/ships/Fleet.h"

namespace {

// All looks of a hull are lit alike. Whoever comes first measures.
struct LightOfHull {
  std::once_flag isKnown;
  std::vector<LightAllRound> corners;
};

// Where the planking meets the water, counter-clockwise from the stern.
std::vector<Vec2> WaterlineOf(const Hull& hull) {
  constexpr int kPieces = 20;
  std::vector<Vec2> outline;
  for (int i = 0; i <= kPieces; ++i) {
    outline.push_back(hull.SideAt(static_cast<float>(i) / kPieces, 0, -1).Flat());
  }
  for (int i = kPieces - 1; i >= 0; --i)
    outline.push_back({outline[static_cast<size_t>(i)].x, -outline[static_cast<size_t>(i)].y});
  return outline;
}

// Its sails follow the wind as on the pictures: "Turning" lasts a second
// for a whole turn on the sea, counter-clockwise from the right of the screen.
void SaveModel(const Hull& hull, const DressedShip& ship, bool damaged, LightOfHull& light,
               const ArtFolder& folder) {
  constexpr float kDetail = 0.33f;
  constexpr int kMoments = 48;
  const auto trimAt = [](float yaw) { return Trim::For(Angle(Sin(yaw) * kGroundShare, Cos(yaw))); };
  std::call_once(light.isKnown, [&] {
    light.corners = LightFromAllSides([&](float yaw) {
      Mesh turned = ShipModel(hull, ship.dress, trimAt(yaw), damaged, kDetail).Build();
      turned.TurnAboutZ(yaw);
      return turned;
    });
  });

  ShipModel atRest(hull, ship.dress, Trim{}, damaged, kDetail);
  const Mesh shape = atRest.Build(), detailed = ShipModel(hull, ship.dress, Trim{}, damaged).Build();
  Rig rig;
  Motion turning{"Turning", {}, std::vector<std::vector<Pose>>(atRest.swings().size())};
  for (const Swing& swing : atRest.swings()) rig.parts.push_back({swing.pivot});
  for (int moment = 0; moment <= kMoments; ++moment) {
    const float share = static_cast<float>(moment) / kMoments;
    const Trim trim = trimAt(2 * kPi * share);
    turning.moments.push_back(share);
    for (size_t i = 0; i < rig.parts.size(); ++i) {
      const Swing& swing = atRest.swings()[i];
      turning.poses[i].push_back({swing.axis, swing.AngleAt(trim), swing.bellies ? trim.lee : 1});
    }
  }
  rig.motions.push_back(std::move(turning));
  const LiveModel model{shape, detailed, light.corners, std::move(rig), WaterlineOf(hull)};
  model.Save(folder, "Models3D/Ships/" + ship.name + (damaged ? "_damaged" : ""));
}

}  // namespace

std::vector<std::function<void()>> ShipModelJobs(const ArtFolder& folder) {
  std::vector<std::function<void()>> jobs;
  for (const Fleet& fleet : ReadFleets(folder)) {
    const auto hull = std::make_shared<Hull>(fleet.hull);
    for (const bool damaged : {false, true}) {
      const auto light = std::make_shared<LightOfHull>();
      for (const DressedShip& ship : fleet.ships) {
        jobs.push_back([=, &folder] { SaveModel(*hull, ship, damaged, *light, folder); });
      }
    }
  }
  return jobs;
}
