// What flies through the air: balls that tumble; a skull, harpoons and a missile that point where they fly.
// Few pixels of them are seen, so each has one bold mark.
#include "base/Json.h"
#include "world/WorldSubjects.h"
#include "world/render/Grain.h"
#include "world/render/Render.h"

namespace {

enum class ShellShape { Ball, Lumpy, IceBall, Crystal, Skull, Missile, Harpoon };
ENUM_NAMES(ShellShape, Ball, Lumpy, IceBall, Crystal, Skull, Missile, Harpoon)
enum class ShellMarks { None, Pits, Bore, Fuse, Veins, Dots, Hearts, Face, Cracks, Sockets, Patches };
ENUM_NAMES(ShellMarks, None, Pits, Bore, Fuse, Veins, Dots, Hearts, Face, Cracks, Sockets, Patches)

struct ShellRecipe {
  ShellShape shape = ShellShape::Ball;
  ShellMarks marks = ShellMarks::None;
  Color dark, light;
  std::vector<Color> mark;  // any of them
  bool markGlows = false;
  float shine = 0, glow = 0;
};
JSON_RECORD(ShellRecipe, shape, marks, dark, light, mark, markGlows, shine, glow)

constexpr int kFrames = 16, kFrameSize = 64;
constexpr float kRadius = 24;

// ---- Marks, by the way out from the middle of the ball: y to its top, z to its face

float ToWay(Vec3 out, Vec3 way) {
  return Angle(Cross(out, Normalized(way)).Length(), Dot(out, Normalized(way))) * 180 / kPi;
}

// How deep a round dent of this radius is, in degrees, from 0 to 1.
float Dent(Vec3 out, Vec3 way, float radius) {
  return std::sqrt(std::max(0.0f, 1 - ToWay(out, way) / radius));
}

constexpr Vec3 kEyes[] = {{-0.42f, 0.06f, 0.9f}, {0.42f, 0.06f, 0.9f}}, kNose = {0, -0.3f, 0.95f};

bool IsHeart(Vec3 out, Vec3 way, float size) {
  if (Dot(out, way) < 0.4f) return false;
  const float x = Dot(out, Normalized(Cross({0, 1, 0}, way))) / size, y = out.y / size + 0.25f;
  const float round = x * x + y * y - 1;
  return round * round * round - x * x * y * y * y <= 0;
}

bool IsFace(Vec3 out, Vec3 way) {
  if (Dot(out, way) < 0.3f) return false;
  const float x = std::fabs(Dot(out, Normalized(Cross({0, 1, 0}, way)))), y = out.y;
  const bool isEye = y > 0.08f && y < 0.5f - 1.4f * std::fabs(x - 0.36f);
  const bool isTooth = y > -0.3f && std::fabs(x - 0.2f) < 0.08f;
  return isEye || (y > -0.5f && y < -0.14f && x < 0.72f + 0.7f * y && !isTooth);
}

// The twelve corners of the solid whose faces are twenty equal triangles.
std::vector<Vec3> Corners() {
  constexpr float kGolden = 1.618034f;
  std::vector<Vec3> corners;
  for (const float side : {-1.0f, 1.0f})
    for (const float end : {-kGolden, kGolden})
      for (const Vec3 corner : {Vec3{side, end, 0}, Vec3{0, side, end}, Vec3{end, 0, side}})
        corners.push_back(Normalized(corner));
  return corners;
}

// Which of the marks' colours a place has, from 1 on; 0 for none.
int MarkAt(ShellMarks marks, Vec3 out) {
  static const std::vector<Vec3> kCorners = Corners();
  switch (marks) {
    case ShellMarks::None:
      return 0;
    case ShellMarks::Pits:
      return Grain(out * 4 + Vec3{20, 20, 20}) < 0.22f;
    case ShellMarks::Bore:
      return ToWay(out, {0, 0, 1}) < 26;
    case ShellMarks::Fuse:
      return ToWay(out, {0, 0, 1}) < 24;
    case ShellMarks::Veins:
      return std::fabs(RoughGrain(out * 2.6f + Vec3{20, 20, 20}, 2) - 0.5f) < 0.045f;
    case ShellMarks::Cracks:
      return std::fabs(RoughGrain(out * 2.2f + Vec3{29, 20, 20}, 2) - 0.5f) < 0.055f;
    case ShellMarks::Dots:
      for (int i = 0; i < 40; ++i) {
        const float up = 1 - (static_cast<float>(i) + 0.5f) / 20;
        if (ToWay(out, Heading(static_cast<float>(i) * 2.4f) * std::sqrt(1 - up * up) + Vec3{0, 0, up}) < 13)
          return i + 1;
      }
      return 0;
    case ShellMarks::Hearts:
      for (const float side : {-1.0f, 1.0f})
        if (IsHeart(out, {side, 0, 0}, 0.45f) || IsHeart(out, {0, 0, side}, 0.45f)) return 1;
      return 0;
    case ShellMarks::Face:
      return IsFace(out, {0, 0, 1}) || IsFace(out, {0, 0, -1});
    case ShellMarks::Sockets:
      return Dent(out, kEyes[0], 20) > 0 || Dent(out, kEyes[1], 20) > 0 || Dent(out, kNose, 7) > 0 ||
             (out.z > 0.45f && out.y > -0.62f && out.y < -0.4f && Fraction(out.x * 5 + 0.14f) < 0.28f);
    case ShellMarks::Patches:
      return std::ranges::any_of(kCorners, [&](Vec3 corner) { return ToWay(out, corner) < 22; });
  }
  return 0;
}

// ---- Shapes

// A point of the model, given by its shares along three ways of the space.
struct Stand {
  Vec3 side, up, face;
  Vec3 operator()(Vec3 at) const { return side * at.x + up * at.y + face * at.z; }
};

// One full turn about a leaning axis; what points ahead has a frame for each heading instead.
Stand StandAt(ShellShape shape, int frame) {
  constexpr Vec3 kRight = {1, 0, 0}, kScreenUp = {0, kGroundShare, kUprightShare};
  const float angle = static_cast<float>(frame) * 2 * kPi / kFrames;
  if (shape == ShellShape::Skull) {  // which looks at the viewer too
    const Vec3 face = Normalized(kRight * Cos(angle) + kScreenUp * (Sin(angle) * 0.6f) + kToCamera * 1.3f);
    const Vec3 side = Normalized(Cross(kScreenUp, face));
    return {side, Cross(face, side), face};
  }
  if (shape == ShellShape::Missile || shape == ShellShape::Harpoon) {
    const Vec3 ahead = kRight * Cos(angle) + kScreenUp * Sin(angle), side = Cross(kToCamera, ahead);
    return {side, Cross(ahead, side), ahead};
  }
  const Vec3 axis = Normalized(kRight * 0.35f + kScreenUp + kToCamera * 0.3f);
  const Vec3 first = Normalized(Cross(axis, kToCamera)), second = Cross(axis, first);
  const Vec3 face = first * Sin(angle) - second * Cos(angle);
  return {Cross(axis, face), axis, face};
}

// How far the surface is from the middle, where a plain ball has 1.
Vec3 Shaped(ShellShape shape, Vec3 out) {
  if (shape == ShellShape::Lumpy) return out * (1 + 0.3f * (Grain(out * 3.1f + Vec3{20, 20, 20}) - 0.5f));
  if (shape != ShellShape::Skull) return out;
  Vec3 at = out * Vec3{out.y > 0 ? 0.94f : 0.84f, 0.96f, 1.05f};
  if (out.z > 0 && out.y < -0.05f) {  // the jaw
    const float jaw = Clamp01(-2.2f * out.y) * Clamp01(1.6f * out.z);
    at = at * Vec3{1 - 0.28f * jaw, 1, 1} + Vec3{0, -0.14f * jaw, 0.04f * jaw};
  }
  const float hollow =
      0.26f * (Dent(out, kEyes[0], 19) + Dent(out, kEyes[1], 19)) + 0.14f * Dent(out, kNose, 9);
  return at - out * hollow;
}

// Flat facets: the twenty triangles, or each of them in four.
void AddFacets(Mesh& mesh, int material, bool isFine, const std::function<Vec3(Vec3)>& turned) {
  const std::vector<Vec3> corners = Corners();
  const auto add = [&](Vec3 a, Vec3 b, Vec3 c) {
    const auto uneven = [](Vec3 out) {
      return out * (0.94f + 0.2f * Chance(Floor(out.x * 50), Floor(out.y * 50), Floor(out.z * 50)));
    };
    const Vec3 places[] = {turned(uneven(a)), turned(uneven(b)), turned(uneven(c))};
    Vec3 normal = Normalized(Cross(places[1] - places[0], places[2] - places[0]));
    if (Dot(normal, places[0]) < 0) normal = -normal;
    const auto first = static_cast<int>(mesh.points.size());
    for (const Vec3 place : places) mesh.Point(place * kRadius, normal);
    mesh.triangles.push_back({first, first + 1, first + 2, material});
  };
  for (size_t i = 0; i < corners.size(); ++i) {
    for (size_t j = i + 1; j < corners.size(); ++j) {
      for (size_t k = j + 1; k < corners.size(); ++k) {
        const Vec3 a = corners[i], b = corners[j], c = corners[k];
        constexpr float kNeighbours = 0.4f;  // cosine
        if (Dot(a, b) < kNeighbours || Dot(b, c) < kNeighbours || Dot(c, a) < kNeighbours) continue;
        if (!isFine) {
          add(a, b, c);
          continue;
        }
        const Vec3 ab = Normalized(a + b), bc = Normalized(b + c), ca = Normalized(c + a);
        add(a, ab, ca), add(b, bc, ab), add(c, ca, bc), add(ab, bc, ca);
      }
    }
  }
}

// Along the heading, which is the third way of the stand.
void AddMissile(Mesh& mesh, const ShellRecipe& recipe, const Stand& stand) {
  const auto tube = [&](float from, float to, float radiusFrom, float radiusTo, Color colour) {
    mesh.Tube(stand({0, 0, from}) * kRadius, stand({0, 0, to}) * kRadius, radiusFrom * kRadius,
              radiusTo * kRadius, mesh.Plain(ToLight(colour), recipe.shine), 14);
  };
  tube(-1.1f, -0.9f, 0.2f, 0.26f, recipe.dark);
  tube(-0.9f, 0.4f, 0.28f, 0.28f, recipe.light);
  tube(0.4f, 0.56f, 0.29f, 0.29f, recipe.mark.back());
  tube(0.56f, 0.85f, 0.28f, 0.2f, recipe.mark.front());
  tube(0.85f, 1.15f, 0.2f, 0.02f, recipe.mark.front());
  const int fins = mesh.Plain(ToLight(recipe.mark.front()), recipe.shine);
  for (const Vec3 out : {Vec3{1, 0, 0}, Vec3{-1, 0, 0}, Vec3{0, 1, 0}, Vec3{0, -1, 0}})
    mesh.Tube(stand(out * 0.28f + Vec3{0, 0, -0.5f}) * kRadius,
              stand(out * 0.66f + Vec3{0, 0, -1.1f}) * kRadius, 0.14f * kRadius, 0.1f * kRadius, fins, 5);
}

void AddHarpoon(Mesh& mesh, const ShellRecipe& recipe, const Stand& stand) {
  const int shaft = mesh.Plain(ToLight(recipe.dark)), head = mesh.Plain(ToLight(recipe.light), recipe.shine),
            ring = mesh.Plain(ToLight(recipe.mark.front()), recipe.shine);
  const auto tube = [&](Vec3 from, Vec3 to, float radiusFrom, float radiusTo, int material) {
    mesh.Tube(stand(from) * kRadius, stand(to) * kRadius, radiusFrom * kRadius, radiusTo * kRadius, material,
              8);
  };
  tube({0, 0, -1.15f}, {0, 0, 0.5f}, 0.09f, 0.09f, shaft);
  tube({0, 0, 0.3f}, {0, 0, 0.52f}, 0.16f, 0.16f, ring);
  tube({0, 0, 0.5f}, {0, 0, 1.2f}, 0.22f, 0.01f, head);
  for (const float side : {-1.0f, 1.0f})
    tube({side * 0.1f, 0, 0.75f}, {side * 0.42f, 0, 0.3f}, 0.1f, 0.03f, head);
}

// ---- Pictures

int Painted(Mesh& mesh, const ShellRecipe& recipe) {
  return mesh.Add({[&recipe](const Spot& at, Surface& surface) {
    const float down = at.v * kPi, around = at.u * 2 * kPi;
    const Vec3 out = {Sin(down) * Cos(around), Cos(down), Sin(down) * Sin(around)};
    const bool isFaceted = recipe.shape == ShellShape::IceBall || recipe.shape == ShellShape::Crystal;
    const float tone = isFaceted ? Clamp01(0.5f + 0.5f * at.normal.z + 0.3f * at.normal.x)
                                 : RoughGrain(out * 2.4f + Vec3{20, 20, 20}, 3);
    const int mark = isFaceted ? 0 : MarkAt(recipe.marks, out);
    surface.colour = mark > 0 ? ToLight(recipe.mark[static_cast<size_t>(mark) % recipe.mark.size()])
                              : Mix(ToLight(recipe.dark), ToLight(recipe.light), tone);
    surface.glow = mark > 0 && recipe.markGlows ? 1.6f : recipe.glow;
    surface.shine = recipe.shine;
  }});
}

Canvas Shell(const ShellRecipe& recipe, int frame) {
  const Stand stand = StandAt(recipe.shape, frame);
  Mesh mesh;
  const int material = Painted(mesh, recipe);
  if (recipe.shape == ShellShape::Missile) {
    AddMissile(mesh, recipe, stand);
  } else if (recipe.shape == ShellShape::Harpoon) {
    AddHarpoon(mesh, recipe, stand);
  } else if (recipe.shape == ShellShape::IceBall || recipe.shape == ShellShape::Crystal) {
    AddFacets(mesh, material, recipe.shape == ShellShape::IceBall, stand);
  } else {
    mesh.Grid(40, 24, material, Facing::Front, [&](float u, float v) {
      const float down = v * kPi, around = u * 2 * kPi;
      const Vec3 out = {Sin(down) * Cos(around), Cos(down), Sin(down) * Sin(around)};
      return GridPoint(stand(Shaped(recipe.shape, out)) * kRadius, u, v);
    });
  }
  View view;
  view.width = view.height = kFrameSize;
  view.origin = {kFrameSize / 2.0f, kFrameSize / 2.0f};
  view.ink = 0;
  view.lineWidth = 3;  // it is shown at a quarter of its size
  view.line = 0.9f;
  return Exposure(mesh, view.WithoutWater(), {.skyResolution = 64, .sunResolution = 128}).Develop(mesh);
}

}  // namespace

// One sheet for all of them, so that a battle of many kinds is drawn at once: a row each.
std::vector<std::function<void()>> ShellJobs(const ArtFolder& folder) {
  const auto recipes = folder.Recipe<std::map<std::string, ShellRecipe>>("art/shells.json");
  return {[=, &folder] {
    Picture sheet(kFrames * kFrameSize, static_cast<int>(recipes.size()) * kFrameSize);
    PictureData data{.pixelsPerUnit = 2 * kRadius};
    int row = 0;
    for (const auto& [name, recipe] : recipes) {
      for (int frame = 0; frame < kFrames; ++frame) {
        const int left = frame * kFrameSize, top = row * kFrameSize;
        Shell(recipe, frame).CopyTo(sheet, left, top);
        data.cells.push_back({name + std::to_string(frame), left, top, kFrameSize, kFrameSize});
      }
      ++row;
    }
    folder.Save("Effects/shells", sheet, data);
  }};
}
