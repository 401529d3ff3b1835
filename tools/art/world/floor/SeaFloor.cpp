// What lies on the floor of the sea: nine patches of rock, coral, weed and what sank, which the game lays out
// below its water. Each fills a circle of 57.
#include "world/WorldSubjects.h"
#include "world/models/LiveModel.h"
#include "world/render/Grain.h"

namespace {

constexpr int kPatches = 9;

// Gathers one patch in a single mesh. The constructor registers the shared surfaces, and each
// shape method then adds its solids with them or with a surface of its own colour. Places and
// sizes are drawn through Luck, which moves seed_ on, so what a call builds depends on the calls
// before it.
class Floor {
 public:
  // Patch 1 starts drawing at 100, patch 2 at 200. The surface numbers stored below belong to this
  // mesh and mean nothing to another.
  explicit Floor(int seed) : seed_(seed * 100) {
    rock_ = mesh.Add({[](const Spot& at, Surface& surface) {
      const float fine = Grain(at.place * 0.22f + Vec3{0, 0, 0.5f});
      // Moss gathers on tops: where the normal points straight up, a grain of 0.083 is enough to
      // begin it (0.083 * 0.6 + 0.45 = 0.5), while an upright face needs 0.83.
      const float moss = SmoothStep(0.5f, 0.75f, Grain(at.place * 0.09f) * 0.6f + at.normal.z * 0.45f);
      surface.colour = Mix(Mix(Light(0x4E4A58), Light(0xA69C90), fine), Light(0x5E8A4A), moss * 0.8f);
    }});
    wood_ = mesh.Add({[](const Spot& at, Surface& surface) {
      // The grain changes five times slower along x than across it, so the streaks run lengthwise
      // on the wreck, whose keel lies along x.
      surface.colour = Mix(Light(0x5A3C28), Light(0x9A7448), Grain(at.place * Vec3{0.1f, 0.5f, 0.5f}));
    }});
    stone_ = mesh.Add({[](const Spot& at, Surface& surface) {
      surface.colour = Mix(Light(0xD8CFB4), Light(0x8C9A78), SmoothStep(0.4f, 0.7f, Grain(at.place * 0.16f)));
    }});
    weed_ = mesh.Add({[](const Spot& at, Surface& surface) {
                        // Here v is the one that Weeds hands to GridPoint: 0 at the foot, dark,
                        // and 1 at the bright tip.
                        surface.colour = Mix(Light(0x2E6A34), Light(0xA8C048), at.v);
                        surface.sheer = 0.3f;
                      },
                      true});
    iron_ = mesh.Plain(0x4C5660, 0.4f);
  }

  Mesh mesh;

  // ---- `at` is the foot
  void Boulders(Vec2 at, float size, int count) {
    // The first boulder is the big one near the middle, the others lie about it. With size 30 the
    // first has a radius of 18.6 and the rest from 4.8 up to 13.8.
    for (int i = 0; i < count; ++i) {
      const Vec2 place = at + Around(size * (i == 0 ? 0.1f : 0.95f));
      const float radius = size * (i == 0 ? 0.62f : 0.16f + 0.3f * Luck());
      // Passing seed_ does not move it on, but the draws in Around have, so no two lumps of a
      // patch share a number.
      mesh.Lump({place.x, place.y, radius * 0.25f}, radius, rock_, seed_,
                {.roughness = 0.5f, .flatness = 0.72f, .columns = 18, .rows = 11});
    }
  }
  void Branches(Vec2 at, float size, uint32_t colour) {
    const int flesh = mesh.Plain(colour);
    // Seven arms with three twigs each make 28 tubes. An arm ends as thick as its twigs begin,
    // 0.085 of the size, so that no step shows at the elbow.
    for (int i = 0; i < 7; ++i) {
      const Vec3 foot{at.x, at.y, 0};
      const Vec3 elbow = foot + Vec3{Around(size * 0.45f), size * (0.3f + 0.25f * Luck())};
      mesh.Tube(foot, elbow, size * 0.10f, size * 0.085f, flesh, 7);
      for (int j = 0; j < 3; ++j) {
        const Vec3 tip = elbow + Vec3{Around(size * 0.36f), size * (0.2f + 0.3f * Luck())};
        mesh.Tube(elbow, tip, size * 0.085f, size * 0.05f, flesh, 7);
      }
    }
  }
  void Brain(Vec2 at, float size, uint32_t colour) {
    const int flesh =
        mesh.Add({[pale = Light(colour), deep = Light(colour) * 0.35f](const Spot& spot, Surface& surface) {
          // The grooves follow the line where the grain crosses 0.5, which winds without crossing
          // itself. Within 0.02 of it the colour is deep, from 0.1 on it is pale.
          const float groove = std::fabs(Grain(spot.place * 0.3f) - 0.5f);
          surface.colour = Mix(deep, pale, SmoothStep(0.02f, 0.1f, groove));
        }});
    mesh.Ball({at.x, at.y, 0}, {size, size, size * 0.75f}, flesh, 12);
  }
  void Shelves(Vec2 at, float size, uint32_t colour) {
    const int flesh = mesh.Plain(colour), shade = mesh.Plain(ToLight(Color::Hex(colour)) * 0.6f);
    // Plates grow narrower as they rise, so the lower ones still show from above. With size 22
    // they sit at 5.5, 10.8 and 16.1, with widths of 16.5, 13.4 and 10.3.
    for (int i = 0; i < 3; ++i) {
      const Vec2 place = at + Around(size * 0.5f);
      const float height = size * (0.25f + 0.24f * static_cast<float>(i)),
                  width = size * (0.75f - 0.14f * static_cast<float>(i));
      mesh.Tube({at.x, at.y, 0}, {place.x, place.y, height}, size * 0.12f, size * 0.1f, shade, 7);
      mesh.Tube({place.x, place.y, height}, {place.x, place.y, height + size * 0.07f}, width * 0.9f, width,
                flesh, 16);
    }
  }
  void Sponges(Vec2 at, float size, uint32_t colour) {
    const int flesh = mesh.Plain(colour), dark = mesh.Plain(ToLight(Color::Hex(colour)) * 0.2f);
    for (int i = 0; i < 5; ++i) {
      const Vec2 place = at + Around(size * 0.6f), tip = place + Around(size * 0.15f);
      const float height = size * (0.5f + 0.6f * Luck()), radius = size * (0.14f + 0.08f * Luck());
      mesh.Tube({place.x, place.y, 0}, {tip.x, tip.y, height}, radius * 0.8f, radius, flesh, 10);
      // A dark plug, narrower than the tube and standing 0.3 above its end, passes for the hollow
      // inside.
      mesh.Tube({tip.x, tip.y, height}, {tip.x, tip.y, height + 0.3f}, radius * 0.65f, radius * 0.65f, dark,
                10);
    }
  }
  void Weeds(Vec2 at, float size, int count) {
    for (int i = 0; i < count; ++i) {
      // The random part is at most 0.5 long and the fixed part 0.87, so way can't shrink to
      // nothing before it is normalized below, and all blades lean roughly the same way, as in a
      // current.
      const Vec2 foot = at + Around(size), way = Vec2{0.8f, 0.35f} + Around(0.5f);
      const float height = 14 + 14 * Luck(), width = 1.6f + Luck();
      const Vec2 side = Vec2{-way.y, way.x}.Normalized() * width;
      // The grid is one cell wide and seven long. The edges at u = 0 and u = 1 lie a width to
      // either side at the foot and meet at the tip, where 1 - v * v is 0. The sine sways both
      // edges together, so it bends the blade without changing its width. Since the lean grows
      // with v * v and the rise slows, the blade stands upright at the foot and bows over at the
      // top.
      mesh.Grid(1, 7, weed_, [&](float u, float v) {
        const Vec2 place =
            foot + way * (height * 0.6f * v * v) + side * ((2 * u - 1) * (1 - v * v) + 0.9f * Sin(v * 7));
        return GridPoint({place.x, place.y, height * Sin(v * 1.3f)}, u, v);
      });
    }
  }
  void Starfish(Vec2 at, float size, uint32_t colour) {
    const int flesh = mesh.Plain(colour);
    const float turn = 6 * Luck();
    for (int i = 0; i < 5; ++i) {
      // Five arms 72 degrees apart, all turned by the same draw, so that two starfish don't lie
      // alike.
      const Vec3 arm = Heading(turn + static_cast<float>(i) * 2 * kPi / 5) * size;
      mesh.Tube({at.x, at.y, 1}, Vec3{at.x, at.y, 0.6f} + arm, size * 0.28f, size * 0.08f, flesh, 7);
    }
  }
  void Urchin(Vec2 at, float size) {
    const int spines = mesh.Plain(0x4A2E66);
    mesh.Ball({at.x, at.y, size * 0.3f}, {size * 0.5f, size * 0.5f, size * 0.45f}, spines, 6);
    for (int i = 0; i < 16; ++i) {
      // Steps of 2.4 radians, close to the golden angle, spread the spines over about six turns
      // without any two pointing the same way. A spine rises by at most its reach, so none is
      // steeper than 45 degrees.
      const Vec3 way = Heading(static_cast<float>(i) * 2.4f) * size + Vec3{0, 0, size * Luck()};
      mesh.Tube({at.x, at.y, size * 0.3f}, Vec3{at.x, at.y, size * 0.3f} + way, size * 0.07f, 0.1f, spines,
                4);
    }
  }
  // The axis lies one radius above the floor, so the shaft rests on it. The two ends must differ,
  // or there is no direction for the thicker rings, which reach 2 to either side of each end.
  void Column(Vec2 from, Vec2 to, float radius) {
    mesh.Tube({from.x, from.y, radius}, {to.x, to.y, radius}, radius, radius * 0.9f, stone_, 14);
    for (const Vec2 end : {from, to}) {
      const Vec2 along = (to - from).Normalized() * 2;
      mesh.Tube({end.x - along.x, end.y - along.y, radius}, {end.x + along.x, end.y + along.y, radius},
                radius * 1.25f, radius * 1.25f, stone_, 14);
    }
  }
  void Stump(Vec2 at, float radius, float height) {
    // The base is centred at 1.5 and reaches up to 3, where the shaft begins; a height must
    // therefore be more than 3.
    mesh.Box({at.x, at.y, 1.5f}, {radius * 1.5f, 0, 0}, {0, radius * 1.5f, 0}, {0, 0, 1.5f}, stone_);
    mesh.Tube({at.x, at.y, 3}, {at.x, at.y, height}, radius, radius * 0.94f, stone_, 14);
  }
  // The bones of a ship that lies on her side: keel, ribs, what is left of the planks, a fallen mast.
  void Wreck() {
    const auto at = [](float along,
                       float around) {  // around the hull, from the keel at 0 to a side at 1 or −1
      // 3364 is 58 squared: the hull narrows to nothing at 58 from the middle, and beyond that the
      // root has no value. The farthest point asked for is 55, at the stem.
      const float beam = 21 * std::sqrt(1 - along * along / 3364), side = beam * Sin(around * 1.6f),
                  height = 19 * around * around;
      // Leans the cross-section by half a radian, with the sideways part of the rise cut to 0.6 so
      // that the low side doesn't sink into the floor. Amidships the edge at -1 comes to y = -27.5
      // and z = 14.6, the edge at 1 to y = 9.3 and z = 26.7.
      constexpr float kHeel = 0.5f;
      return Vec3{along, side * Cos(kHeel) - height * Sin(kHeel),
                  4 + side * Sin(kHeel) * 0.6f + height * Cos(kHeel)};
    };
    mesh.Tube(at(-46, 0), at(46, 0), 2.6f, 2.2f, wood_, 6);
    mesh.Tube(at(46, 0), at(55, 0) + Vec3{0, -8, 16}, 2.4f, 1.6f, wood_, 6);
    for (int i = 0; i < 12; ++i) {
      const float along = -44 + 7.8f * static_cast<float>(i);
      for (const float side : {-1.0f, 1.0f}) {
        // Each half of a rib breaks off somewhere between half its length and its full length; the
        // sign keeps it on its own side.
        const float broken = side * (0.5f + 0.5f * Luck());
        // Tubes are straight, so five short ones follow the curve of the hull, each starting where
        // the last one ended.
        for (int part = 0; part < 5; ++part) {
          const float share = static_cast<float>(part) / 5;
          mesh.Tube(at(along, share * broken), at(along, (share + 0.2f) * broken), 1.5f, 1.4f, wood_, 5);
        }
      }
    }
    for (int plank = 0; plank < 26; ++plank) {
      // The remainder gives thirteen lines from -6/7 to 6/7, and 26 planks put two on each, at
      // random places along it, so they may overlap or leave gaps.
      const float around = (static_cast<float>(plank % 13) - 6) / 7, from = -46 + 70 * Luck(),
                  length = 14 + 16 * Luck();
      for (int part = 0; part < 3; ++part) {
        const float start = from + length * static_cast<float>(part) / 3,
                    end = std::min(start + length / 3, 48.0f);
        if (start < end) mesh.Tube(at(start, around), at(end, around), 1.9f, 1.9f, wood_, 4);
      }
    }
    mesh.Tube({-16, -34, 3}, {18, 36, 12}, 2.4f, 1.6f, wood_, 7);
  }
  void Anchor(Vec2 at) {
    const Vec3 ring{at.x - 14, at.y + 6, 9}, crown{at.x + 12, at.y - 5, 1.5f};
    mesh.Tube(ring, crown, 1.5f, 2, iron_, 7);
    // The wooden bar crosses the shank at almost a right angle: (8, 18) times (26, -11) is 208 -
    // 198 = 10.
    mesh.Tube(ring + Vec3{-2, -9, 0}, ring + Vec3{6, 9, 0}, 1.5f, 1.5f, wood_, 6);
    for (const float side : {-1.0f, 1.0f}) {
      const Vec3 elbow = crown + Vec3{0, side * 9, 3}, tip = elbow + Vec3{-9, side * 5, 4};
      mesh.Tube(crown, elbow, 2, 1.7f, iron_, 7);
      mesh.Tube(elbow, tip, 1.7f, 0.6f, iron_, 7);
    }
  }

 private:
  // Each call takes the next number of the run. A draw added, dropped or moved changes everything
  // placed after it in the same patch.
  float Luck() { return Chance(seed_++, 5); }
  Vec2 Around(float reach) {
    // Lands between half the reach and all of it. The root spreads the points evenly over that
    // ring instead of crowding them at its inner edge: a draw of 0 gives 0.5, one of 0.5 gives
    // 0.79, one of 1 gives 1.
    const float angle = 2 * kPi * Luck(), away = reach * std::sqrt(0.25f + 0.75f * Luck());
    return Vec2{Cos(angle), Sin(angle)} * away;
  }

  int seed_, rock_, wood_, stone_, weed_, iron_;
};

// Knows the numbers 1 to 9; any other yields a mesh with surfaces but no shapes. A new patch needs
// a case here and a higher kPatches.
Mesh FloorPatch(int number) {
  Floor floor(number);
  switch (number) {
    case 1:
      floor.Boulders({-8, 4}, 30, 7);
      floor.Boulders({30, -18}, 14, 4);
      floor.Weeds({10, 26}, 10, 10);
      break;
    case 2:
      floor.Boulders({-20, -10}, 18, 5);
      floor.Branches({14, 12}, 26, 0xE8604C);
      floor.Branches({34, -14}, 16, 0xF0A040);
      floor.Starfish({-6, 28}, 7, 0xF08838);
      break;
    case 3:
      floor.Brain({-14, 10}, 18, 0xC88AD0);
      floor.Brain({14, 20}, 10, 0xE0C070);
      floor.Shelves({18, -12}, 22, 0x58A8A0);
      break;
    case 4:
      floor.Weeds({-14, 6}, 22, 26);
      floor.Weeds({22, -10}, 14, 14);
      floor.Boulders({4, -24}, 9, 3);
      break;
    case 5:
      floor.Wreck();
      floor.Boulders({-30, 26}, 9, 3);
      floor.Weeds({26, -24}, 8, 8);
      break;
    case 6:
      floor.Column({-34, -16}, {10, 6}, 6);
      floor.Stump({-18, 22}, 6, 20);
      floor.Stump({16, 28}, 6, 9);
      floor.Stump({34, -6}, 6, 14);
      floor.Starfish({2, -24}, 6, 0xE05848);
      break;
    case 7:
      floor.Boulders({-24, 12}, 9, 4);
      floor.Starfish({10, -12}, 8, 0xF0A048);
      floor.Urchin({26, 16}, 6);
      floor.Urchin({16, 24}, 5);
      break;
    case 8:
      floor.Sponges({-8, 8}, 22, 0xE8B83C);
      floor.Sponges({18, -14}, 14, 0xB060B8);
      floor.Boulders({20, 18}, 10, 4);
      break;
    case 9:
      floor.Anchor({0, 4});
      floor.Boulders({-22, -20}, 10, 3);
      floor.Weeds({24, 16}, 7, 8);
      break;
  }
  // A member of a local is not moved out by itself; without std::move the whole mesh would be
  // copied.
  return std::move(floor.mesh);
}

}  // namespace

std::vector<std::function<void()>> SeaFloorJobs(const ArtFolder& folder) {
  std::vector<std::function<void()>> jobs;
  for (int number = 1; number <= kPatches; ++number) {
    // The job runs after this loop is over, so it holds its own number. The folder is only
    // referred to and must outlive the jobs.
    jobs.push_back([number, &folder] {
      const Mesh patch = FloorPatch(number);
      const auto light = LightFromAllSides([&](float yaw) {
        // TurnAboutZ changes the mesh in place, so each direction turns a fresh copy and the patch
        // stays as it was for the model below.
        Mesh turned = patch;
        turned.TurnAboutZ(yaw);
        return turned;
      });
      LiveModel{patch, patch, light, {}, {}}.Save(folder, "Models3D/SeaFloor_" + std::to_string(number));
    });
  }
  return jobs;
}
