// Where solid things are: overlap and cast questions on layer masks. Islands are fixed shapes; ships have
// shapes only so that they can be clicked. Nothing moves by physics. Questions see every object where it is
// now.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "base/Vector.h"
#include "engine/Component.h"

// One bit for each layer; 0 finds nothing.
using LayerMask = uint32_t;
constexpr LayerMask MaskOf(int layer) {
  return LayerMask{1} << layer;
}
constexpr LayerMask kAllLayers = ~LayerMask{0};

class Collider : public Component {
 public:
  void OnEnable() override;
  void OnDisable() override;

 protected:
  // Circles are one point with a radius; everything else is made of triangles. Relative to the object.
  struct Piece {
    std::vector<Vec2> corners;
    float radius = 0;
  };
  virtual std::vector<Piece> Pieces() const = 0;

 private:
  friend class Physics;
  std::vector<int32_t> proxies_;
};

class CircleCollider : public Collider {
 public:
  explicit CircleCollider(float radius, Vec2 offset = {}) : radius_(radius), offset_(offset) {}
  float radius() const { return radius_; }

 private:
  std::vector<Piece> Pieces() const override { return {{{offset_}, radius_}}; }
  float radius_;
  Vec2 offset_;
};

// A closed outline without crossings, turning either way; it may have bays.
class PolygonCollider : public Collider {
 public:
  explicit PolygonCollider(std::vector<Vec2> outline) : outline_(std::move(outline)) {}
  const std::vector<Vec2>& outline() const { return outline_; }

 private:
  std::vector<Piece> Pieces() const override;
  std::vector<Vec2> outline_;
};

struct CastHit {
  Collider* collider;
  float distance;  // that the circle goes before it touches; 0 when it starts inside
};

// A convex part of something solid: a circle or a triangle. A plain value, so a worker may look at it.
struct SolidPiece {
  std::array<Vec2, 3> corners;  // counter-clockwise; a circle has one
  int count = 0;
  float radius = 0;

  Rect Bounds() const;
  bool TouchesCircle(Vec2 center, float otherRadius) const;
};

class Physics {
 public:
  Physics();
  ~Physics();

  // Null when nothing is there. Touching counts.
  Collider* OverlapPoint(Vec2 point, LayerMask mask) { return OverlapCircle(point, 0, mask); }
  Collider* OverlapCircle(Vec2 center, float radius, LayerMask mask);
  std::vector<SolidPiece> PiecesInBox(const Rect& box, LayerMask mask);
  std::vector<Collider*> AllInCircle(Vec2 center, float radius, LayerMask mask);
  std::optional<CastHit> CircleCast(Vec2 from, float radius, Vec2 direction, float distance, LayerMask mask);

 private:
  friend class Collider;
  friend class Object;
  struct Tree;

  void Add(Collider& collider);
  void Remove(Collider& collider);
  void NoteMoved(Object& object);
  void Refresh();

  std::unique_ptr<Tree> tree_;
  std::vector<Ref<Object>> moved_;
};

// Triangles that cover a closed outline.
std::vector<std::array<Vec2, 3>> Triangulate(std::vector<Vec2> outline);
