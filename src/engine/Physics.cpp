#include "engine/Physics.h"

#include <box2d/b2_distance.h>
#include <box2d/b2_dynamic_tree.h>

#include <algorithm>

#include "engine/Object.h"
#include "engine/Program.h"

namespace {

b2Vec2 ToBox(Vec2 point) { return {point.x, point.y}; }

struct Shape {
  Collider* collider;
  std::array<b2Vec2, 3> corners;
  int count;
  float radius;

  b2AABB Bounds() const {
    b2AABB box{corners[0], corners[0]};
    for (int i = 1; i < count; ++i) {
      box.lowerBound = b2Min(box.lowerBound, corners[i]);
      box.upperBound = b2Max(box.upperBound, corners[i]);
    }
    const b2Vec2 margin(radius, radius);
    return {box.lowerBound - margin, box.upperBound + margin};
  }
};

// How far apart the outlines of two convex shapes are, their radii taken off.
float Gap(const Shape& shape, const b2Vec2* corners, int count, float radius) {
  b2DistanceInput input;
  input.proxyA.Set(shape.corners.data(), shape.count, 0);
  input.proxyB.Set(corners, count, 0);
  input.transformA.SetIdentity();
  input.transformB.SetIdentity();
  input.useRadii = false;
  b2SimplexCache cache;
  cache.count = 0;
  b2DistanceOutput output;
  b2Distance(&output, &cache, &input);
  return output.distance - shape.radius - radius;
}

bool Contains(Vec2 a, Vec2 b, Vec2 c, Vec2 point) {
  return Cross(b - a, point - a) >= 0 && Cross(c - b, point - b) >= 0 && Cross(a - c, point - c) >= 0;
}

}  // namespace

struct Physics::Tree {
  b2DynamicTree tree;

  Shape& At(int32_t proxy) { return *static_cast<Shape*>(tree.GetUserData(proxy)); }

  // Calls visit(shape) for shapes whose boxes meet, until it says false.
  template <class Visit>
  void Query(const b2AABB& box, LayerMask mask, Visit visit) {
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
    tree.Query(&callback, box);
  }

  Collider* FirstTouching(const b2Vec2* corners, int count, float radius, const b2AABB& box, LayerMask mask) {
    Collider* found = nullptr;
    Query(box, mask, [&](const Shape& shape) {
      if (Gap(shape, corners, count, radius) <= 0) found = shape.collider;
      return found == nullptr;
    });
    return found;
  }
};

// ---- Colliders

void Collider::OnEnable() { Program::Current().physics.Add(*this); }
void Collider::OnDisable() { Program::Current().physics.Remove(*this); }

std::vector<Collider::Piece> PolygonCollider::Pieces() const {
  std::vector<Piece> pieces;
  for (const auto& triangle : Triangulate(outline_)) pieces.push_back({{triangle.begin(), triangle.end()}, 0});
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
    auto* shape = new Shape{&collider, {}, static_cast<int>(piece.corners.size()), piece.radius * scale};
    for (int i = 0; i < shape->count; ++i) shape->corners[i] = ToBox(object.ToWorld(piece.corners[i]).Flat());
    collider.proxies_.push_back(tree_->tree.CreateProxy(shape->Bounds(), shape));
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
  if (moved_.empty() || moved_.back().Get() != &object) moved_.emplace_back(object);
}

void Physics::Refresh() {
  if (moved_.empty()) return;
  for (const Ref<Object>& object : moved_) {
    if (!object) continue;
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
  const b2Vec2 point = ToBox(center), margin(radius, radius);
  return tree_->FirstTouching(&point, 1, radius, {point - margin, point + margin}, mask);
}

Collider* Physics::OverlapBox(Vec2 center, Vec2 size, LayerMask mask) {
  if (mask == 0) return nullptr;
  Refresh();
  const Rect box = Rect::FromCenter(center, size);
  const b2Vec2 corners[] = {ToBox(box.min), {box.max.x, box.min.y}, ToBox(box.max), {box.min.x, box.max.y}};
  return tree_->FirstTouching(corners, 4, 0, {corners[0], corners[2]}, mask);
}

std::vector<Collider*> Physics::AllInCircle(Vec2 center, float radius, LayerMask mask) {
  std::vector<Collider*> found;
  if (mask == 0) return found;
  Refresh();
  const b2Vec2 point = ToBox(center), margin(radius, radius);
  tree_->Query({point - margin, point + margin}, mask, [&](const Shape& shape) {
    if (Gap(shape, &point, 1, radius) <= 0) found.push_back(shape.collider);
    return true;
  });
  std::sort(found.begin(), found.end(), [](const Collider* a, const Collider* b) { return a->id() < b->id(); });
  found.erase(std::unique(found.begin(), found.end()), found.end());
  return found;
}

std::optional<CastHit> Physics::CircleCast(Vec2 from, float radius, Vec2 direction, float distance, LayerMask mask) {
  if (mask == 0) return std::nullopt;
  Refresh();
  const Vec2 heading = direction.Normalized();
  const b2Vec2 start = ToBox(from), end = ToBox(from + heading * distance), margin(radius, radius);
  std::optional<CastHit> first;
  tree_->Query({b2Min(start, end) - margin, b2Max(start, end) + margin}, mask, [&](const Shape& shape) {
    // Go on by the gap that is left until there is none: never through anything, whatever its shape.
    constexpr float kTouching = 1e-4f;
    const float most = first ? first->distance : distance;
    float gone = 0;
    for (int step = 0; step < 64; ++step) {
      const b2Vec2 at = ToBox(from + heading * gone);
      const float gap = Gap(shape, &at, 1, radius);
      if (gap <= kTouching) {
        if (!first || gone < first->distance) first = CastHit{shape.collider, gone};
        break;
      }
      gone += gap;
      if (gone > most) break;
    }
    return true;
  });
  return first;
}
