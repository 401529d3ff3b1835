/*
 * Turns a coarse mesh, its detailed twin, measured light and a rig into a binary glTF file with a
 * picture beside it. Save lays the detailed grids out with LayOut, paints them with PaintColours,
 * then points the corners of the coarse grids at the same areas, so patch i must be the same grid
 * in both meshes. Contents gathers the numbers in one buffer and hands back indices, by which
 * nodes, skin and animations refer to each other. Joints go in before other nodes, since the
 * scene's roots are found from that order.
 */
#include "world/models/LiveModel.h"

#include <tiny_gltf.h>

#include <cstring>
#include <numeric>
#include <sstream>

#include "world/render/Render.h"

namespace {

constexpr int kPictureSide = 512;
constexpr int kMargin =
    2;  // around each grid's part of the picture, so that colours do not run into each other
constexpr int kPlainSide = 8;  // a white corner for what has one colour, which its corners hold

// The axes change places in a cycle, which is a rotation and no mirroring: triangles keep their
// winding and turns their sense. The point (1, 2, 3) comes out as (2, 3, 1).
Vec3 ToFile(Vec3 a) {
  return {a.y, a.z, a.x};
}

// Where the colours of a grid lie in the picture.
struct Area {
  // A width of 0 marks a grid without a place in the picture; PaintColours and Save both test for
  // it.
  int x = 0, y = 0, width = 0, height = 0;
  // Runs from the centre of the first texel to the centre of the last. With x = 2 and width = 4, u
  // = 1 gives 5.5 / 512, the middle of texel 5.
  Vec2 At(float u, float v) const {
    return {(static_cast<float>(x) + 0.5f + u * static_cast<float>(width - 1)) / kPictureSide,
            (static_cast<float>(y) + 0.5f + v * static_cast<float>(height - 1)) / kPictureSide};
  }
};

const Spot& PointOf(const Mesh& mesh, const Mesh::Patch& patch, int column, int row) {
  return mesh.points[static_cast<size_t>(patch.firstPoint + row * (patch.columns + 1) + column)];
}

// The longest row and the longest column.
Vec2 SizeOf(const Mesh& mesh, const Mesh::Patch& patch) {
  Vec2 size;
  for (int row = 0; row <= patch.rows; ++row) {
    float length = 0;
    for (int column = 0; column < patch.columns; ++column) {
      length +=
          (PointOf(mesh, patch, column + 1, row).place - PointOf(mesh, patch, column, row).place).Length();
    }
    size.x = std::max(size.x, length);
  }
  for (int column = 0; column <= patch.columns; ++column) {
    float length = 0;
    for (int row = 0; row < patch.rows; ++row) {
      length +=
          (PointOf(mesh, patch, column, row + 1).place - PointOf(mesh, patch, column, row).place).Length();
    }
    size.y = std::max(size.y, length);
  }
  return size;
}

// Shelves of equal height, the highest first, as finely as they fit. Grids of one colour get none.
std::vector<Area> LayOut(const Mesh& mesh) {
  // Each patch has an entry here, so that indices match mesh.patches, but only painted ones enter
  // the order.
  std::vector<Vec2> sizes;
  std::vector<size_t> order;
  for (const Mesh::Patch& patch : mesh.patches) {
    if (!mesh.materials[static_cast<size_t>(patch.material)].isPlain) order.push_back(sizes.size());
    sizes.push_back(SizeOf(mesh, patch));
  }
  std::stable_sort(order.begin(), order.end(), [&](size_t a, size_t b) { return sizes[a].y > sizes[b].y; });
  // One scale serves all grids, so that detail is even. It starts at 12 texels to a unit of length
  // and loses 4% with each try that does not fit: 12, 11.52, 11.06.
  for (float texels = 12;; texels *= 0.96f) {
    std::vector<Area> areas(sizes.size());
    // The first shelf starts to the right of the white corner and is at least as high, so the
    // second one clears it.
    int x = kPlainSide, y = 0, shelf = kPlainSide;
    bool fits = true;
    for (const size_t i : order) {
      Area& area = areas[i];
      // At least 4 texels each way, because PaintColours divides by width and height less one.
      area.width = std::max(4, Floor(sizes[i].x * texels));
      area.height = std::max(4, Floor(sizes[i].y * texels));
      // A grid 100 texels wide takes 104 with its margins. At x = 420 it would end at 524, past
      // 512, so it opens a new shelf.
      if (x + area.width + 2 * kMargin > kPictureSide) {
        x = 0;
        y += shelf;
        shelf = 0;
      }
      shelf = std::max(shelf, area.height + 2 * kMargin);
      area.x = x + kMargin;
      area.y = y + kMargin;
      x += area.width + 2 * kMargin;
      // The width is tested again because a grid wider than the whole picture does not fit on a
      // fresh shelf either.
      fits = fits && x <= kPictureSide && y + shelf <= kPictureSide;
    }
    if (fits) return areas;
  }
}

// Glow goes into the colour here, since Save writes no glow of its own: 0.5 makes a colour half as
// bright again.
Surface SurfaceAt(const Mesh& mesh, int material, const Spot& spot) {
  Surface surface;
  mesh.materials[static_cast<size_t>(material)].paint(spot, surface);
  surface.colour = surface.colour * (1 + surface.glow);
  return surface;
}

// The game squares them to get light.
uint8_t ToByte(float light) {
  // Light of 0.25 has the root 0.5 and is stored as 128; light above 1 ends at 255.
  return static_cast<uint8_t>(std::sqrt(Clamp01(light)) * 255 + 0.5f);
}

// Each texel is traced back to a spot on its grid and the material is asked there, so the picture
// holds detail finer than the mesh's points. `areas` must come from LayOut for this same mesh.
Picture PaintColours(const Mesh& mesh, const std::vector<Area>& areas) {
  Picture picture(kPictureSide, kPictureSide);
  for (int y = 0; y < kPlainSide; ++y) std::fill_n(picture.At(0, y), kPlainSide * 4, uint8_t{255});
  for (size_t i = 0; i < areas.size(); ++i) {
    const Area& area = areas[i];
    if (area.width == 0) continue;
    const Mesh::Patch& patch = mesh.patches[i];
    const Material& material = mesh.materials[static_cast<size_t>(patch.material)];
    // Runs into the margins too. There u and v are held between 0 and 1, so the margin repeats the
    // edge's colours.
    for (int y = -kMargin; y < area.height + kMargin; ++y) {
      for (int x = -kMargin; x < area.width + kMargin; ++x) {
        const float u = Clamp01(static_cast<float>(x) / static_cast<float>(area.width - 1)),
                    v = Clamp01(static_cast<float>(y) / static_cast<float>(area.height - 1));
        const float across = u * static_cast<float>(patch.columns), up = v * static_cast<float>(patch.rows);
        // At the far edge of 12 columns, across is 12: column is held at 11 and fx becomes 1,
        // which gives the last point itself.
        const int column = std::min(Floor(across), patch.columns - 1),
                  row = std::min(Floor(up), patch.rows - 1);
        const float fx = across - static_cast<float>(column), fy = up - static_cast<float>(row);
        const auto mixed = [&](auto part) {
          const auto at = [&](int dx, int dy) { return PointOf(mesh, patch, column + dx, row + dy).*part; };
          return Mix(Mix(at(0, 0), at(1, 0), fx), Mix(at(0, 1), at(1, 1), fx), fy);
        };
        const Spot spot{mixed(&Spot::place), Normalized(mixed(&Spot::normal)), mixed(&Spot::u),
                        mixed(&Spot::v)};
        const Rgb colour = SurfaceAt(mesh, patch.material, spot).colour;
        uint8_t* pixel = picture.At(area.x + x, area.y + y);
        pixel[0] = ToByte(colour.x);
        pixel[1] = ToByte(colour.y);
        pixel[2] = ToByte(colour.z);
        pixel[3] = material.hole && material.hole(spot) ? 0 : 255;
      }
    }
  }
  return picture;
}

// Puts numbers into the file's buffer and says what they are.
class Contents {
 public:
  tinygltf::Model model;

  Contents() { model.buffers.emplace_back(); }

  // Returns the index of the new accessor. `perElement` counts the numbers in one element: 12
  // floats with 3 make 4 elements. Floats need at least one whole element, because the first one
  // starts the ranges. With `isShare`, bytes from 0 to 255 are read as 0 to 1.
  template <class Value>
  int Add(const std::vector<Value>& values, int kind, int component, int perElement, bool isShare = false) {
    auto& bytes = model.buffers[0].data;
    tinygltf::BufferView view;
    view.buffer = 0;
    view.byteOffset = bytes.size();
    view.byteLength = values.size() * sizeof(Value);
    // Padding keeps the start of the next view aligned to 4 bytes. Three 16-bit indices take 6
    // bytes and are padded to 8, while byteLength stays 6.
    bytes.resize((bytes.size() + view.byteLength + 3) / 4 * 4);
    if (!values.empty()) std::memcpy(bytes.data() + view.byteOffset, values.data(), view.byteLength);
    model.bufferViews.push_back(view);
    tinygltf::Accessor accessor;
    accessor.bufferView = static_cast<int>(model.bufferViews.size()) - 1;
    accessor.componentType = component;
    accessor.type = kind;
    accessor.normalized = isShare;
    accessor.count = values.size() / static_cast<size_t>(perElement);
    // glTF demands these ranges for positions and for the times of animations.
    if constexpr (std::is_same_v<Value, float>) {
      accessor.minValues.assign(values.begin(), values.begin() + perElement);
      accessor.maxValues = accessor.minValues;
      for (size_t i = 0; i < values.size(); ++i) {
        const size_t part = i % static_cast<size_t>(perElement);
        accessor.minValues[part] = std::min(accessor.minValues[part], static_cast<double>(values[i]));
        accessor.maxValues[part] = std::max(accessor.maxValues[part], static_cast<double>(values[i]));
      }
    }
    model.accessors.push_back(accessor);
    return static_cast<int>(model.accessors.size()) - 1;
  }
  int AddVectors(const std::vector<float>& values) {
    return Add(values, TINYGLTF_TYPE_VEC3, TINYGLTF_COMPONENT_TYPE_FLOAT, 3);
  }
  int AddShares(const std::vector<uint8_t>& values) {
    return Add(values, TINYGLTF_TYPE_VEC4, TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE, 4, true);
  }
  int AddIndices(const std::vector<uint16_t>& values) {
    return Add(values, TINYGLTF_TYPE_SCALAR, TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT, 1);
  }

  int AddNode(const std::string& name, Vec3 place = {}) {
    tinygltf::Node node;
    node.name = name;
    node.translation = {place.x, place.y, place.z};
    model.nodes.push_back(node);
    return static_cast<int>(model.nodes.size()) - 1;
  }
  // The reference points into model.nodes and holds only until the next node is added.
  tinygltf::Node& AddMesh(const std::string& name, std::vector<tinygltf::Primitive> primitives) {
    tinygltf::Mesh mesh;
    mesh.name = name;
    mesh.primitives = std::move(primitives);
    model.meshes.push_back(mesh);
    tinygltf::Node& node = model.nodes[static_cast<size_t>(AddNode(name))];
    node.mesh = static_cast<int>(model.meshes.size()) - 1;
    return node;
  }
};

void Append(std::vector<float>& to, Vec3 a) {
  to.insert(to.end(), {a.x, a.y, a.z});
}
uint8_t Share(float value) {
  return static_cast<uint8_t>(Clamp01(value) * 255 + 0.5f);
}

// Foam where the body meets the water, and the shade close around it: red and green of its corners.
void AddWaterline(Contents& file, const std::vector<Vec2>& outline) {
  struct Ring {
    float out;
    uint8_t foam, shade;
  };
  // Foam is full up to 0.9 outside the outline and gone at 2.3, where the shade is still 230 of
  // 255; that fades out at 9.
  static constexpr Ring kRings[] = {{-3, 255, 255}, {0.9f, 255, 255}, {2.3f, 0, 230}, {9, 0, 0}};
  std::vector<float> places;
  std::vector<uint8_t> colours;
  std::vector<uint16_t> indices;
  const size_t count = outline.size(), rings = std::size(kRings);
  for (size_t i = 0; i < count; ++i) {
    // From the previous point to the next, around the ends. Adding count before taking 1 away
    // keeps the unsigned index from wrapping at i = 0.
    const Vec2 along = (outline[(i + 1) % count] - outline[(i + count - 1) % count]).Normalized();
    for (const Ring& ring : kRings) {
      // Going counter-clockwise, the outside lies to the right, which is (y, −x) of the direction.
      // A clockwise outline would turn the rings inward.
      const Vec2 at = outline[i] + Vec2{along.y, -along.x} * ring.out;
      Append(places, ToFile({at.x, at.y, 0}));
      colours.insert(colours.end(), {ring.foam, ring.shade, 0, 255});
    }
    // Two triangles join neighbouring rings between this point and the next; the modulo closes the
    // band.
    for (size_t ring = 0; ring + 1 < rings; ++ring) {
      const auto corner = [&](size_t around, size_t out) {
        return static_cast<uint16_t>((i + around) % count * rings + ring + out);
      };
      indices.insert(indices.end(),
                     {corner(0, 0), corner(0, 1), corner(1, 1), corner(0, 0), corner(1, 1), corner(1, 0)});
    }
  }
  tinygltf::Primitive primitive;
  primitive.mode = TINYGLTF_MODE_TRIANGLES;
  primitive.attributes = {{"POSITION", file.AddVectors(places)}, {"COLOR_0", file.AddShares(colours)}};
  primitive.indices = file.AddIndices(indices);
  file.AddMesh("Waterline", {primitive});
}

}  // namespace

// Lights the model at 12 yaws, 30 degrees apart. Results are summed by index, so `build` must give
// the same points in the same order each time.
std::vector<LightAllRound> LightFromAllSides(const std::function<Mesh(float yaw)>& build) {
  constexpr int kSides = 12;
  std::vector<LightAllRound> all;
  for (int side = 0; side < kSides; ++side) {
    const float yaw = 2 * kPi * static_cast<float>(side) / kSides;
    const std::vector<Daylight> light =
        DaylightOn(build(yaw), {.skyMaps = 16, .skyResolution = 96, .sunResolution = 320});
    all.resize(light.size());
    for (size_t i = 0; i < light.size(); ++i) {
      all[i].sky += light[i].sky / kSides;
      all[i].sun[0] += light[i].sun / kSides;
      // The squares of a cosine over 12 even steps add up to 6, hence the factor 2 / 12: sun that
      // follows cos yaw comes back as 1 in sun[1].
      for (int wave = 1; wave <= 2; ++wave) {
        const float angle = yaw * static_cast<float>(wave);
        all[i].sun[wave * 2 - 1] += light[i].sun * Cos(angle) * 2 / kSides;
        all[i].sun[wave * 2] += light[i].sun * Sin(angle) * 2 / kSides;
      }
    }
  }
  return all;
}

// What is mirrored shows its back, so it must be seen from both sides.
std::vector<bool> LiveModel::MirroredParts() const {
  // Entry 0 is the body, which has no poses, so part p is entry p here but p − 1 in rig.parts and
  // in the poses.
  std::vector<bool> areMirrored(rig.parts.size() + 1);
  for (const Motion& motion : rig.motions) {
    for (size_t part = 0; part < rig.parts.size(); ++part) {
      for (const Pose& pose : motion.poses[part])
        areMirrored[part + 1] = areMirrored[part + 1] || pose.side < 0;
    }
  }
  return areMirrored;
}

// `light` needs an entry for each point of `shape`, and each motion a list of poses, even if
// empty, for each part. Corners are numbered with 16 bits and parts with 8, which bounds both.
void LiveModel::Save(const ArtFolder& folder, const std::string& path) const {
  const std::vector<Area> areas = LayOut(detailed);
  folder.Save(path, PaintColours(detailed, areas));

  const size_t count = shape.points.size();
  // Corners without an area point at the middle of the white square, so their own colour comes
  // through unchanged.
  std::vector<Vec2> texture(count, Vec2{0.5f, 0.5f} * (static_cast<float>(kPlainSide) / kPictureSide));
  std::vector<bool> isPainted(count);
  for (size_t i = 0; i < shape.patches.size(); ++i) {
    const Mesh::Patch& patch = shape.patches[i];
    if (areas[i].width == 0) continue;
    for (int row = 0; row <= patch.rows; ++row) {
      for (int column = 0; column <= patch.columns; ++column) {
        const auto point = static_cast<size_t>(patch.firstPoint + row * (patch.columns + 1) + column);
        texture[point] = areas[i].At(static_cast<float>(column) / static_cast<float>(patch.columns),
                                     static_cast<float>(row) / static_cast<float>(patch.rows));
        isPainted[point] = true;
      }
    }
  }

  std::vector<float> places, normals, texturePlaces;
  // White to begin with, so that painted corners leave the picture's colours as they are.
  std::vector<uint8_t> colours(count * 4, 255), joints(count * 4), weights(count * 4), surfaces(count * 4),
      suns(count * 4);
  std::vector<uint16_t> solid, thin;
  for (size_t i = 0; i < count; ++i) {
    const Spot& point = shape.points[i];
    Append(places, ToFile(point.place * size));
    Append(normals, ToFile(Normalized(point.normal)));
    texturePlaces.insert(texturePlaces.end(), {texture[i].x, texture[i].y});
    // Each corner follows one joint with full weight. Joint 0 is the body, so Spot::part serves as
    // the index.
    joints[i * 4] = static_cast<uint8_t>(point.part);
    weights[i * 4] = 255;
    // Waves are stored from −1 to 1: −1 as 0, 0 as 128 and 1 as 255. A reader doubles the share
    // and takes 1 away.
    for (size_t part = 0; part < 4; ++part) suns[i * 4 + part] = Share(light[i].sun[part + 1] * 0.5f + 0.5f);
    surfaces[i * 4 + 2] = Share(light[i].sky);
    surfaces[i * 4 + 3] = Share(light[i].sun[0]);
  }
  const std::vector<bool> isMirrored = MirroredParts();
  for (Triangle triangle : shape.triangles) {
    const auto point = [&](int corner) -> const Spot& { return shape.points[static_cast<size_t>(corner)]; };
    const Spot &a = point(triangle.a), &b = point(triangle.b), &c = point(triangle.c);
    const Vec3 outside = Cross(b.place - a.place, c.place - a.place);
    // This length is twice the area. A triangle that has shrunk to a line shows nothing and has no
    // direction to test.
    if (outside.Length() < 1e-5f) continue;
    // glTF takes counter-clockwise corners as the front, so a triangle wound against its normals
    // is turned round.
    if (Dot(outside, a.normal + b.normal + c.normal) < 0) std::swap(triangle.b, triangle.c);
    const bool hasTwoSides = shape.materials[static_cast<size_t>(triangle.material)].thin ||
                             isMirrored[static_cast<size_t>(a.part)];
    std::vector<uint16_t>& indices = hasTwoSides ? thin : solid;
    for (const int corner : {triangle.a, triangle.b, triangle.c}) {
      const auto i = static_cast<size_t>(corner);
      indices.push_back(static_cast<uint16_t>(i));
      // Materials belong to triangles, so these bytes can only be filled here. A corner shared
      // between materials keeps what the last triangle wrote.
      const Surface surface = SurfaceAt(shape, triangle.material, shape.points[i]);
      surfaces[i * 4] = Share(surface.sheer);
      surfaces[i * 4 + 1] = Share(surface.shine);
      if (isPainted[i]) continue;
      colours[i * 4] = ToByte(surface.colour.x);
      colours[i * 4 + 1] = ToByte(surface.colour.y);
      colours[i * 4 + 2] = ToByte(surface.colour.z);
    }
  }

  Contents file;
  file.model.asset.version = "2.0";
  tinygltf::Image image;
  // Without a slash rfind gives npos, and adding 1 wraps to 0, which keeps the whole path.
  image.uri = path.substr(path.rfind('/') + 1) + ".png";
  file.model.images.push_back(image);
  file.model.textures.emplace_back().source = 0;
  tinygltf::Material material;
  material.pbrMetallicRoughness.baseColorTexture.index = 0;
  material.pbrMetallicRoughness.metallicFactor = 0;
  material.alphaMode = "MASK";
  file.model.materials.push_back(material);
  material.doubleSided = true;
  file.model.materials.push_back(material);

  tinygltf::Primitive primitive;
  primitive.mode = TINYGLTF_MODE_TRIANGLES;
  primitive.material = 0;
  primitive.attributes = {
      {"POSITION", file.AddVectors(places)},
      {"NORMAL", file.AddVectors(normals)},
      {"TEXCOORD_0", file.Add(texturePlaces, TINYGLTF_TYPE_VEC2, TINYGLTF_COMPONENT_TYPE_FLOAT, 2)},
      {"COLOR_0", file.AddShares(colours)},
      {"JOINTS_0", file.Add(joints, TINYGLTF_TYPE_VEC4, TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE, 4)},
      {"WEIGHTS_0", file.AddShares(weights)},
      // Sheer, shine, the sky's share and the sun's mean share; then the waves of the sun's share.
      {"_SURFACE", file.AddShares(surfaces)},
      {"_SUN", file.AddShares(suns)}};
  // Copied once the attributes are in, so both primitives share the corners and differ in material
  // and indices.
  tinygltf::Primitive cloth = primitive;
  cloth.material = 1;
  primitive.indices = file.AddIndices(solid);
  cloth.indices = file.AddIndices(thin);

  tinygltf::Skin skin;
  std::vector<float> toJoints;
  const auto pivotOf = [&](int part) {
    return part == 0 ? Vec3{} : ToFile(rig.parts[static_cast<size_t>(part - 1)].pivot * size);
  };
  const auto addBelow = [&](int part, int node) {
    const int joint = skin.joints[static_cast<size_t>(part)];
    file.model.nodes[static_cast<size_t>(joint)].children.push_back(node);
  };
  // The node is placed relative to its carrier, but the inverse bind matrix undoes the whole
  // pivot, so at rest the mesh stays where it is. Matrices go column by column, which puts the
  // shift in the last row of numbers here.
  const auto addJoint = [&](const std::string& name, Vec3 pivot, Vec3 carrier) {
    skin.joints.push_back(file.AddNode(name, pivot - carrier));
    const Vec3 back = pivot * -1;
    toJoints.insert(toJoints.end(), {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, back.x, back.y, back.z, 1});
  };
  addJoint("Body", {}, {});
  // A part must come after its carrier, whose joint addBelow looks up among those already made.
  for (size_t i = 0; i < rig.parts.size(); ++i) {
    const int carrier = rig.parts[i].carrier;
    addJoint("Part" + std::to_string(i + 1), pivotOf(static_cast<int>(i + 1)), pivotOf(carrier));
    addBelow(carrier, skin.joints.back());
  }
  for (const Socket& socket : rig.sockets)
    addBelow(socket.part, file.AddNode(socket.name, ToFile(socket.place * size) - pivotOf(socket.part)));
  skin.inverseBindMatrices = file.Add(toJoints, TINYGLTF_TYPE_MAT4, TINYGLTF_COMPONENT_TYPE_FLOAT, 16);
  file.model.skins.push_back(skin);
  file.AddMesh("Shape", {primitive, cloth}).skin = 0;
  if (!waterline.empty()) AddWaterline(file, waterline);

  for (const Motion& motion : rig.motions) {
    tinygltf::Animation animation;
    animation.name = motion.name;
    const int times = file.Add(motion.moments, TINYGLTF_TYPE_SCALAR, TINYGLTF_COMPONENT_TYPE_FLOAT, 1);
    // The channels of a motion share its times, so `values` must hold one element for each moment.
    const auto add = [&](size_t part, const char* what, int values) {
      tinygltf::AnimationSampler sampler;
      sampler.input = times;
      sampler.output = values;
      animation.samplers.push_back(sampler);
      tinygltf::AnimationChannel channel;
      channel.sampler = static_cast<int>(animation.samplers.size()) - 1;
      channel.target_node = skin.joints[part + 1];
      channel.target_path = what;
      animation.channels.push_back(channel);
    };
    for (size_t part = 0; part < rig.parts.size(); ++part) {
      if (motion.poses[part].empty()) continue;
      std::vector<float> turns, scales;
      for (const Pose& pose : motion.poses[part]) {
        // A quaternion in the order x, y, z, w; the axis must have length 1. A turn of 60 degrees
        // about the mesh's z gives (0, 0.5, 0, 0.866).
        const Vec3 axis = ToFile(pose.axis) * Sin(pose.angle / 2);
        Append(turns, axis);
        turns.push_back(Cos(pose.angle / 2));
        // The file's x is the mesh's y, so −1 here swaps port and starboard.
        Append(scales, {pose.side, 1, 1});
      }
      add(part, "rotation", file.Add(turns, TINYGLTF_TYPE_VEC4, TINYGLTF_COMPONENT_TYPE_FLOAT, 4));
      // Asked over all motions, so one that does not mirror this part still writes its 1.
      if (isMirrored[part + 1]) add(part, "scale", file.AddVectors(scales));
    }
    if (!animation.channels.empty()) file.model.animations.push_back(animation);
  }
  tinygltf::Scene scene;
  // The other joints and the sockets hang below node 0. After the joints only nodes with a mesh
  // are roots, since a socket already has a parent.
  scene.nodes = {0};
  for (size_t i = skin.joints.size(); i < file.model.nodes.size(); ++i) {
    if (file.model.nodes[i].mesh >= 0) scene.nodes.push_back(static_cast<int>(i));
  }
  file.model.scenes.push_back(scene);
  file.model.defaultScene = 0;

  std::ostringstream bytes;
  // The two flags mean no pretty printing, and the binary form.
  if (!tinygltf::TinyGLTF().WriteGltfSceneToStream(&file.model, bytes, false, true)) {
    throw std::runtime_error(path + ": no glTF file could be made");
  }
  folder.SaveBytes(path + ".glb", bytes.str());
}
