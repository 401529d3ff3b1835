/*
 * Checks a shape once when it is made, then draws it from moved and tinted copies of its corners.
 */
#include "render/MeshRenderer.h"

#include <algorithm>
#include <stdexcept>

#include "engine/Object.h"

Mesh::Mesh(std::vector<DrawVertex> vertices, std::vector<uint32_t> indices)
    : vertices_(std::move(vertices)), indices_(std::move(indices)) {
  // DrawList uses indices without a check, so a bad one has to be stopped here.
  if (std::any_of(indices_.begin(), indices_.end(),
                  [this](uint32_t index) { return index >= vertices_.size(); })) {
    throw std::invalid_argument("a triangle has a corner that the mesh lacks");
  }
  // Starting at a corner keeps the origin out of the bounds unless the shape reaches it.
  if (!vertices_.empty()) bounds_ = {vertices_[0].at, vertices_[0].at};
  for (const DrawVertex& vertex : vertices_) bounds_ = bounds_.Including(vertex.at);
}

Rect MeshRenderer::Bounds() const {
  return mesh ? PlacementOf(object()).Around(mesh->bounds()) : Rect{};
}

void MeshRenderer::Draw(WorldPainter& painter) const {
  if (!mesh || color.a <= 0 || !painter.Sees(painter.toPixels.Around(mesh->bounds()))) return;
  // A copy, since several renderers may share the mesh.
  painter.corners = mesh->vertices();
  for (DrawVertex& corner : painter.corners) {
    corner.at = painter.toPixels(corner.at);
    corner.color = corner.color * color;
  }
  painter.list.Begin(painter.order, texture, material, {}, object().name());
  painter.list.AddTriangles(painter.corners, mesh->indices());
}
