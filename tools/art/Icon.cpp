/*
 * Paints icons from recipes and offers each sheet of them as a Subject. IconJobs reads the recipes
 * once and makes one job per picture, which draws through IconPainter and saves the result. Draw
 * first lets Place flatten the nested parts into a list of Placed shapes, from the lowest to the
 * topmost. It then paints in layers: the glow, the ink around everything, and the bodies one by
 * one.
 */
#include "Icon.h"

#include <algorithm>
#include <memory>
#include <numbers>

#include "Drawing.h"

namespace {

constexpr Color ink = Color::Hex(0x0A1328, 0.96f);
constexpr double inkAround = 2.1;
constexpr Vec2 lightFrom = {9, 4}, lightTo = {37, 46};

// A shape where it stands on the icon, all parts around it taken apart.
struct Placed {
  // Points into the icon or the painter's parts, which must both outlive the list.
  const IconShape* shape = nullptr;
  cairo_matrix_t place{};
  // The product of all scales around the shape, which Cover needs to turn widths on the icon's
  // grid into the shape's own units.
  double scale = 1;
  std::string material;
  // Replacements for the shapes inside a part; empty for a shape with an outline.
  std::map<std::string, std::string> materials;

  // Fills the shape's area, made larger by `grow` on every side and moved by `shift`, with the current
  // source.
  void Cover(cairo_t* cairo, double grow = 0, Vec2 shift = {}) const {
    cairo_save(cairo);
    // The shift comes before the shape's own matrix, so it is measured on the icon's grid however
    // the shape is turned. The source was fixed to the grid when it was set, so the light does not
    // turn with the shape either.
    cairo_translate(cairo, shift.x, shift.y);
    cairo_transform(cairo, &place);
    cairo_new_path(cairo);
    AddOutline(cairo, shape->path);
    cairo_set_line_join(cairo, CAIRO_LINE_JOIN_ROUND);
    cairo_set_line_cap(cairo, shape->blunt ? CAIRO_LINE_CAP_BUTT : CAIRO_LINE_CAP_ROUND);
    // A stroke lies half on each side of its outline, hence the 2. To grow by 2.1 at scale 0.5,
    // the line must be 8.4 units wide, which is 4.2 on the icon and 2.1 on each side.
    const double margin = 2 * grow / scale;
    if (shape->width > 0) {
      cairo_set_line_width(cairo, shape->width + margin);
      cairo_stroke(cairo);
    } else {
      cairo_set_line_width(cairo, margin);
      // Stroking widens the area beyond its outline, and preserve keeps the path for the fill that
      // follows.
      if (margin > 0) cairo_stroke_preserve(cairo);
      cairo_fill(cairo);
    }
    cairo_restore(cairo);
  }

  // The smallest box around the shape on the icon's grid.
  Rect Extents(cairo_t* cairo) const {
    double left, top, right, bottom;
    cairo_save(cairo);
    cairo_transform(cairo, &place);
    cairo_new_path(cairo);
    AddOutline(cairo, shape->path);
    // Restored before measuring, so that the box is in the icon's units. It surrounds the outline
    // alone, without the width of a line.
    cairo_restore(cairo);
    cairo_path_extents(cairo, &left, &top, &right, &bottom);
    cairo_new_path(cairo);
    const auto at = [](double x, double y) { return Vec2{static_cast<float>(x), static_cast<float>(y)}; };
    return {at(left, top), at(right, bottom)};
  }
};

// Light on the edge towards the lamp, shade on the other one: the shape less itself moved a little.
void DrawEdge(cairo_t* cairo, const Placed& shape, Vec2 shift, Color color) {
  // The group keeps the erasing below away from what is already on the icon. A shift to the right
  // and down leaves a strip along the upper left edge. Popping the group also brings back the
  // former operator.
  cairo_push_group(cairo);
  SetColor(cairo, color);
  shape.Cover(cairo);
  cairo_set_operator(cairo, CAIRO_OPERATOR_DEST_OUT);
  SetColor(cairo, {0, 0, 0, 1});
  shape.Cover(cairo, 0, shift);
  cairo_pop_group_to_source(cairo);
  cairo_paint(cairo);
}

// The gradient spans the icon and not the shape, so flat shapes side by side share one light. The
// four tones are there because Material checks their number.
void DrawFlatBody(cairo_t* cairo, const Placed& shape, const std::vector<Color>& tones) {
  SetLinearGradient(cairo, lightFrom, lightTo,
                    {{0, tones[0]}, {0.30, tones[1]}, {0.66, tones[2]}, {1, tones[3]}});
  shape.Cover(cairo);
}

// Here the gradient follows the shape's own box. With a radius of 10 the first tone sits 4.2 left
// of and 4.5 above the centre, and the last is reached at 12.2.
void DrawRoundBody(cairo_t* cairo, const Placed& shape, const std::vector<Color>& tones) {
  const Rect box = shape.Extents(cairo);
  const Vec2 center = box.Center();
  const float radius = std::max(box.Width(), box.Height()) / 2;
  SetRadialGradient(cairo, center - Vec2{0.42f, 0.45f} * radius, center, radius * 1.22,
                    {{0, tones[0]}, {0.28, tones[1]}, {0.7, tones[2]}, {1, tones[3]}});
  shape.Cover(cairo);

  // The sea throws a little light back from below.
  DrawEdge(cairo, shape, Vec2{-0.03f, -0.05f} * radius, Color::Hex(0x9CC4F2, 0.25f));

  cairo_save(cairo);
  cairo_translate(cairo, center.x - radius * 0.42, center.y - radius * 0.5);
  cairo_rotate(cairo, -0.7);
  cairo_scale(cairo, 1, 0.6);
  cairo_arc(cairo, 0, 0, radius * 0.2, 0, 2 * std::numbers::pi);
  SetColor(cairo, {1, 1, 1, 0.75f});
  cairo_fill(cairo);
  cairo_restore(cairo);
}

void DrawGlow(cairo_t* cairo, Color color) {
  // Ends just inside the grid's edge at 24 with no opacity, so painting the whole surface leaves
  // no visible border.
  SetRadialGradient(cairo, {24, 24}, {24, 24}, 23.25,
                    {{0, color}, {0.55, color.WithAlpha(color.a * 0.45f)}, {1, color.WithAlpha(0)}});
  cairo_paint(cairo);
}

// Cairo applies the last call first: the grid's centre goes to the origin, is scaled and mirrored,
// turned, and moved to its place. Mirroring the whole comes at the end and turns x into 48 - x, so
// a shape at 10 stands at 38.
cairo_matrix_t PlaceOf(const IconShape& shape, bool mirrorWhole) {
  cairo_matrix_t place;
  cairo_matrix_init_identity(&place);
  if (mirrorWhole) {
    cairo_matrix_translate(&place, 48, 0);
    cairo_matrix_scale(&place, -1, 1);
  }
  cairo_matrix_translate(&place, shape.at.x, shape.at.y);
  cairo_matrix_rotate(&place, shape.turn * std::numbers::pi / 180);
  cairo_matrix_scale(&place, shape.mirror ? -shape.scale : shape.scale, shape.scale);
  cairo_matrix_translate(&place, -24, -24);
  return place;
}

void Place(const std::vector<IconShape>& shapes, const IconParts& parts, const Placed& inside,
           std::vector<Placed>& all, int depth = 0) {
  // Parts may be nested eight deep; anything deeper is taken for a circle.
  if (depth > 8) throw std::runtime_error("a part contains itself");
  const auto replaced = [&](const std::string& material) {
    const auto found = inside.materials.find(material);
    return found == inside.materials.end() ? material : found->second;
  };
  for (const IconShape& shape : shapes) {
    for (const bool mirrored : {false, true}) {
      if (mirrored && !shape.both) continue;
      Placed placed{
          &shape, PlaceOf(shape, mirrored), inside.scale * shape.scale, replaced(shape.material), {}};
      // The shape's own matrix works first, then that of its surroundings. Inside a part, `both`
      // therefore mirrors across the middle of the part's grid.
      cairo_matrix_multiply(&placed.place, &placed.place, &inside.place);
      if (shape.part.empty()) {
        all.push_back(std::move(placed));
        continue;
      }
      // A shape that names a part is not drawn itself: it hands on its place, scale and materials,
      // while its outline, width, opacity and marks have no effect.
      const auto part = parts.find(shape.part);
      if (part == parts.end()) throw std::runtime_error("unknown part \"" + shape.part + '"');
      placed.materials = inside.materials;
      // New names are looked up in the outer replacements, not in the map being filled, so the
      // entries cannot affect each other. If the surroundings turn iron into gold, a part's wood →
      // iron becomes wood → gold.
      for (const auto& [from, to] : shape.materials) placed.materials[from] = replaced(to);
      Place(part->second, parts, placed, all, depth + 1);
    }
  }
}

}  // namespace

const std::vector<Color>& IconPainter::Material(const std::string& name) const {
  const auto found = palette_.materials.find(name);
  if (found == palette_.materials.end()) throw std::runtime_error("unknown material \"" + name + '"');
  if (found->second.size() != 4) throw std::runtime_error("material \"" + name + "\" needs four tones");
  return found->second;
}

void IconPainter::Draw(cairo_t* cairo, const Icon& icon) const {
  Placed whole;
  whole.place = PlaceOf(IconShape{.scale = icon.scale}, false);
  whole.scale = icon.scale;
  std::vector<Placed> shapes;
  Place(icon.shapes, parts_, whole, shapes);

  if (icon.glow.a > 0) DrawGlow(cairo, icon.glow);
  // The ink of all shapes goes down before any body, so it shows around the whole and never covers
  // a neighbour.
  SetColor(cairo, ink);
  for (const Placed& placed : shapes) {
    if (!placed.shape->mark && !placed.shape->inlaid) placed.Cover(cairo, inkAround);
  }
  for (const Placed& placed : shapes) {
    const IconShape& shape = *placed.shape;
    const std::vector<Color>& tones = Material(placed.material);
    // Ink, body and edges are gathered in a group and fade as one; otherwise the lower layers
    // would show through the upper ones. The pop below must keep the same condition.
    if (shape.opacity < 1) cairo_push_group(cairo);
    if (!shape.mark && !shape.inlaid && shape.gap > 0) {
      SetColor(cairo, ink);
      // This second ink lies on the shapes already painted and separates them from this one.
      placed.Cover(cairo, shape.gap);
    }
    if (shape.round) {
      DrawRoundBody(cairo, placed, tones);
    } else {
      DrawFlatBody(cairo, placed, tones);
      if (!shape.mark) {
        DrawEdge(cairo, placed, {0.9f, 1.15f}, {1, 1, 1, 0.55f});
        DrawEdge(cairo, placed, {-0.9f, -1.15f}, Color::Hex(0x1A0C04, 0.30f));
      }
    }
    if (shape.opacity < 1) {
      cairo_pop_group_to_source(cairo);
      cairo_paint_with_alpha(cairo, shape.opacity);
    }
  }
}

namespace {

// The recipes are read while the jobs are listed and then shared unchanged, so the jobs can run
// side by side. They keep a reference to the folder, which must outlive them.
std::vector<std::function<void()>> IconJobs(const ArtFolder& folder, const std::string& file) {
  const auto sheet = std::make_shared<const IconSheet>(folder.Recipe<IconSheet>(file));
  const auto painter = std::make_shared<const IconPainter>(folder.Recipe<Palette>("art/palette.json"),
                                                           folder.Recipe<IconParts>("art/icon-parts.json"));
  std::vector<std::function<void()>> jobs;
  const auto add = [&](const std::string& path, const std::string& name) {
    jobs.push_back([&folder, file, sheet, painter, path, name] {
      AtPlace("content/" + file + ": icons." + name, [&] {
        const auto icon = sheet->icons.find(name);
        if (icon == sheet->icons.end()) throw std::runtime_error("missing, but copied as " + path);
        const int size = sheet->size;
        const Picture picture = Picture::Paint(size, size, [&](cairo_t* cairo) {
          cairo_scale(cairo, size / 48.0, size / 48.0);
          painter->Draw(cairo, icon->second);
        });
        // A sheet of 256 pixels shown at 64 gives 400 pixels per unit.
        folder.Save(path, picture, {.pixelsPerUnit = 100.0f * size / sheet->shown});
      });
    });
  };
  for (const auto& [name, icon] : sheet->icons) add(sheet->folder + "/" + name, name);
  // A copy is painted anew under its own path. A name without an icon is noticed only when its job
  // runs.
  for (const auto& [path, name] : sheet->copies) add(path, name);
  return jobs;
}

}  // namespace

Subject IconSheetSubject(const std::string& name) {
  const std::string file = "art/icons/" + name + ".json";
  // The code that shapes the icons counts as input too; a further file that changes their look
  // belongs in this list.
  return {name,
          {"content/art/palette.json", "content/art/icon-parts.json", "content/" + file,
           "tools/art/Drawing.cpp", "tools/art/Icon.cpp"},
          [file](const ArtFolder& folder) { return IconJobs(folder, file); }};
}
