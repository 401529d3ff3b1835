// Triangles with materials. A material is a function of the place on the surface, so that planks, seams and
// bands stay crisp at any size. Shapes are laid out as grids; the helpers below make the common ones.
#pragma once

#include <concepts>
#include <functional>
#include <vector>

#include "world/render/Space.h"

// One point of a surface, as a material sees it. u and v are whatever the shape says: shares or lengths.
struct Spot {
  Vec3 place, normal;
  float u = 0, v = 0;
  int part = 0;  // of a model that moves: 0 for its body
};

// What a material answers for a spot.
struct Surface {
  Rgb colour = {0.5f, 0.5f, 0.5f};
  float shine = 0;    // strength of the highlight
  float polish = 20;  // and how narrow it is
  float sheer = 0;    // light that comes through from behind: cloth, leaves
  float glow = 0;     // light of its own, as a multiple of its colour
  Vec3 bump;          // tilts the normal
};

struct Material {
  std::function<void(const Spot&, Surface&)> paint;
  bool thin = false;                        // seen from both sides
  std::function<bool(const Spot&)> hole{};  // true where there is nothing
  bool isPlain = false;                     // has no pattern
};

struct Triangle {
  int a, b, c, material;
};

// What a grid's function returns: a place, and the texture's coordinates where they are not the grid's own.
struct GridPoint {
  Vec3 place;
  Vec2 texture;
  bool textured = false;
  GridPoint(Vec3 place_) : place(place_) {}
  GridPoint(Vec3 place_, float u, float v) : place(place_), texture{u, v}, textured(true) {}
};

enum class Facing { Front, Back };

struct Mesh {
  std::vector<Spot> points;
  std::vector<Triangle> triangles;
  std::vector<Material> materials;
  // The grids among the points, in their order.
  struct Patch {
    int firstPoint, columns, rows, material;
  };
  std::vector<Patch> patches;

  int part = 0;      // to which the next points belong
  float detail = 1;  // less for models that are drawn while the game runs

  int Add(Material material);
  int Plain(Rgb colour, float shine = 0, float glow = 0);
  int Plain(uint32_t hex, float shine = 0, float glow = 0) { return Plain(Light(hex), shine, glow); }

  int Point(Vec3 place, Vec3 normal, float u = 0, float v = 0);
  void Quad(int a, int b, int c, int d, int material);

  // Calls `shape(u, v)` for u and v from 0 to 1 and joins the points. Normals come from the neighbours and
  // point to Cross(along u, along v), or away from it for Facing::Back.
  template <std::invocable<float, float> Shape>
  void Grid(int columns, int rows, int material, Facing facing, const Shape& shape) {
    columns = Detailed(columns);
    rows = Detailed(rows);
    std::vector<GridPoint> grid;
    grid.reserve(static_cast<size_t>((columns + 1) * (rows + 1)));
    for (int row = 0; row <= rows; ++row) {
      for (int column = 0; column <= columns; ++column) {
        const float u = static_cast<float>(column) / static_cast<float>(columns);
        const float v = static_cast<float>(row) / static_cast<float>(rows);
        GridPoint point = shape(u, v);
        if (!point.textured) point.texture = {u, v};
        grid.push_back(point);
      }
    }
    AddGrid(columns, rows, material, facing, grid);
  }
  template <std::invocable<float, float> Shape>
  void Grid(int columns, int rows, int material, const Shape& shape) {
    Grid(columns, rows, material, Facing::Front, shape);
  }

  // How many pieces to make of something that has so many in a picture.
  int Detailed(int pieces, int least = 1) const {
    return std::max(std::min(pieces, least), Floor(static_cast<float>(pieces) * detail + 0.5f));
  }

  enum class Ends { Closed, Open };
  // Round, from a to b, v measuring the way along it.
  void Tube(Vec3 a, Vec3 b, float radiusA, float radiusB, int material, int sides = 8,
            Ends ends = Ends::Closed);
  // By its centre and its three half edges.
  void Box(Vec3 centre, Vec3 x, Vec3 y, Vec3 z, int material);
  void Ball(Vec3 centre, Vec3 radius, int material, int rings = 10, float turn = 0);
  // A ball with a surface of noise: crowns, boulders, smoke. `tone` reaches the material as u.
  struct LumpShape {
    float roughness = 0.2f, flatness = 1, tone = 0;
    int columns = 14, rows = 9;
  };
  void Lump(Vec3 centre, float radius, int material, int seed, LumpShape shape);

  void TurnAboutZ(float angle);
  void Append(Mesh other, Vec3 at);

 private:
  void AddGrid(int columns, int rows, int material, Facing facing, const std::vector<GridPoint>& grid);
};
