// A shape made while the game runs: map edges, shores, rings.
#pragma once

#include <memory>

#include "render/Drawable.h"

class Mesh {
 public:
  // Corners in the space of the object that shows them; three indices for each triangle.
  Mesh(std::vector<DrawVertex> vertices, std::vector<uint32_t> indices);

  const std::vector<DrawVertex>& vertices() const { return vertices_; }
  const std::vector<uint32_t>& indices() const { return indices_; }
  Rect bounds() const { return bounds_; }

 private:
  std::vector<DrawVertex> vertices_;
  std::vector<uint32_t> indices_;
  Rect bounds_;
};

class MeshRenderer : public Drawable {
 public:
  std::shared_ptr<const Mesh> mesh;
  TexturePtr texture;  // none: plain colour
  Color color;
  Material material;

  Rect Bounds() const override;
  void Draw(WorldPainter& painter) const override;
};
