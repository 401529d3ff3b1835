/*
 * Builds triangle meshes by appending to shared lists, in which triangles name their points and
 * materials by index and patches name the first point of each grid. The code here only lets those
 * lists grow, so a number handed out earlier stays good: a material is added first and its number
 * passed to the shapes that use it. Balls and lumps go through Grid, which ends in AddGrid, while
 * tubes and boxes place their own points. Append joins two meshes by shifting the indices of the
 * second.
 */
#include "world/render/Mesh.h"

#include "world/render/Grain.h"

int Mesh::Add(Material material) {
  materials.push_back(std::move(material));
  return static_cast<int>(materials.size()) - 1;
}

int Mesh::Plain(Rgb colour, float shine, float glow) {
  Material material{[=](const Spot&, Surface& surface) {
    surface.colour = colour;
    surface.shine = shine;
    surface.glow = glow;
  }};
  material.isPlain = true;
  return Add(std::move(material));
}

int Mesh::Point(Vec3 place, Vec3 normal, float u, float v) {
  points.push_back({place, normal, u, v, part});
  return static_cast<int>(points.size()) - 1;
}

// The corners must go round the edge in order, because the cut runs from a to c: 0, 1, 4, 3 gives
// the triangles 0-1-4 and 0-4-3.
void Mesh::Quad(int a, int b, int c, int d, int material) {
  triangles.push_back({a, b, c, material});
  triangles.push_back({a, c, d, material});
}

void Mesh::AddGrid(int columns, int rows, int material, Facing facing, const std::vector<GridPoint>& grid) {
  // Beyond the border this gives the border point itself, so normals there come from a one-sided
  // step. It is shorter, but only its direction counts.
  const auto at = [&](int column, int row) {
    return grid[static_cast<size_t>(std::clamp(row, 0, rows) * (columns + 1) +
                                    std::clamp(column, 0, columns))];
  };
  const auto first = static_cast<int>(points.size());
  patches.push_back({first, columns, rows, material});
  for (int row = 0; row <= rows; ++row) {
    for (int column = 0; column <= columns; ++column) {
      Vec3 normal = Cross(at(column + 1, row).place - at(column - 1, row).place,
                          at(column, row + 1).place - at(column, row - 1).place);
      if (normal.Length() < 1e-7f) {  // a pole, where a whole row is one point
        // The step along the row is zero here, so the two diagonals into the neighbouring row
        // stand in. They keep the same sense of turning as the usual product.
        normal = Cross(at(column + 1, row + 1).place - at(column - 1, row - 1).place,
                       at(column - 1, row + 1).place - at(column + 1, row - 1).place);
      }
      const GridPoint point = at(column, row);
      Point(point.place, Normalized(normal) * (facing == Facing::Back ? -1.0f : 1.0f), point.texture.x,
            point.texture.y);
    }
  }
  for (int row = 0; row < rows; ++row) {
    for (int column = 0; column < columns; ++column) {
      const int corner = first + row * (columns + 1) + column;
      Quad(corner, corner + 1, corner + columns + 2, corner + columns + 1, material);
    }
  }
}

void Mesh::Tube(Vec3 a, Vec3 b, float radiusA, float radiusB, int material, int sides, Ends ends) {
  // With 8 sides and a detail of 0.25 the rounding gives 2; the least of 3 keeps the tube from
  // going flat.
  sides = Detailed(sides, 3);
  const Vec3 along = Normalized(b - a);
  // The helper axis must not run along the tube, or the cross product would vanish.
  const Vec3 side = Normalized(Cross(along, std::fabs(along.z) < 0.9f ? Vec3{0, 0, 1} : Vec3{1, 0, 0}));
  const Vec3 up = Cross(along, side);
  const float length = (b - a).Length();
  const auto spoke = [&](int i) {
    const float angle = static_cast<float>(i) * 2 * kPi / static_cast<float>(sides);
    return side * Cos(angle) + up * Sin(angle);
  };

  const auto first = static_cast<int>(points.size());
  // One spoke more than there are sides: the last lies on the first but has u = 1. Points
  // alternate between the ends a and b, and the quads below count on that.
  for (int i = 0; i <= sides; ++i) {
    const Vec3 normal = spoke(i);
    const float u = static_cast<float>(i) / static_cast<float>(sides);
    Point(a + normal * radiusA, normal, u, 0);
    Point(b + normal * radiusB, normal, u, length);
  }
  for (int i = 0; i < sides; ++i) {
    Quad(first + i * 2, first + i * 2 + 2, first + i * 2 + 3, first + i * 2 + 1, material);
  }
  if (ends == Ends::Open) return;

  for (const auto& [centre, normal, radius] :
       {std::tuple{a, -along, radiusA}, std::tuple{b, along, radiusB}}) {
    if (radius < 0.05f) continue;
    const int middle = Point(centre, normal);
    for (int i = 0; i <= sides; ++i) Point(centre + spoke(i) * radius, normal);
    for (int i = 1; i <= sides; ++i) triangles.push_back({middle, middle + i, middle + i + 1, material});
  }
}

void Mesh::Box(Vec3 centre, Vec3 x, Vec3 y, Vec3 z, int material) {
  for (const auto& [out, across, up] : {std::tuple{x, y, z}, std::tuple{y, z, x}, std::tuple{z, x, y}}) {
    for (const float side : {-1.0f, 1.0f}) {
      // Faces share no points, so that edges stay sharp. The normal follows the half edge, which
      // suits boxes with right angles.
      const Vec3 middle = centre + out * side, normal = Normalized(out * side);
      const int corner = Point(middle - across - up, normal, 0, 0);
      Point(middle + across - up, normal, 1, 0);
      Point(middle + across + up, normal, 1, 1);
      Point(middle - across + up, normal, 0, 1);
      Quad(corner, corner + 1, corner + 2, corner + 3, material);
    }
  }
}

namespace {

Vec3 OnBall(float u, float v) {
  const float around = u * 2 * kPi, down = v * kPi;
  return {Sin(down) * Cos(around), Sin(down) * Sin(around), Cos(down)};
}

}  // namespace

void Mesh::Ball(Vec3 centre, Vec3 radius, int material, int rings, float turn) {
  // Cross(along u, along v) points into the ball, so Facing::Back is what turns the normals
  // outwards.
  Grid(rings * 2, rings, material, Facing::Back,
       [&](float u, float v) { return centre + TurnedAboutZ(radius * OnBall(u, v), turn); });
}

void Mesh::Lump(Vec3 centre, float radius, int material, int seed, LumpShape shape) {
  const float shift = static_cast<float>(seed) * 3.7f + 20;
  Grid(shape.columns, shape.rows, material, Facing::Back, [&](float u, float v) {
    const Vec3 way = OnBall(u, v);
    // The noise is looked up by direction, not by u and v, so the first and last columns meet
    // without a step.
    const float bulge = 2 * Grain(way.x * 2.1f + shift, way.y * 2.1f + 20, way.z * 2.1f + 20.5f) - 1;
    const float length = radius * (1 + shape.roughness * bulge);
    return GridPoint(centre + way * Vec3{length, length, length * shape.flatness}, shape.tone, 0);
  });
}

void Mesh::TurnAboutZ(float angle) {
  const float c = Cos(angle), s = Sin(angle);
  const auto turn = [&](Vec3& a) { a = {a.x * c - a.y * s, a.x * s + a.y * c, a.z}; };
  for (Spot& point : points) {
    turn(point.place);
    turn(point.normal);
  }
}

void Mesh::Append(Mesh other, Vec3 at) {
  // Both sizes are taken before anything is added. With 4 points and 1 material here, a triangle
  // {0, 1, 2} of material 0 becomes {4, 5, 6} of material 1.
  const auto firstPoint = static_cast<int>(points.size()), firstMaterial = static_cast<int>(materials.size());
  for (Spot& point : other.points) {
    point.place += at;
    points.push_back(point);
  }
  for (const Patch& patch : other.patches) {
    patches.push_back(
        {patch.firstPoint + firstPoint, patch.columns, patch.rows, patch.material + firstMaterial});
  }
  for (const Triangle& triangle : other.triangles) {
    triangles.push_back({triangle.a + firstPoint, triangle.b + firstPoint, triangle.c + firstPoint,
                         triangle.material + firstMaterial});
  }
  std::move(other.materials.begin(), other.materials.end(), std::back_inserter(materials));
}
