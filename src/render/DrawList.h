// What one picture shows, as textured triangles in their order. The world and the interface fill it each
// frame, with or without a graphics device; the device draws it, a test reads it:
//
//   upright 0/20 "Ships/skin_1#d3" at 600,330 size 80x60
//
// All positions are pixels of the picture, from its lower left corner.
#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/Color.h"
#include "base/Vector.h"
#include "render/Material.h"
#include "render/Texture.h"

// Ground lies under all that stands upright, and the interface over both.
enum class DrawPass : uint8_t { Ground, Upright, Interface };

// Members compare from the first to the last; what compares greater is drawn later, on top.
struct DrawOrder {
  DrawPass pass = DrawPass::Interface;
  int layer = 0;        // sorting layer, or the canvas's order
  int order = 0;        // in that layer
  int queue = 0;        // for what must be under or over all else of equal order
  float nearness = 0;   // greater is nearer to the viewer: −z
  uint64_t number = 0;  // of creation, or the place in the tree
  std::partial_ordering operator<=>(const DrawOrder&) const = default;
};

struct DrawVertex {
  Vec2 at;       // in pixels
  Vec2 texture;  // as shares of the texture, from its lower left corner
  Color color;   // multiplied in; values above 1 are clamped at the very end
};

class DrawList {
 public:
  struct Item {
    DrawOrder order;
    TexturePtr texture;  // null: plain colour
    TexturePtr overlay;  // for materials that lay a second one over it
    Material material;
    std::optional<Rect> clip;  // in pixels; nothing is drawn outside it
    uint32_t firstIndex = 0, indexCount = 0;
    uint32_t labelStart = 0, labelLength = 0;
  };

  Color background = {0, 0, 0, 1};
  double time = 0;  // in seconds, for what moves by itself

  void Clear();

  // Starts an item; the triangles added next belong to it. `label` says what it is: a sprite's name, a
  // label's text.
  void Begin(const DrawOrder& order, TexturePtr texture, const Material& material = {},
             const std::optional<Rect>& clip = {}, std::string_view label = {}, TexturePtr overlay = nullptr);
  // Corners counter-clockwise, four for each quad.
  void AddQuads(std::span<const DrawVertex> corners);
  // Three indices into `vertices` for each triangle.
  void AddTriangles(std::span<const DrawVertex> vertices, std::span<const uint32_t> indices);

  // Makes all corners from that number on paler.
  void Fade(size_t firstVertex, float opacity);
  // Cuts off what the items have outside of an area.
  void Clip(Rect area);
  // Puts the items into their order, the farthest first.
  void Sort();

  const std::vector<Item>& items() const { return items_; }
  const std::vector<DrawVertex>& vertices() const { return vertices_; }
  const std::vector<uint32_t>& indices() const { return indices_; }
  std::string_view Label(const Item& item) const;
  // The rectangle around all its triangles.
  Rect Bounds(const Item& item) const;
  // One line an item.
  std::string Describe() const;

 private:
  std::vector<Item> items_;
  std::vector<DrawVertex> vertices_;
  std::vector<uint32_t> indices_;
  std::string labels_;
};
