/*
 * Builds an island's landmark into its mesh, with a ruined fort standing in for a lighthouse or
 * village where the biome is uninhabited. The builders that need a spot work alike: FindPlace
 * scans the island for the best free one, Mason or ShipModel makes the shape there, and KeepFree
 * claims the ground. Those claims are the state the builders share, so the order of calls decides
 * who gets the better ground. Where no spot fits, a builder adds nothing more.
 */
#include "world/islands/Landmarks.h"

#include <optional>

#include "world/masonry/Mason.h"
#include "world/render/Grain.h"
#include "world/ships/ShipModel.h"

namespace {

constexpr float kSearchStep = 8;

// The free place with the highest score that lies `least` to `most` inland.
template <class Score>
std::optional<Vec2> FindPlace(const Island& island, float least, float most, float radius,
                              const Score& score) {
  std::optional<Vec2> best;
  float highest = -1e9f;
  const Rect frame = island.shore().Frame();
  for (float y = frame.min.y; y < frame.max.y; y += kSearchStep) {
    for (float x = frame.min.x; x < frame.max.x; x += kSearchStep) {
      const Vec2 at{x, y};
      const float inland = island.shore().Inland(at);
      if (inland < least || inland > most || !island.IsFree(at, radius)) continue;
      const float value = score(at);
      // Equal scores keep the earlier find, so a tie goes to the lower y, then to the lower x.
      if (value <= highest) continue;
      highest = value;
      best = at;
    }
  }
  return best;
}

Stonework StoneOf(const Biome& biome) {
  return {.stone = biome.stone, .mortar = biome.mortar, .roof = biome.roof};
}

// On the tip that lies furthest out.
void AddLighthouse(Island& island) {
  const Vec2 middle = island.shore().Middle();
  // y grows away from the viewer, so the second term favours the near side: of two tips 100 from
  // the middle, one straight in front scores 130 and one straight behind 70.
  const auto place =
      FindPlace(island, 22, 44, 12, [&](Vec2 at) { return Distance(at, middle) - (at.y - middle.y) * 0.3f; });
  if (!place) return;
  Mason(island.mesh(), StoneOf(island.biome())).Lighthouse(island.OnGround(*place) - Vec3{0, 0, 1}, 46);
  island.KeepFree(*place, 24);
}

// As many houses as find room, the first ones nearest to `centre`.
void AddHouses(Island& island, Vec2 centre, int count, int seed) {
  // One Mason serves all the houses, because its constructor adds a whole set of materials to the
  // mesh.
  Mason mason(island.mesh(), StoneOf(island.biome()));
  for (int i = 0; i < count; ++i) {
    const float width = 17 + 6 * Chance(seed, i, 1);
    const auto place = FindPlace(island, 24, 400, 14, [&](Vec2 at) {
      // The rise over 14 pixels of depth. A rise of 1 costs as much as 12 pixels of distance, so
      // level ground further off can beat a slope close by.
      const float slope = std::fabs(island.Height(at + Vec2{0, 7}) - island.Height(at - Vec2{0, 7}));
      return -Length((at.x - centre.x) * 0.7f, at.y - centre.y) - slope * 12;
    });
    // The loop gives no ground back, so when one house finds no room the later ones would not
    // either.
    if (!place) return;
    mason.Build(island.OnGround(*place) - Vec3{0, 0, 1},
                {.width = width, .turn = 0.5f * (Chance(seed, i, 2) - 0.5f)});
    island.KeepFree(*place, 17);
  }
}

void AddPier(Island& island, const Pier& pier, int seed) {
  const Vec2 from = pier.from * kPixelsPerUnit, to = pier.to * kPixelsPerUnit, way = to - from;
  const Vec2 aside = Vec2{-way.y, way.x}.Normalized() * (Pier::Width * kPixelsPerUnit * 0.25f);
  Mason mason(island.mesh(), StoneOf(island.biome()));
  mason.Pier(from, to, Pier::Width * kPixelsPerUnit);
  for (int i = 0; i < 3; ++i) {
    // The crates stand at 0.30, 0.58 and 0.86 of the way, on alternating sides. Their foot at 4
    // must match the deck height in Mason::Pier.
    const Vec2 crate = from + way * (0.3f + 0.28f * static_cast<float>(i)) + (i % 2 ? aside : -aside);
    mason.Crate({crate, 4}, 2 + 0.4f * Chance(seed, i, 3), Chance(seed, i, 4));
  }
}

// Above the first pier, which begins on the beach.
void AddVillage(Island& island, const std::vector<Pier>& piers, int houses, int seed) {
  Vec2 centre = island.shore().Middle();
  if (!piers.empty()) {
    // `inland` points from the sea end to the land end, which puts the centre 34 pixels up the
    // land from the root.
    const Vec2 root = piers.front().from * kPixelsPerUnit,
               inland = (piers.front().from - piers.front().to).Normalized();
    centre = root + inland * 34;
    // Claimed before the houses look for places, or one could stand in the way of the landing.
    island.KeepFree(root + inland * 2, 26);
  }
  for (const Pier& pier : piers) AddPier(island, pier, seed);
  AddHouses(island, centre, houses, seed);
}

// Ruined walls around a court with a few pillars.
void AddFort(Island& island, int seed) {
  const Vec2 middle = island.shore().Middle();
  const auto place = FindPlace(island, 40, 400, 34, [&](Vec2 at) { return -Distance(at, middle); });
  if (!place) return;
  Mason(island.mesh(), StoneOf(island.biome()), Condition::Ruined, seed)
      .Fort(island.OnGround(*place) - Vec3{0, 0, 2}, 32);
  // The corners of the fort lie 32 * 1.414 = 45 from its middle, so 46 takes them in.
  island.KeepFree(*place, 46);
}

// A ship that ran aground long ago.
void AddWreck(Island& island, int seed) {
  static const Hull hull{
      .length = 74,
      .beam = 28,
      .freeboard = 11,
      .masts = {{.place = 0.36f, .height = 44}, {.place = 0.72f, .height = 70, .square = {2, 20, 44, 35}}},
      .fittings = {
          .deck = Color::Hex(0x7A6A58), .inside = Color::Hex(0x4A3E36), .mast = Color::Hex(0x6A5A4A)}};
  const Dress dress{
      .timber = {Color::Hex(0x2E2624), Color::Hex(0x6A5444), Color::Hex(0x8A7660), Color::Hex(0x6A5444)},
      .cloth = {Color::Hex(0xA89E8C), Color::Hex(0x6E665C), Color::Hex(0x3A2C2C), {}, {}},
      .emblem = Emblem::None,
      .gilding = Color::Hex(0x8A7660)};
  const Vec2 middle = island.shore().Middle();
  // A narrow band along the water, preferably on the near side and close to the middle from left
  // to right.
  const auto place = FindPlace(island, 4, 14, 10,
                               [&](Vec2 at) { return middle.y - at.y - std::fabs(at.x - middle.x) * 0.5f; });
  if (!place) return;
  const float heading = 0.5f + 2 * Chance(seed, 1);
  Mesh wreck = ShipModel(hull, dress, Trim::For(heading), true).Build();
  for (Spot& point : wreck.points) {  // on her side, half in the sand
    // 0.92 and 0.39 are the cosine and sine of about 23 degrees. This tips her about the x axis
    // and so has to come before TurnAboutZ. Normals are turned but not shrunk, which keeps their
    // length near 1.
    const auto lean = [](Vec3 a) { return Vec3{a.x, a.y * 0.92f - a.z * 0.39f, a.y * 0.39f + a.z * 0.92f}; };
    point = {lean(point.place) * 0.7f, lean(point.normal), point.u, point.v};
  }
  wreck.TurnAboutZ(heading);
  island.mesh().Append(std::move(wreck), island.OnGround(*place) - Vec3{0, 0, 2});
  island.KeepFree(*place, 30);
}

}  // namespace

void AddLandmark(Island& island, Landmark landmark, const std::vector<Pier>& piers, int seed) {
  const bool inhabited = island.biome().inhabited;
  switch (landmark) {
    case Landmark::None:
      return;
    case Landmark::Lighthouse:
      return inhabited ? AddLighthouse(island) : AddFort(island, seed);
    case Landmark::Harbour:
      // The village claims its ground first and the lighthouse chooses from what is left. A
      // harbour is built whether or not the biome is inhabited.
      AddVillage(island, piers, 16, seed);
      return AddLighthouse(island);
    case Landmark::Village:
      return inhabited ? AddVillage(island, piers, 6, seed) : AddFort(island, seed);
    case Landmark::Cabins:
      return inhabited ? AddHouses(island, island.shore().Middle(), 3, seed) : void();
    case Landmark::Fort:
      return AddFort(island, seed);
    case Landmark::Wreck:
      return inhabited ? void() : AddWreck(island, seed);
  }
}
