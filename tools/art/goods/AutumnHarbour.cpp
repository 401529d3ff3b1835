/*
 * Paints a layered harbour scene at two pixels to the unit and saves it as one picture.
 * PaintHarbour reads the scene, the ship and the palette, and ScenePainter then walks the layers
 * from back to front, each thing covering what was drawn before it. Paint texts go through
 * Palette::Mix, while trees and leaves choose single colours through Pick. AutumnHarbourSubject
 * wraps all this in a job.
 */
#include "goods/AutumnHarbour.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include "base/Random.h"
#include "interface/PaperSea.h"

namespace {

constexpr double fullTurn = 2 * std::numbers::pi;

struct House {
  Vec2 at, size;  // its lower left corner, and its walls
  std::string wall, roof;
  // The windows are counted per floor, so 2 and 2 make four.
  int32_t floors = 2, windows = 2;
};
JSON_RECORD(House, at, size, wall, roof, floors, windows)

// So many trees or leaves, scattered between two corners.
struct Scattered {
  int32_t count = 0;
  Vec2 from, to, size;  // the smallest and the largest
  std::vector<std::string> colors;
};
JSON_RECORD(Scattered, count, from, to, size, colors)

struct Pumpkin {
  Vec2 at;  // where it stands
  float radius = 0;
  bool face = false;
};
JSON_RECORD(Pumpkin, at, radius, face)

// From back to front; within a layer in the order of the members.
struct SceneLayer {
  std::vector<PaintedOutline> outlines;
  std::optional<Scattered> trees;
  std::vector<House> houses;
  std::optional<PlacedShip> ship;
  std::vector<WaveRow> waves;
  std::vector<Pumpkin> pumpkins;
  std::optional<Scattered> leaves;
};
JSON_RECORD(SceneLayer, outlines, trees, houses, ship, waves, pumpkins, leaves)

struct Scene {
  Vec2 size;  // as shown; the picture has twice as many pixels
  std::vector<SceneLayer> layers;
};
JSON_RECORD(Scene, size, layers)

class ScenePainter {
 public:
  // Keeps references only, so scene, ship and palette must outlive the painter.
  ScenePainter(cairo_t* cairo, const Scene& scene, const ShipProfile& ship, const Palette& palette)
      : cairo_(cairo), scene_(scene), ship_(ship), palette_(palette) {}

  void Draw() {
    for (const SceneLayer& layer : scene_.layers) {
      for (const PaintedOutline& outline : layer.outlines) Fill(outline.path, outline.paint);
      if (layer.trees) Trees(*layer.trees);
      for (const House& house : layer.houses) Draw(house);
      if (layer.ship) Draw(*layer.ship);
      for (const WaveRow& row : layer.waves)
        DrawWaves(cairo_, row, {0, 0, scene_.size.x, scene_.size.y}, palette_);
      for (const Pumpkin& pumpkin : layer.pumpkins) Draw(pumpkin);
      if (layer.leaves) Leaves(*layer.leaves);
    }
  }

 private:
  // The new path drops whatever was left of an earlier one; otherwise it would be filled too, and
  // would stretch the extents over which the paint is spread.
  void Fill(std::string_view path, std::string_view paint) {
    cairo_new_path(cairo_);
    AddOutline(cairo_, path);
    palette_.Mix(paint).Fill(cairo_);
  }
  // Starts no new path, so the path must be empty here; each fill before it leaves it so.
  void Box(double x, double y, double width, double height, std::string_view paint) {
    cairo_rectangle(cairo_, x, y, width, height);
    palette_.Mix(paint).Fill(cairo_);
  }
  // Without a new path cairo_arc would draw a line from the current point to the start of the
  // circle.
  void Disc(Vec2 at, double radius, Color color) {
    cairo_new_path(cairo_);
    cairo_arc(cairo_, at.x, at.y, radius, 0, fullTurn);
    SetColor(cairo_, color);
    cairo_fill(cairo_);
  }

  void Trees(const Scattered& trees) {
    Random chance(7);
    std::vector<Vec2> places;
    for (int i = 0; i < trees.count; ++i) {
      // One share serves both x and y, so the trees follow the line between the corners and stray
      // from it by at most about 5 units. From (0, 100) to (200, 80), a share of 0.5 gives x = 100
      // and y near 90.
      const float along = chance.Unit();
      places.push_back({trees.from.x + (trees.to.x - trees.from.x) * along,
                        trees.from.y + (trees.to.y - trees.from.y) * along + chance.Range(-5, 5)});
    }
    // Feet further down the picture are nearer, so those trees come last and cover the ones
    // behind. Sizes and colours are drawn from `chance` after this, in the sorted order.
    std::ranges::sort(places, {}, &Vec2::y);
    for (const Vec2 foot : places) {
      const float size = chance.Range(trees.size.x, trees.size.y);
      const Color color = Pick(trees, chance);
      // The trunk ends at 0.7 of the size, under the discs around the crown's middle at 0.78.
      Box(foot.x - size * 0.07, foot.y - size * 0.7, size * 0.14, size * 0.7, "#4A2A28");
      const Vec2 crown = foot - Vec2{0, size * 0.78f};
      const Color shade = Mix(color, Color::Hex(0x3A1838), 0.35f),
                  light = Mix(color, Color::Hex(0xFFE9A8), 0.45f);
      // Three passes model the crown: large dark discs, smaller ones shifted up and to the left so
      // that a dark edge stays at the lower right, and two small lights at the upper left.
      for (const Vec2 part : {Vec2{0.28f, 0.12f}, Vec2{-0.26f, 0.14f}, Vec2{0, -0.14f}}) {
        Disc(crown + part * size, size * 0.42, shade);
      }
      for (const Vec2 part : {Vec2{0.22f, 0.06f}, Vec2{-0.28f, 0.08f}, Vec2{-0.04f, -0.18f}}) {
        Disc(crown + part * size, size * 0.36, color);
      }
      for (const Vec2 part : {Vec2{-0.36f, 0}, Vec2{-0.14f, -0.28f}})
        Disc(crown + part * size, size * 0.16, light);
    }
  }

  void Draw(const House& house) {
    const double left = house.at.x, bottom = house.at.y, width = house.size.x, height = house.size.y;
    // Y grows downwards, so higher means less: a house 20 wide and 30 high that stands at 100 has
    // its top at 70 and its ridge at 61.6.
    const double top = bottom - height, ridge = top - width * 0.42;
    Box(left + width * 0.68, ridge + 1, width * 0.12, width * 0.3, "#5A3038");
    Box(left, top, width, height, house.wall);
    // The roof comes after the walls and reaches 2 units past them on both sides and 1 unit down,
    // which covers their upper edge.
    cairo_move_to(cairo_, left - 2, top + 1);
    cairo_line_to(cairo_, left + width * 0.2, ridge);
    cairo_line_to(cairo_, left + width * 0.8, ridge);
    cairo_line_to(cairo_, left + width + 2, top + 1);
    cairo_close_path(cairo_);
    palette_.Mix(house.roof).Fill(cairo_);
    Box(left - 2, top, width + 4, 1.4, "#3A1830@0.45");
    // Each window sits in the middle of its cell: a wall 20 wide with two windows has columns of
    // 10 and window middles at 5 and 15.
    const double column = width / house.windows, floor = height / house.floors;
    for (int level = 0; level < house.floors; ++level) {
      for (int i = 0; i < house.windows; ++i) {
        const double x = left + column * (i + 0.5), y = top + floor * (level + 0.5);
        // Frame and pane have fixed sizes whatever the size of the house; the pane leaves 0.7 of
        // the frame on each side.
        Box(x - 2.4, y - 3, 4.8, 6, "#5A2E34");
        Box(x - 1.7, y - 2.3, 3.4, 4.6, "down #FFF0B0, #FFB84E");
      }
    }
  }

  void Draw(const PlacedShip& ship) {
    cairo_save(cairo_);
    // Moved before it is scaled, so the place counts in units of the scene and not of the ship.
    cairo_translate(cairo_, ship.at.x, ship.at.y);
    cairo_scale(cairo_, ship.scale, ship.scale);
    DrawShip(cairo_, ship_, ship.colors, palette_);
    cairo_restore(cairo_);
  }

  void Draw(const Pumpkin& pumpkin) {
    cairo_save(cairo_);
    cairo_translate(cairo_, pumpkin.at.x, pumpkin.at.y);
    // From here one unit is the radius and the origin is the point where the pumpkin stands, so
    // its body lies at negative y.
    cairo_scale(cairo_, pumpkin.radius, pumpkin.radius);
    // The order makes the shape: shadow, stalk, then the ribs from the outer pair to the middle
    // one, which hides the foot of the stalk.
    Fill("ellipse 0 0 1.15 0.16", "#20102C@0.5");
    Fill("M-0.1 -1.5 C-0.1 -1.8 0.1 -2 0.35 -2.05 L0.45 -1.85 C0.25 -1.75 0.18 -1.65 0.16 -1.45Z", "#5E6A32");
    Fill("ellipse -0.62 -0.78 0.5 0.72 ellipse 0.62 -0.78 0.5 0.72", "down #E8842C, #9A3A1C");
    Fill("ellipse -0.3 -0.78 0.46 0.8 ellipse 0.3 -0.78 0.46 0.8", "down #F49A36, #B24A1E");
    Fill("ellipse 0 -0.78 0.36 0.84", "down #FFB04A, #C65A22");
    if (pumpkin.face) {
      // Eyes and mouth are one path, so a single gradient runs from the top of the eyes to the
      // bottom of the mouth.
      Fill(
          "M-0.6 -0.85 L-0.38 -1.2 L-0.16 -0.85Z M0.6 -0.85 L0.38 -1.2 L0.16 -0.85Z M-0.66 -0.6 L-0.4 -0.48 "
          "L-0.2 -0.6 L0 -0.46 "
          "L0.2 -0.6 L0.4 -0.48 L0.66 -0.6 C0.5 -0.2 -0.5 -0.2 -0.66 -0.6Z",
          "down #FFF3B0, #FFC23E");
    }
    cairo_restore(cairo_);
  }

  void Leaves(const Scattered& leaves) {
    Random chance(3);
    for (int i = 0; i < leaves.count; ++i) {
      // Here x and y are drawn separately, so leaves fill the whole rectangle between the corners
      // instead of following a line.
      const float x = chance.Range(leaves.from.x, leaves.to.x), y = chance.Range(leaves.from.y, leaves.to.y);
      const float size = chance.Range(leaves.size.x, leaves.size.y);
      cairo_save(cairo_);
      cairo_translate(cairo_, x, y);
      cairo_rotate(cairo_, chance.Range(0, static_cast<float>(fullTurn)));
      // The last transformation acts first on the outline: the leaf is flattened across its own
      // length, then turned, then moved. The outline runs from -1 to 1, so a size of 3 gives a
      // leaf 6 long.
      cairo_scale(cairo_, size, size * chance.Range(0.6f, 1));
      cairo_new_path(cairo_);
      AddOutline(cairo_, "M-1 0 C-0.5 -0.6 0.4 -0.55 1 0 C0.4 0.55 -0.5 0.6 -1 0Z");
      SetColor(cairo_, Pick(leaves, chance));
      cairo_fill(cairo_);
      cairo_restore(cairo_);
    }
  }

  // The colours are looked up with `at`, so an index outside the list throws.
  Color Pick(const Scattered& scattered, Random& chance) const {
    return palette_.Find(scattered.colors.at(chance.Whole(0, static_cast<int32_t>(scattered.colors.size()))));
  }

  cairo_t* cairo_;
  const Scene& scene_;
  const ShipProfile& ship_;
  const Palette& palette_;
};

void PaintHarbour(const ArtFolder& folder) {
  const auto scene = folder.Recipe<Scene>("art/autumn-harbour.json");
  const auto ship = folder.Recipe<ShipProfile>("art/three-master.json");
  const auto palette = folder.Recipe<Palette>("art/palette.json");
  const auto pixels = [](float units) { return static_cast<int>(std::lround(units * 2)); };
  const Picture picture = Picture::Paint(pixels(scene.size.x), pixels(scene.size.y), [&](cairo_t* cairo) {
    // Must be the same factor as in `pixels`, or the scene would not fit the picture.
    cairo_scale(cairo, 2, 2);
    AtPlace("content/art/autumn-harbour.json", [&] { ScenePainter(cairo, scene, ship, palette).Draw(); });
  });
  folder.Save("Events/autumn_puzzle", picture, {.pixelsPerUnit = 200});
}

}  // namespace

Subject AutumnHarbourSubject() {
  return {"autumn-harbour",
          {"content/art/autumn-harbour.json", "content/art/three-master.json", "content/art/palette.json",
           "tools/art/interface/PaperSea.cpp", "tools/art/goods/AutumnHarbour.cpp"},
          [](const ArtFolder& folder) {
            // The job holds the folder by reference, so the folder must live until the job has
            // run.
            return std::vector<std::function<void()>>{[&folder] { PaintHarbour(folder); }};
          }};
}
