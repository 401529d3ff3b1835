/*
 * Reads binary glTF files into models and works out how their joints stand at a given moment.
 * ModelReader takes the joints first, then the corners and motions that refer to them, and throws
 * at what does not fit. Pose mixes a motion and a gesture into one stand for each joint and chains
 * the joints from parent to child. Models::Load leaves the reading to a worker and gives null
 * until that is done, so callers have to ask again.
 */
#include "render/Model.h"

#include <tiny_gltf.h>

#include <cstring>
#include <map>

#include "base/Log.h"
#include "base/Numbers.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Resources.h"
#include "engine/Workers.h"
#include "render/ModelShot.h"

// Turns the three unit axes by Rodrigues' formula and makes them the axes of the result. The given
// axis must have length 1. With 90 degrees around (0, 0, 1), c is 0 and s is 1, so (1, 0, 0)
// becomes the cross product (0, 1, 0).
Transform Transform::Turn(Vec3 axis, float degrees) {
  const float angle = degrees * std::numbers::pi_v<float> / 180, c = std::cos(angle), s = std::sin(angle);
  const auto turned = [&](Vec3 a) {
    const Vec3 across = {axis.y * a.z - axis.z * a.y, axis.z * a.x - axis.x * a.z,
                         axis.x * a.y - axis.y * a.x};
    const float along = axis.x * a.x + axis.y * a.y + axis.z * a.z;
    return a * c + across * s + axis * (along * (1 - c));
  };
  return {turned({1, 0, 0}), turned({0, 1, 0}), turned({0, 0, 1}), {}};
}

// Takes what the game needs out of a file, and checks it on the way.
class ModelReader {
 public:
  explicit ModelReader(const Path& file) {
    tinygltf::TinyGLTF reader;
    reader.SetImageLoader(LeavePicture, nullptr);
    std::string error, warning;
    if (!reader.LoadBinaryFromFile(&gltf_, &error, &warning, file.string())) throw std::runtime_error(error);
    if (gltf_.images.empty()) throw std::runtime_error("it has no picture");
    // Only the file name of the uri counts, so the picture has to lie beside the model:
    // "skins/a.png" opens "a.png" there.
    model_->texture = Texture::Open(file.parent_path() / Path(gltf_.images[0].uri).filename());
    if (!model_->texture) throw std::runtime_error("its picture is missing");
  }

  std::shared_ptr<const Model> Take() {
    // Has to come first: ReadCorners checks joint numbers against the joints, and ReadMotion finds
    // its targets through jointOfNode_.
    ReadJoints();
    for (const tinygltf::Mesh& mesh : gltf_.meshes) {
      if (mesh.primitives.empty()) throw std::runtime_error("a mesh is empty");
      const bool isWaterline = mesh.name == "Waterline";
      auto& corners = isWaterline ? model_->waterline : model_->corners;
      corners = ReadCorners(mesh.primitives[0]);
      auto& indices = isWaterline ? model_->waterlineIndices : model_->indices;
      indices = Values<uint16_t>(mesh.primitives[0].indices, 1);
      // Marks where the first part ends before the others are appended: parts of 300 and 60
      // indices give 300 here and 360 in all.
      if (!isWaterline) model_->solidIndices = indices.size();
      for (size_t more = 1; more < mesh.primitives.size(); ++more) {  // they share the corners
        const auto added = Values<uint16_t>(mesh.primitives[more].indices, 1);
        indices.insert(indices.end(), added.begin(), added.end());
      }
      for (const uint16_t index : indices) {
        if (index >= corners.size()) throw std::runtime_error("a triangle has a corner that the mesh lacks");
      }
    }
    if (model_->corners.empty()) throw std::runtime_error("it has no shape");
    model_->bounds = Around(model_->corners);
    std::vector<Model::Corner> hull = model_->waterline;
    std::erase_if(hull,
                  [](const Model::Corner& corner) { return corner.color[0] < 255; });  // shade on the sea
    // Around needs at least one corner, so without a waterline, or when all of it is shade, the
    // whole shape serves.
    model_->hull = Around(hull.empty() ? model_->corners : hull);
    for (const tinygltf::Animation& animation : gltf_.animations) ReadMotion(animation);
    MakeRoomForMotions();
    return model_;
  }

 private:
  // The device reads it when the model is first drawn.
  static bool LeavePicture(tinygltf::Image*, int, std::string*, std::string*, int, int, const unsigned char*,
                           int, void*) {
    return true;
  }

  // Copies the values of one accessor; perElement is 3 for a position of three floats. The type
  // has to match exactly and the data has to lie without gaps, so that one memcpy will do.
  template <class Value>
  std::vector<Value> Values(int number, size_t perElement) const {
    const auto require = [](bool isTrue) {
      if (!isTrue) throw std::runtime_error("it is damaged");
    };
    const auto in = [&](const auto& list, int index) -> const auto& {
      require(index >= 0 && static_cast<size_t>(index) < list.size());
      return list[static_cast<size_t>(index)];
    };
    const tinygltf::Accessor& accessor = in(gltf_.accessors, number);
    const tinygltf::BufferView& view = in(gltf_.bufferViews, accessor.bufferView);
    const auto& bytes = in(gltf_.buffers, view.buffer).data;
    const size_t each = perElement * sizeof(Value);
    require(tinygltf::GetComponentSizeInBytes(static_cast<uint32_t>(accessor.componentType)) ==
            sizeof(Value));
    require(tinygltf::GetNumComponentsInType(static_cast<uint32_t>(accessor.type)) ==
            static_cast<int>(perElement));
    // Dividing the length instead of multiplying the count avoids an overflow: 1200 bytes hold 100
    // elements of 12. The next check subtracts for the same reason.
    require(view.byteStride == 0 && accessor.byteOffset == 0 && accessor.count <= view.byteLength / each);
    require(view.byteOffset <= bytes.size() && view.byteLength <= bytes.size() - view.byteOffset);
    std::vector<Value> values(accessor.count * perElement);
    if (!values.empty()) std::memcpy(values.data(), bytes.data() + view.byteOffset, accessor.count * each);
    return values;
  }

  std::vector<Model::Corner> ReadCorners(const tinygltf::Primitive& primitive) const {
    const auto read = [&]<class Value>(const char* name, size_t perElement, Value) {
      const auto found = primitive.attributes.find(name);
      return found == primitive.attributes.end() ? std::vector<Value>()
                                                 : Values<Value>(found->second, perElement);
    };
    const std::vector<float> places = read("POSITION", 3, 0.0f), normals = read("NORMAL", 3, 0.0f),
                             textures = read("TEXCOORD_0", 2, 0.0f);
    const std::vector<uint8_t> colors = read("COLOR_0", 4, uint8_t{}),
                               joints = read("JOINTS_0", 4, uint8_t{}),
                               surfaces = read("_SURFACE", 4, uint8_t{}), suns = read("_SUN", 4, uint8_t{});
    // The positions set the number of corners. Another attribute may be absent, but one that is
    // there must have values for exactly as many.
    std::vector<Model::Corner> corners(places.size() / 3);
    const auto has = [&](const auto& values, size_t perElement) {
      if (!values.empty() && values.size() != corners.size() * perElement) {
        throw std::runtime_error("its corners lack something");
      }
      return !values.empty();
    };
    const bool hasNormals = has(normals, 3), hasTextures = has(textures, 2), hasColors = has(colors, 4),
               hasJoints = has(joints, 4), hasSurfaces = has(surfaces, 4), hasSuns = has(suns, 4);
    for (size_t i = 0; i < corners.size(); ++i) {
      Model::Corner& corner = corners[i];
      const auto take = [i](auto& to, const auto& from) { std::copy_n(from.begin() + i * 4, 4, to.begin()); };
      corner.place = {places[i * 3], places[i * 3 + 1], places[i * 3 + 2]};
      // Straight up and bound to joint 0, for meshes without normals or joints. The fourth part
      // holds the joint's number, not a direction.
      corner.normal = {0, 127, 0, 0};
      for (size_t part = 0; hasNormals && part < 3; ++part) {
        corner.normal[part] = static_cast<int8_t>(std::clamp(normals[i * 3 + part], -1.0f, 1.0f) * 127);
      }
      if (hasJoints) {
        // Only the first of a corner's four joints is used and no weights are read, so a corner
        // moves with a single joint.
        if (joints[i * 4] >= model_->joints_.size()) throw std::runtime_error("a corner has no joint");
        corner.normal[3] = static_cast<int8_t>(joints[i * 4]);
      }
      if (hasTextures) {  // counted from the top there
        // A v of 0.25 becomes 0.75 and is stored as 49151. Clamping keeps the shares within 16
        // bits, so a texture cannot repeat.
        corner.texture = {static_cast<uint16_t>(Clamp01(textures[i * 2]) * 65535),
                          static_cast<uint16_t>(Clamp01(1 - textures[i * 2 + 1]) * 65535)};
      }
      if (hasColors) take(corner.color, colors);
      if (hasSurfaces) take(corner.surface, surfaces);
      if (hasSuns) take(corner.sun, suns);
    }
    return corners;
  }

  static void Include(Box& box, Vec3 at) {
    box.min = {std::min(box.min.x, at.x), std::min(box.min.y, at.y), std::min(box.min.z, at.z)};
    box.max = {std::max(box.max.x, at.x), std::max(box.max.y, at.y), std::max(box.max.z, at.z)};
  }
  static Box Around(const std::vector<Model::Corner>& corners) {
    Box box{corners[0].place, corners[0].place};
    for (const Model::Corner& corner : corners) Include(box, corner.place);
    return box;
  }
  // Wings rise higher than they are at rest.
  void MakeRoomForMotions() {
    // Moments are spread evenly from the start; the end is left out because Play wraps it back to
    // the start. A motion of 2 seconds is posed at 0, 0.25 and so on up to 1.75.
    constexpr int kMoments = 8;
    for (const Model::Motion& motion : model_->motions_) {
      for (int moment = 0; moment < kMoments; ++moment) {
        const auto pose =
            model_->Pose(motion.name, motion.moments.back() * static_cast<float>(moment) / kMoments);
        for (const Model::Corner& corner : model_->corners)
          Include(model_->bounds, pose[static_cast<size_t>(corner.normal[3])](corner.place));
      }
    }
  }

  void ReadJoints() {
    if (gltf_.skins.size() != 1) throw std::runtime_error("it has no joints");
    const tinygltf::Skin& skin = gltf_.skins[0];
    const std::vector<float> inverse = Values<float>(skin.inverseBindMatrices, 16);
    if (skin.joints.size() > Model::kMostJoints || inverse.size() != skin.joints.size() * 16) {
      throw std::runtime_error("it has too many joints");
    }
    for (size_t i = 0; i < skin.joints.size(); ++i) {
      const auto node = static_cast<size_t>(skin.joints[i]);
      if (node >= gltf_.nodes.size()) throw std::runtime_error("a joint is missing");
      Model::Joint joint;
      joint.place = PlaceOf(gltf_.nodes[node]);
      // The matrix is stored by columns, with its shift in numbers 12 to 14. It brings the joint's
      // place to the origin, so a shift of (0, -2, 0) means a pivot at (0, 2, 0). Its other parts
      // are not used: joints count as unturned at rest.
      joint.pivot = Vec3{inverse[i * 16 + 12], inverse[i * 16 + 13], inverse[i * 16 + 14]} * -1;
      // Searches only the joints read so far, so a parent's number is lower than its child's. Pose
      // relies on that.
      for (const auto& [before, number] : jointOfNode_) {
        const std::vector<int>& children = gltf_.nodes[before].children;
        if (std::find(children.begin(), children.end(), skin.joints[i]) != children.end()) {
          joint.parent = static_cast<int>(number);
        }
      }
      jointOfNode_[node] = i;
      model_->joints_.push_back(joint);
    }
    // What hangs on a joint without being one becomes a socket in the model's space: a pivot at
    // (0, 2, 0) and a child shifted by (0, 1, 0) give (0, 3, 0).
    for (const auto& [node, joint] : jointOfNode_) {
      for (const int child : gltf_.nodes[node].children) {
        const auto number = static_cast<size_t>(child);
        if (number >= gltf_.nodes.size()) throw std::runtime_error("a place is missing");
        if (jointOfNode_.contains(number)) continue;
        const Vec3 pivot = model_->joints_[joint].pivot;
        model_->sockets_.push_back({gltf_.nodes[number].name, joint, pivot + PlaceOf(gltf_.nodes[number])});
      }
    }
  }
  static Vec3 PlaceOf(const tinygltf::Node& node) {
    const std::vector<double>& at = node.translation;
    if (at.size() != 3) return {};
    return {static_cast<float>(at[0]), static_cast<float>(at[1]), static_cast<float>(at[2])};
  }

  void ReadMotion(const tinygltf::Animation& animation) const {
    Model::Motion motion;
    motion.name = animation.name;
    for (const tinygltf::AnimationChannel& channel : animation.channels) {
      const auto joint = jointOfNode_.find(static_cast<size_t>(channel.target_node));
      const bool isTurn = channel.target_path == "rotation";
      if (joint == jointOfNode_.end() || (!isTurn && channel.target_path != "scale") || channel.sampler < 0 ||
          static_cast<size_t>(channel.sampler) >= animation.samplers.size()) {
        throw std::runtime_error("a motion moves what it cannot");
      }
      const tinygltf::AnimationSampler& sampler = animation.samplers[static_cast<size_t>(channel.sampler)];
      motion.moments = Values<float>(sampler.input, 1);
      motion.tracks.push_back({joint->second, isTurn, Values<float>(sampler.output, isTurn ? 4 : 3)});
      // Play mixes two neighbouring moments, so one is not enough. Five moments need 20 values for
      // a turn and 15 for a scale.
      if (motion.moments.size() < 2 ||
          motion.tracks.back().values.size() != motion.moments.size() * (isTurn ? 4 : 3)) {
        throw std::runtime_error("a motion is incomplete");
      }
    }
    // Without channels there are no moments, and Play and MakeRoomForMotions read the last moment
    // unasked.
    if (!motion.tracks.empty()) model_->motions_.push_back(std::move(motion));
  }

  tinygltf::Model gltf_;
  std::shared_ptr<Model> model_ = std::make_shared<Model>();
  std::map<size_t, size_t> jointOfNode_;
};

std::shared_ptr<const Model> Model::Read(const Path& file) {
  return ModelReader(file).Take();
}

namespace {

// Of a quaternion, which need not have length 1.
Transform TurnOf(float x, float y, float z, float w) {
  // This length and w are the sine and cosine of half the angle, both scaled alike, which atan2
  // ignores: (0, 0, 1, 1) gives 45 degrees, doubled to 90. Play needs this, as mixing part by part
  // shortens quaternions.
  const float length = std::sqrt(x * x + y * y + z * z);
  if (length < 1e-6f) return {};
  const float degrees = 2 * std::atan2(length, w) * 180 / std::numbers::pi_v<float>;
  return Transform::Turn(Vec3{x, y, z} * (1 / length), degrees);
}

}  // namespace

// Mixes a motion into the stands: a share of 1 replaces what is there, 0.5 meets it halfway. An
// unknown name or a share of 0 changes nothing.
void Model::Play(std::string_view name, float seconds, float share, std::vector<Stand>& stands) const {
  const auto motion = std::ranges::find(motions_, name, &Motion::name);
  if (motion == motions_.end() || share <= 0) return;
  const std::vector<float>& moments = motion->moments;
  const float length = moments.back();
  // The motion repeats: with a length of 2, second 5 becomes 1, and floor makes -0.5 into 1.5.
  const float at = length > 0 ? seconds - std::floor(seconds / length) * length : 0;
  // The first moment after `at`, limited so that next - 1 and next both exist. With moments 0, 1,
  // 2 and `at` 1.5, next is 2 and between is 0.5.
  const auto next = std::clamp<size_t>(
      static_cast<size_t>(std::upper_bound(moments.begin(), moments.end(), at) - moments.begin()), 1,
      moments.size() - 1);
  const float between =
      Clamp01((at - moments[next - 1]) / std::max(moments[next] - moments[next - 1], 1e-6f));
  for (const Track& track : motion->tracks) {
    const size_t width = track.isTurn ? 4 : 3;
    auto& stand = track.isTurn ? stands[track.joint].turn : stands[track.joint].stretch;
    for (size_t part = 0; part < width; ++part) {
      const float value =
          std::lerp(track.values[(next - 1) * width + part], track.values[next * width + part], between);
      stand[part] = std::lerp(stand[part], value, share);
    }
  }
}

std::vector<Transform> Model::Pose(std::string_view motion, float seconds, const Gesture& gesture) const {
  std::vector<Stand> stands(joints_.size());
  Play(motion, seconds, 1, stands);
  Play(gesture.motion, gesture.moment, gesture.share, stands);
  std::vector<Transform> placed(joints_.size());
  for (size_t i = 0; i < joints_.size(); ++i) {
    const auto& [turn, stretch] = stands[i];
    // Works from right to left: stretch, turn, then the shift from the parent.
    const Transform own = Transform{.origin = joints_[i].place} * TurnOf(turn[0], turn[1], turn[2], turn[3]) *
                          Transform{{stretch[0], 0, 0}, {0, stretch[1], 0}, {0, 0, stretch[2]}, {}};
    placed[i] = joints_[i].parent < 0 ? own : placed[static_cast<size_t>(joints_[i].parent)] * own;
  }
  // Corners are stored in the model's space, so the pivot has to be taken off before a joint turns
  // them. This needs a loop of its own: children are chained to their parents without that shift.
  for (size_t i = 0; i < joints_.size(); ++i)
    placed[i] = placed[i] * Transform{.origin = joints_[i].pivot * -1};
  return placed;
}

std::optional<Vec3> Model::Socket(std::string_view name, const std::vector<Transform>& pose) const {
  const auto socket = std::ranges::find(sockets_, name, &NamedPlace::name);
  if (socket == sockets_.end()) return std::nullopt;
  return pose.at(socket->joint)(socket->place);
}

namespace {
const ProgramLocal<std::map<std::string, Later<ModelPtr>, std::less<>>> loading;
}

bool Models::Exists(std::string_view path) {
  return Program::Current().resources.Find(fmt::format("{}.glb", path)).has_value();
}

// Null can mean that the file is missing, still being read or damaged. A damaged one stays in the
// map, so it is not read again; a missing one is looked for at each call.
ModelPtr Models::Load(std::string_view path) {
  auto found = loading->find(path);
  if (found == loading->end()) {
    const auto file = Program::Current().resources.Find(fmt::format("{}.glb", path));
    if (!file) return nullptr;
    // The worker gets its own copy of the file's path, as it may run after this call has returned.
    found = loading
                ->emplace(path, Program::Current().workers.Run([file = *file]() -> ModelPtr {
                  try {
                    return Model::Read(file);
                  } catch (const std::exception& error) {
                    LogWarning("[Models] {} cannot be read: {}", file.string(), error.what());
                    return nullptr;
                  }
                }))
                .first;
  }
  return found->second.IsDone() ? found->second.Take() : nullptr;
}

namespace {
// Current hands out a reference to this one list, so its callers within a program share what they
// change.
const ProgramLocal<std::vector<ModelShot>> shots;
}

std::vector<ModelShot>& ModelShots::Current() {
  return *shots;
}
