// A thing in three dimensions, read from a glTF file that the art builder made: ships, chests, sea monsters.
//
//   ModelPtr ship = Models::Load("Models3D/skin_1");    // null until it is read
//
// Axes: y up, z ahead, x to port; the sea is at y = 0. A model has joints that move parts of it, motions that
// say how they stand at a moment, and sockets: places with a name, such as a dragon's mouth.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Files.h"
#include "render/Texture.h"

// Moves, turns, stretches and mirrors points.
struct Transform {
  Vec3 x = {1, 0, 0}, y = {0, 1, 0}, z = {0, 0, 1};  // where a step along each axis leads
  Vec3 origin;

  Vec3 Turned(Vec3 way) const { return x * way.x + y * way.y + z * way.z; }
  Vec3 operator()(Vec3 point) const { return origin + Turned(point); }
  // First the inner one, then this.
  Transform operator*(const Transform& inner) const {
    return {Turned(inner.x), Turned(inner.y), Turned(inner.z), (*this)(inner.origin)};
  }
  // Clockwise about an axis of length 1 for who looks along it.
  static Transform Turn(Vec3 axis, float degrees);
};

struct Box {
  Vec3 min, max;
};

class Model {
 public:
  static constexpr size_t kMostJoints = 24;

  // As the graphics device takes them.
  struct Corner {
    Vec3 place;
    std::array<int8_t, 4> normal;  // in 127ths; then the joint
    std::array<uint16_t, 2> texture;
    std::array<uint8_t, 4> color;
    std::array<uint8_t, 4> surface;  // sheer, shine, the sky's share, the sun's mean share
    std::array<uint8_t, 4> sun;      // how its share changes as the model turns
  };

  // Callable on a worker thread. Throws std::runtime_error for a file that is no such model.
  static std::shared_ptr<const Model> Read(const Path& file);

  std::vector<Corner> corners;
  std::vector<uint16_t> indices;  // first of solid bodies, then of what is seen from both sides
  size_t solidIndices = 0;
  // Foam and shade on the sea around it: red and green of these corners' colours.
  std::vector<Corner> waterline;
  std::vector<uint16_t> waterlineIndices;
  TexturePtr texture;
  Box bounds, hull;  // around everything as it moves, and around the body where it meets the sea

  // A motion on top of another: it takes over the joints that it moves, as far as `share` says.
  struct Gesture {
    std::string motion;
    float moment = 0;  // in seconds
    float share = 0;
    bool operator==(const Gesture&) const = default;
  };
  // Where the joints stand at a moment of a motion, in seconds; at rest when it has no such motion. Motions
  // start over at their end.
  std::vector<Transform> Pose(std::string_view motion, float seconds) const {
    return Pose(motion, seconds, Gesture{});
  }
  std::vector<Transform> Pose(std::string_view motion, float seconds, const Gesture& gesture) const;
  // In the model, when its joints stand so.
  std::optional<Vec3> Socket(std::string_view name, const std::vector<Transform>& pose) const;

 private:
  struct Joint {
    int parent = -1;
    Vec3 place;
    Vec3 pivot;  // taken off each point first
  };
  struct Track {
    size_t joint;
    bool isTurn;  // else it stretches
    std::vector<float> values;
  };
  struct Motion {
    std::string name;
    std::vector<float> moments;
    std::vector<Track> tracks;
  };
  struct NamedPlace {
    std::string name;
    size_t joint;
    Vec3 place;
  };
  struct Stand {
    std::array<float, 4> turn = {0, 0, 0, 1};  // a quaternion
    std::array<float, 4> stretch = {1, 1, 1};
  };
  friend class ModelReader;
  void Play(std::string_view motion, float seconds, float share, std::vector<Stand>& stands) const;

  std::vector<Joint> joints_;  // parents first
  std::vector<Motion> motions_;
  std::vector<NamedPlace> sockets_;
};

using ModelPtr = std::shared_ptr<const Model>;

class Models {
 public:
  // Starts to read it in the background at the first call. Null until then, and when there is none.
  static ModelPtr Load(std::string_view path);
  static bool Exists(std::string_view path);
};
