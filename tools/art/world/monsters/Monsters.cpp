// The twelve monsters of the sea, and the enemies with bodies of their own. What is above the water is
// painted like everything else, what is below shows dim and in the colour of the sea.
#include "world/WorldSubjects.h"
#include "world/models/LiveModel.h"
#include "world/monsters/Beast.h"
#include "world/render/Render.h"

namespace {

// Turns the recipes for sea creatures into a list of jobs that draw and save them. Each job looks
// its body up in a table by name, builds a new mesh, wounds it if asked, and either paints it from
// several headings onto one sheet or saves it as a model with rig and light. Meshes are not shared
// between jobs. The frame size and the origin within it are used for both painting and sheet data,
// and these have to agree.
constexpr int kFrame = 192;

// `body` picks the entry in kBodies. Files are named by `number` for monsters and enemies, and by
// `name` for those under `life`.
struct MonsterLook {
  int32_t number = 0;  // the monster's own, or the enemy's row in the table of names
  std::string name, body;
  Hide hide;
  Color water;         // of its home
  float scale = 0.9f;  // within the frame
  float frame = 5.3f;  // the frame's width in the game, in units
};
JSON_RECORD(MonsterLook, number, name, body, hide, water, scale, frame)

struct MonsterRecipes {
  std::vector<MonsterLook> monsters, enemies;
  std::vector<MonsterLook> life;  // harms nobody, and is seen only as a model of its name
};
JSON_RECORD(MonsterRecipes, monsters, enemies, life)

struct Body {
  // Comes first: the rig method gets the finished mesh and may write part numbers into it.
  BeastMaker make;
  Rig (*rig)(Mesh& beast);  // how it moves
};
Rig Still(Mesh&) {
  return {};
}
Rig Fish(Mesh& beast) {
  return AddSpine(beast, Stroke::Sideways);
}
Rig Whale(Mesh& beast) {
  return AddSpine(beast, Stroke::Upwards);
}
Rig Turtles(Mesh& beast) {
  return AddPaddles(beast, {54, 41}, 0.3f);
}
Rig Crabs(Mesh& beast) {
  return AddPaddles(beast, {32, 42}, 0.13f);
}
// The keys are what recipes write as `body`. The dragon's rig needs no mesh, because her parts are
// numbered while she is built.
const std::map<std::string, Body> kBodies = {{"Turtle", {Turtle, Turtles}},
                                             {"LavaTortoise", {LavaTortoise, Turtles}},
                                             {"Crab", {Crab, Crabs}},
                                             {"Isopod", {Isopod, Whale}},
                                             {"Pike", {Pike, Fish}},
                                             {"Shark", {Shark, Fish}},
                                             {"Orca", {Orca, Whale}},
                                             {"Dolphin", {Dolphin, Whale}},
                                             {"Eel", {Eel, Fish}},
                                             {"Anglerfish", {Anglerfish, Fish}},
                                             {"Sawray", {Sawray, Whale}},
                                             {"Crocodile", {Crocodile, Fish}},
                                             {"Salamander", {Salamander, Fish}},
                                             {"Kraken", {Kraken, KrakenRig}},
                                             {"PumpkinShip", {PumpkinShip, Still}},
                                             {"Dragon", {Dragon, [](Mesh&) { return DragonRig(); }}}};

// Gashes all over, and harpoons that stuck.
void Wound(Mesh& mesh) {
  // Goes before the harpoons add their materials, so wood, iron and rope get no gashes.
  for (Material& material : mesh.materials) {
    // The old paint is copied into the new one, which runs it first and then changes its result.
    material.paint = [paint = material.paint](const Spot& at, Surface& surface) {
      static const Rgb kGash = Light(0xA81824);
      paint(at, surface);
      const Vec3 p = at.place * 0.055f + Vec3{11, 7, 0.5f};
      // Lines where the grain passes 0.5, kept only where a second, coarser grain is high. That
      // breaks endless lines into single gashes.
      const float gash = SmoothStep(0.030f, 0.014f, std::fabs(Grain(p) - 0.5f)) *
                         SmoothStep(0.45f, 0.6f, Grain(p * 0.7f + Vec3{5, 0, 0}));
      surface.colour = Mix(surface.colour * 0.82f, kGash, gash);
      surface.glow *= 0.6f;
    };
  }
  const int shaft = mesh.Plain(0xE0A860), iron = mesh.Plain(0x5A6272, 0.6f), rope = mesh.Plain(0xD8C49A);
  for (int i = 0; i < 4; ++i) {
    // Four places along the back, at x = -34, -12, 10 and 32, on alternating sides.
    const Vec2 near{-34 + 22 * static_cast<float>(i), i % 2 ? -7.0f : 9.0f};
    const Spot* highest = nullptr;
    for (const Spot& point : mesh.points) {
      // Only skin that faces up is considered, so a harpoon does not start from a belly or a steep
      // flank.
      if (Distance(point.place.Flat(), near) < 9 && point.normal.z > 0.4f &&
          (!highest || point.place.z > highest->place.z)) {
        highest = &point;
      }
    }
    // No harpoon where the beast has no such point or lies less than 3 above the water.
    if (!highest || highest->place.z < 3) continue;
    // Part and place are copied out before the tubes are added: new points can move the array, and
    // `highest` points into it. With the part of its spot, a harpoon moves with the flesh it
    // sticks in.
    mesh.part = highest->part;
    const Vec3 wound = highest->place,
               out = Normalized({-0.5f + 0.9f * Chance(i, 1), -0.6f + 1.2f * Chance(i, 2), 1});
    mesh.Tube(wound - out * 3, wound + out * 5, 1.8f, 1.3f, iron, 6);
    mesh.Tube(wound + out * 5, wound + out * 27, 1.8f, 1.6f, shaft, 6);
    mesh.Tube(wound + out * 26, wound + out * 18 + Vec3{-7, 0, -8}, 0.7f, 0.7f, rope, 5);
  }
}

void PaintFrame(const MonsterLook& look, float heading, bool damaged, Picture& sheet, int left, int top) {
  Mesh beast = kBodies.at(look.body).make(look.hide);
  if (damaged) Wound(beast);
  // After the wounds, whose places count along the beast's own axes, so the harpoons stick in the
  // same spots at every heading.
  beast.TurnAboutZ(TurnOnGround(heading));

  View above;
  above.width = above.height = kFrame;
  above.origin = {kFrame / 2, 115};
  above.scale = look.scale;
  above.inkStep = 3;
  // Copied after origin and scale are set, so both pictures cover each other exactly.
  View below = above;
  below.line = 0;
  below.samples = 2;
  below.WithoutWater();

  const Canvas dry = Exposure(beast, above).Develop(beast);
  Canvas whole =
      Exposure(beast, below, {.skyMaps = 8, .skyResolution = 64, .sunResolution = 256}).Develop(beast);
  for (size_t i = 0; i < whole.pixels.size(); ++i) {
    // The whole beast is drawn 62% towards the water's colour and at 62% of its opacity. The dry
    // part then goes on top and hides it wherever the beast is above water.
    const Color dim = Mix(whole.pixels[i], look.water, 0.62f).WithAlpha(whole.pixels[i].a * 0.62f);
    whole.pixels[i] = Over(dim, dry.pixels[i]);
  }
  whole.CopyTo(sheet, left, top);
}

// `names` are the cells of the whole animal, the first one heading for `start`, the others counter-clockwise.
void PaintSheet(const std::string& path, const MonsterLook& look, const std::vector<std::string>& names,
                float start, const ArtFolder& folder) {
  const auto headings = static_cast<int>(names.size());
  constexpr int kColumns = 4;
  // Whole animals first, then as many damaged ones. Four headings fill 2 rows, sixteen fill 8; an
  // odd number would not fill the last row.
  Picture sheet(kFrame * kColumns, kFrame * 2 * headings / kColumns);
  // The pivot is the origin used in PaintFrame, 115 from the top, counted from the bottom as a
  // share: about 0.4.
  PictureData data{.pixelsPerUnit = kFrame / look.frame, .pivot = {0.5f, 1 - 115.0f / kFrame}};
  for (int i = 0; i < 2 * headings; ++i) {
    const int left = i % kColumns * kFrame, top = i / kColumns * kFrame;
    const bool damaged = i >= headings;
    const float heading = start + 2 * kPi * static_cast<float>(i % headings) / static_cast<float>(headings);
    PaintFrame(look, heading, damaged, sheet, left, top);
    // With four names, cell 5 is damaged and has index 1, so it becomes "dup".
    data.cells.push_back(
        {(damaged ? "d" : "") + names[static_cast<size_t>(i % headings)], left, top, kFrame, kFrame});
  }
  folder.Save(path, sheet, data);
}

// The same animal for the game to draw, as large as on the pictures when ships are.
void SaveModel(const std::string& path, const MonsterLook& look, bool damaged, const ArtFolder& folder) {
  constexpr float kUnitsOfShips = 0.91f / 32;
  // Turning changes the mesh itself, so each yaw starts from a new one.
  const auto build = [&](float yaw) {
    Mesh beast = kBodies.at(look.body).make(look.hide);
    if (damaged) Wound(beast);
    beast.TurnAboutZ(yaw);
    return beast;
  };
  Mesh beast = build(0);
  // Before the model takes the mesh, because the rig may still number its points.
  const Rig rig = kBodies.at(look.body).rig(beast);
  const std::vector<LightAllRound> light = LightFromAllSides(build);
  LiveModel model{beast, beast, light, rig, {}};
  // From frame pixels to the scale of ships: the default look gives 0.9 * 5.3 / 192 / (0.91 / 32),
  // about 0.87.
  model.size = look.scale * look.frame / kFrame / kUnitsOfShips;
  model.Save(folder, "Models3D/" + path + (damaged ? "_damaged" : ""));
}

}  // namespace

// Nothing is drawn here; the caller runs the jobs. They refer to `folder`, which must outlive
// them, but hold copies of their looks, since the recipes are gone when this returns.
std::vector<std::function<void()>> MonsterJobs(const ArtFolder& folder) {
  const auto recipes = folder.Recipe<MonsterRecipes>("art/monsters.json");
  std::vector<std::function<void()>> jobs;
  const auto add = [&](const std::string& list, const std::vector<MonsterLook>& looks,
                       const std::string& path, const std::vector<std::string>& names, float start) {
    for (size_t i = 0; i < looks.size(); ++i) {
      const MonsterLook& look = looks[i];
      // Looked up before any job exists, with the place in the recipes at hand for a message.
      Named(kBodies, look.body, "content/art/monsters.json: " + list + "[" + std::to_string(i) + "].body");
      jobs.push_back(
          [=, &folder] { PaintSheet(path + std::to_string(look.number), look, names, start, folder); });
      for (const bool damaged : {false, true}) {
        jobs.push_back(
            [=, &folder] { SaveModel(path + std::to_string(look.number), look, damaged, folder); });
      }
    }
  };
  std::vector<std::string> sixteen;
  for (int i = 0; i < 16; ++i) sixteen.push_back(std::to_string(i));
  add("enemies", recipes.enemies, "Ships/npc_", sixteen, 0);
  // Each looks into a corner of the screen, the first into the upper right one.
  add("monsters", recipes.monsters, "Monsters/", {"right", "up", "left", "down"}, kPi / 4);
  // These get a single whole model, with no sheet and no damaged form.
  for (const MonsterLook& look : recipes.life)
    jobs.push_back([=, &folder] { SaveModel(look.name, look, false, folder); });
  return jobs;
}
