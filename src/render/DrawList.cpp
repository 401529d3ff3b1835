/*
 * Keeps items as ranges of one shared index array, and their labels as ranges of one shared
 * string. Begin opens an item and the Add methods extend the last one, so Begin has to come first.
 * Sort moves only the items, which keeps their ranges valid.
 */
#include "render/DrawList.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

void DrawList::Clear() {
  items_.clear();
  vertices_.clear();
  indices_.clear();
  labels_.clear();
}

void DrawList::Begin(const DrawOrder& order, TexturePtr texture, const Material& material,
                     const std::optional<Rect>& clip, std::string_view label, TexturePtr overlay) {
  items_.push_back({order, std::move(texture), std::move(overlay), material, clip,
                    static_cast<uint32_t>(indices_.size()), 0, static_cast<uint32_t>(labels_.size()),
                    static_cast<uint32_t>(label.size())});
  labels_ += label;
}

void DrawList::AddQuads(std::span<const DrawVertex> corners) {
  const auto first = static_cast<uint32_t>(vertices_.size());
  vertices_.insert(vertices_.end(), corners.begin(), corners.end());
  const auto end = static_cast<uint32_t>(vertices_.size());
  // Corners 0 to 3 become the triangles 0, 1, 2 and 2, 3, 0. With 8 vertices already there, a quad
  // gets 8, 9, 10, 10, 11, 8. One to three corners left over get no triangle.
  for (uint32_t corner = first; corner + 3 < end; corner += 4) {
    for (const uint32_t step : {0, 1, 2, 2, 3, 0}) indices_.push_back(corner + step);
  }
  // Counted anew from firstIndex, so several calls add up within one item.
  items_.back().indexCount = static_cast<uint32_t>(indices_.size()) - items_.back().firstIndex;
}

void DrawList::AddTriangles(std::span<const DrawVertex> vertices, std::span<const uint32_t> indices) {
  const auto first = static_cast<uint32_t>(vertices_.size());
  vertices_.insert(vertices_.end(), vertices.begin(), vertices.end());
  for (const uint32_t index : indices) indices_.push_back(first + index);
  items_.back().indexCount = static_cast<uint32_t>(indices_.size()) - items_.back().firstIndex;
}

void DrawList::Fade(size_t firstVertex, float opacity) {
  for (size_t i = firstVertex; i < vertices_.size(); ++i) vertices_[i].color.a *= opacity;
}

void DrawList::Clip(Rect area) {
  // An area that is already set can only shrink; an item without one takes the new area whole.
  for (Item& item : items_) item.clip = item.clip ? item.clip->Intersection(area) : area;
}

void DrawList::Sort() {
  // Stable, so that items of equal order stay as they were added.
  std::stable_sort(items_.begin(), items_.end(),
                   [](const Item& a, const Item& b) { return a.order < b.order; });
}

std::string_view DrawList::Label(const Item& item) const {
  return std::string_view(labels_).substr(item.labelStart, item.labelLength);
}

Rect DrawList::Bounds(const Item& item) const {
  // The firstIndex of an empty item may be the very end of the array, where nothing can be read.
  if (item.indexCount == 0) return {};
  Rect bounds = {vertices_[indices_[item.firstIndex]].at, vertices_[indices_[item.firstIndex]].at};
  for (uint32_t i = 0; i < item.indexCount; ++i) {
    bounds = bounds.Including(vertices_[indices_[item.firstIndex + i]].at);
  }
  return bounds;
}

std::string DrawList::Describe() const {
  constexpr std::string_view kPasses[] = {"ground", "upright", "interface"};
  std::string text;
  for (const Item& item : items_) {
    const Rect bounds = Bounds(item);
    text += fmt::format("{} {}/{} \"{}\" at {:.0f},{:.0f} size {:.0f}x{:.0f}\n",
                        kPasses[static_cast<size_t>(item.order.pass)], item.order.layer, item.order.order,
                        Label(item), bounds.min.x, bounds.min.y, bounds.Width(), bounds.Height());
  }
  return text;
}
