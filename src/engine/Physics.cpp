#include "engine/Physics.h"

#include <box2d/b2_dynamic_tree.h>

#include <algorithm>
#include <limits>

#include "engine/Object.h"
#include "engine/Program.h"

namespace {

b2AABB ToBox(const Rect& box) {
  return {{box.min.x, box.min.y}, {box.max.x, box.max.y}};
}

bool Contains(Vec2 a, Vec2 b, Vec2 c, Vec2 point) {
  return Cross(b - a, point - a) >= 0 && Cross(c - b, point - b) >= 0 && Cross(a - c, point - c) >= 0;
}

struct Shape : SolidPiece {
  Collider* collider = nullptr;
  Rect bounds;

  // How far a circle gets before it touches; infinite when it does not.
  float DistanceAhead(Vec2 from, Vec2 heading, float otherRadius) const {
    if (TouchesCircle(from, otherRadius)) return 0;
    const float reach = radius + otherRadius;
    float first = std::numeric_limits<float>::infinity();
    for (int i = 0; i < count; ++i) {
      // The corner, as a circle.
      const Vec2 start = corners[i], way = start - from;
      const float closest = Dot(way, heading), aside = Cross(heading, way);
      const float half = reach * reach - aside * aside;
      if (closest > 0 && half >= 0) first = std::min(first, closest - std::sqrt(half));
      if (count == 1 || first == 0) continue;
      // The side that begins there, seen from outside.
      const Vec2 side = corners[(i + 1) % 3] - start;
      const Vec2 outward = Vec2{side.y, -side.x} / side.Length();
      const float away = Dot(from - start, outward) - reach, speed = -Dot(heading, outward);
      if (away < 0 || speed <= 0) continue;
      const float there = away / speed, along = Dot(from + heading * there - start, side);
      if (along >= 0 && along <= side.SquaredLength()) first = std::min(first, there);
    }
    return std::max(0.0f, first);
  }
};

}  // namespace

Rect SolidPiece::Bounds() const {
  Rect box{corners[0], corners[0]};
  for (int i = 1; i < count; ++i) {
    box.min = {std::min(box.min.x, corners[i].x), std::min(box.min.y, corners[i].y)};
    box.max = {std::max(box.max.x, corners[i].x), std::max(box.max.y, corners[i].y)};
  }
  return box.Grown(radius);
}

bool SolidPiece::TouchesCircle(Vec2 center, float otherRadius) const {
  const float reach = (radius + otherRadius) * (radius + otherRadius);
  if (count == 1) return (center - corners[0]).SquaredLength() <= reach;
  if (Contains(corners[0], corners[1], corners[2], center)) return true;
  for (int i = 0; i < 3; ++i) {
    const Vec2 start = corners[i], side = corners[(i + 1) % 3] - start;
    const float along = std::clamp(Dot(center - start, side) / side.SquaredLength(), 0.0f, 1.0f);
    if ((center - (start + side * along)).SquaredLength() <= reach) return true;
  }
  return false;
}

struct Physics::Tree {
  b2DynamicTree tree;

  Shape& At(int32_t proxy) { return *static_cast<Shape*>(tree.GetUserData(proxy)); }

  // Calls visit(shape) for shapes whose boxes meet, until it says false.
  template <class Visit>
  void Query(const Rect& box, LayerMask mask, Visit visit) {
    struct Callback {
      Tree& self;
      LayerMask mask;
      Visit& visit;
      bool QueryCallback(int32_t proxy) {
        Shape& shape = self.At(proxy);
        if ((MaskOf(shape.collider->object().layer()) & mask) == 0) return true;
        return visit(shape);
      }
    } callback{*this, mask, visit};
    tree.Query(&callback, ToBox(box));
  }

  template <class Touches>
  Collider* FirstTouching(const Rect& box, LayerMask mask, Touches touches) {
    Collider* found = nullptr;
    Query(box, mask, [&](const Shape& shape) {
      if (touches(shape)) found = shape.collider;
      return found == nullptr;
    });
    return found;
  }
};

// ---- Colliders

void Collider::OnEnable() {
  Program::Current().physics.Add(*this);
}
void Collider::OnDisable() {
  Program::Current().physics.Remove(*this);
}

std::vector<Collider::Piece> PolygonCollider::Pieces() const {
  std::vector<Piece> pieces;
  for (const auto& triangle : Triangulate(outline_))
    pieces.push_back({{triangle.begin(), triangle.end()}, 0});
  return pieces;
}

std::vector<std::array<Vec2, 3>> Triangulate(std::vector<Vec2> outline) {
  float area = 0;
  for (size_t i = 0; i < outline.size(); ++i) area += Cross(outline[i], outline[(i + 1) % outline.size()]);
  if (area < 0) std::reverse(outline.begin(), outline.end());

  // Cut off one corner after the other that has no other corner inside.
  std::vector<std::array<Vec2, 3>> triangles;
  const auto isEar = [&outline](size_t at) {
    const size_t count = outline.size();
    const Vec2 a = outline[(at + count - 1) % count], b = outline[at], c = outline[(at + 1) % count];
    if (Cross(b - a, c - b) <= 0) return false;
    return std::none_of(outline.begin(), outline.end(), [&](Vec2 point) {
      return !(point == a) && !(point == b) && !(point == c) && Contains(a, b, c, point);
    });
  };
  while (outline.size() > 3) {
    size_t ear = 0;
    while (ear < outline.size() && !isEar(ear)) ++ear;
    if (ear == outline.size()) ear = 0;  // corners on one line: any cut will do
    const size_t count = outline.size();
    triangles.push_back({outline[(ear + count - 1) % count], outline[ear], outline[(ear + 1) % count]});
    outline.erase(outline.begin() + static_cast<ptrdiff_t>(ear));
  }
  if (outline.size() == 3) triangles.push_back({outline[0], outline[1], outline[2]});
  return triangles;
}

// ---- Physics

Physics::Physics() : tree_(std::make_unique<Tree>()) {}
Physics::~Physics() = default;

void Physics::Add(Collider& collider) {
  const Object& object = collider.object();
  const float scale = std::max(std::fabs(object.localScale().x), std::fabs(object.localScale().y));
  for (const auto& piece : collider.Pieces()) {
    auto* shape = new Shape;
    shape->collider = &collider;
    shape->count = static_cast<int>(piece.corners.size());
    shape->radius = piece.radius * scale;
    for (int i = 0; i < shape->count; ++i) shape->corners[i] = object.ToWorld(piece.corners[i]).Flat();
    const auto& [a, b, c] = shape->corners;
    if (shape->count == 3 && Cross(b - a, c - a) < 0)
      std::swap(shape->corners[1], shape->corners[2]);  // mirrored
    shape->bounds = shape->Bounds();
    collider.proxies_.push_back(tree_->tree.CreateProxy(ToBox(shape->bounds), shape));
  }
  for (Object* at = &collider.object(); at; at = at->parent()) at->carriesCollider_ = true;
}

void Physics::Remove(Collider& collider) {
  for (const int32_t proxy : collider.proxies_) {
    const std::unique_ptr<Shape> shape(&tree_->At(proxy));
    tree_->tree.DestroyProxy(proxy);
  }
  collider.proxies_.clear();
}

void Physics::NoteMoved(Object& object) {
  if (std::exchange(object.isNotedAsMoved_, true)) return;
  MakeRoom(moved_, [](const Ref<Object>& each) { return !each; });
  moved_.emplace_back(object);
}

void Physics::Refresh() {
  if (moved_.empty()) return;
  for (const Ref<Object>& object : moved_) {
    if (!object) continue;
    object->isNotedAsMoved_ = false;
    for (Collider* collider : object->GetAllBelow<Collider>()) {
      if (collider->proxies_.empty()) continue;
      Remove(*collider);
      Add(*collider);
    }
  }
  moved_.clear();
}

Collider* Physics::OverlapCircle(Vec2 center, float radius, LayerMask mask) {
  if (mask == 0) return nullptr;
  Refresh();
  const Rect box = Rect{center, center}.Grown(radius);
  return tree_->FirstTouching(box, mask,
                              [&](const Shape& shape) { return shape.TouchesCircle(center, radius); });
}

std::vector<SolidPiece> Physics::PiecesInBox(const Rect& box, LayerMask mask) {
  std::vector<SolidPiece> found;
  if (mask == 0) return found;
  Refresh();
  tree_->Query(box, mask, [&](const Shape& shape) {
    found.push_back(shape);
    return true;
  });
  return found;
}

std::vector<Collider*> Physics::AllInCircle(Vec2 center, float radius, LayerMask mask) {
  std::vector<Collider*> found;
  if (mask == 0) return found;
  Refresh();
  tree_->Query(Rect{center, center}.Grown(radius), mask, [&](const Shape& shape) {
    if (shape.TouchesCircle(center, radius)) found.push_back(shape.collider);
    return true;
  });
  std::sort(found.begin(), found.end(),
            [](const Collider* a, const Collider* b) { return a->id() < b->id(); });
  found.erase(std::unique(found.begin(), found.end()), found.end());
  return found;
}

std::optional<CastHit> Physics::CircleCast(Vec2 from, float radius, Vec2 direction, float distance,
                                           LayerMask mask) {
  if (mask == 0) return std::nullopt;
  Refresh();
  const Vec2 heading = direction.Normalized();
  // In stretches, because the box of a long slanting way holds much that is far from it.
  constexpr float kStretch = 12;
  std::optional<CastHit> first;
  for (float begin = 0; !first && begin <= distance; begin += kStretch) {
    const float end = std::min(begin + kStretch, distance);
    const Vec2 a = from + heading * begin, b = from + heading * end;
    const Rect box = {{std::min(a.x, b.x), std::min(a.y, b.y)}, {std::max(a.x, b.x), std::max(a.y, b.y)}};
    tree_->Query(box.Grown(radius), mask, [&](const Shape& shape) {
      const float gone = shape.DistanceAhead(from, heading, radius);
      if (gone <= (first ? first->distance : end)) first = CastHit{shape.collider, gone};
      return true;
    });
  }
  return first;
}
