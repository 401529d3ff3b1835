/*
 * Turns a mesh into a picture in two stages, or into plain light values for its points. An
 * Exposure does the slow part once: it finds the nearest surface at every sample, measures sun and
 * sky there with depth maps, and marks outline, foam and shade per pixel. Develop then runs the
 * materials over the stored hits, averages them into pixels and lays the edges and the ground
 * around the body. Hits hold triangle numbers and shares, so Develop needs a mesh with the same
 * triangles and points as the Exposure had. DaylightOn uses the same depth maps but needs no view.
 */
#include "world/render/Render.h"

#include <array>
#include <limits>

#include "world/render/Grain.h"

namespace {

const Vec3 kToSun = Normalized({-0.45f, -0.40f, 0.80f});
constexpr Rgb kSunlight = {1.16f, 1.04f, 0.82f};
constexpr Rgb kSkyAbove = {0.34f, 0.36f, 0.56f}, kSkyAside = {0.27f, 0.28f, 0.43f},
              kFromSea = {0.08f, 0.15f, 0.18f};
constexpr Color kShadeOnWater = Color::Hex(0x0B2038), kFoam = Color::Hex(0xDFF5EE);

// How sunlight falls off as a surface turns away: softly, but with an edge that can be seen.
float Lit(float towardsSun) {
  constexpr float kAround = 0.18f;
  // Light reaches a little past the edge of shadow: a surface square to the sun's direction, at 0,
  // still has a soft value of 0.18 / 1.18, about 0.15, and only below -0.18 does it drop to
  // nothing.
  const float soft = Clamp01((towardsSun + kAround) / (1 + kAround));
  return Mix(soft, SmoothStep(0.18f, 0.72f, soft) * 0.95f, 0.55f);
}

// Light to display values. Above 0.7 it rolls off, so that bright cloth keeps its seams.
float Film(float light) {
  constexpr int kSteps = 4096;
  constexpr float kBrightest = 2.5f;
  // The curve is worked out once, at the first call, since this runs three times for every hit. It
  // has two entries more than steps because the brightest light lands on entry 4096 and the mix
  // below also reads 4097.
  static const auto curve = [] {
    std::array<float, kSteps + 2> values{};
    for (size_t i = 0; i < values.size(); ++i) {
      const float value = static_cast<float>(i) * kBrightest / kSteps;
      // Both branches meet at 0.7 with the same slope, so no band shows. A light of 1 becomes
      // about 0.89, and no light gets beyond 1. The next line is the usual sRGB curve.
      const float soft = value < 0.7f ? value : 0.7f + 0.3f * (1 - Exp(-(value - 0.7f) / 0.3f));
      values[i] = soft <= 0.0031308f ? 12.92f * soft : 1.055f * Power(soft, 1 / 2.4f) - 0.055f;
    }
    return values;
  }();
  const float at = std::clamp(light, 0.0f, kBrightest) * (kSteps / kBrightest);
  const auto step = static_cast<size_t>(at);
  return Mix(curve[step], curve[step + 1], at - static_cast<float>(step));
}

Spot SpotOn(const Mesh& mesh, const Triangle& triangle, float b, float c) {
  const Spot &first = mesh.points[static_cast<size_t>(triangle.a)],
             &second = mesh.points[static_cast<size_t>(triangle.b)],
             &third = mesh.points[static_cast<size_t>(triangle.c)];
  // The three shares add up to 1. A mix of unit normals comes out shorter than 1, so callers that
  // light the spot normalize it first.
  const float a = 1 - b - c;
  return {first.place * a + second.place * b + third.place * c,
          first.normal * a + second.normal * b + third.normal * c, first.u * a + second.u * b + third.u * c,
          first.v * a + second.v * b + third.v * c};
}

// Calls visit(x, y, triangle's number, b, c, depth) for every middle of a square that a triangle covers.
// `flat` are the mesh's points in squares, with their depth as z.
template <class Visit>
void ForEachCovered(const Mesh& mesh, const std::vector<Vec3>& flat, int width, int height,
                    const Visit& visit) {
  for (size_t i = 0; i < mesh.triangles.size(); ++i) {
    const Triangle& triangle = mesh.triangles[i];
    const Vec3 a = flat[static_cast<size_t>(triangle.a)], b = flat[static_cast<size_t>(triangle.b)],
               c = flat[static_cast<size_t>(triangle.c)];
    const float bx = b.x - a.x, by = b.y - a.y, cx = c.x - a.x, cy = c.y - a.y;
    const float area = bx * cy - by * cx;
    // A triangle seen edge-on covers no middles, and dividing by its area would blow up. Either
    // sign of area is welcome: it cancels in the shares, so triangles count whichever way they
    // face.
    if (std::fabs(area) < 1e-6f) continue;
    // The bounds take in only squares whose middle can lie inside: with corners from 2.3 to 4.6
    // these are 2 to 4, whose middles are 2.5 to 4.5. Clamping to the picture keeps visitors from
    // writing outside their arrays.
    const int left = std::max(0, Floor(std::min({a.x, b.x, c.x}) + 0.5f));
    const int right = std::min(width - 1, Floor(std::max({a.x, b.x, c.x}) - 0.5f));
    const int top = std::max(0, Floor(std::min({a.y, b.y, c.y}) + 0.5f));
    const int bottom = std::min(height - 1, Floor(std::max({a.y, b.y, c.y}) - 0.5f));
    const float whole = 1 / area;
    for (int y = top; y <= bottom; ++y) {
      const float dy = static_cast<float>(y) + 0.5f - a.y;
      for (int x = left; x <= right; ++x) {
        const float dx = static_cast<float>(x) + 0.5f - a.x;
        const float shareB = (dx * cy - dy * cx) * whole, shareC = (bx * dy - by * dx) * whole;
        // A middle right on an edge counts as covered, so neighbouring triangles leave no gap.
        // Both may then visit it, and the visitors' depth tests settle which one stays.
        if (shareB < 0 || shareC < 0 || shareB + shareC > 1) continue;
        visit(x, y, static_cast<int>(i), shareB, shareC, a.z + (b.z - a.z) * shareB + (c.z - a.z) * shareC);
      }
    }
  }
}

bool IsHole(const Mesh& mesh, int triangle, float b, float c) {
  const Triangle& corners = mesh.triangles[static_cast<size_t>(triangle)];
  const auto& hole = mesh.materials[static_cast<size_t>(corners.material)].hole;
  // Materials without a hole function are done before a spot is mixed. Callers still ask this
  // last, after the cheaper depth test.
  return hole && hole(SpotOn(mesh, corners, b, c));
}

struct Ball {
  Vec3 centre;
  float radius;
};

Ball Around(const Mesh& mesh) {
  constexpr float kFar = std::numeric_limits<float>::max();
  Vec3 low{kFar, kFar, kFar}, high{-kFar, -kFar, -kFar};
  for (const Spot& point : mesh.points) {
    low = {std::min(low.x, point.place.x), std::min(low.y, point.place.y), std::min(low.z, point.place.z)};
    high = {std::max(high.x, point.place.x), std::max(high.y, point.place.y),
            std::max(high.z, point.place.z)};
  }
  // A sphere looks equally wide from every side, so one radius fits the maps of all lights. The
  // extra 0.01 keeps it above zero for a mesh of a single point, as the map's scale divides by it.
  return {(low + high) * 0.5f, (high - low).Length() * 0.5f + 0.01f};
}

// What a distant light sees of the mesh: a place is lit unless something stands nearer to the light.
class DepthMap {
 public:
  // Looks along the light without perspective, with the sphere's width filling the map: 200 texels
  // for a radius of 5 make 20 texels to the unit, and Texel() gives 0.05. toLight must have length
  // 1, since up_ is not normalized again. Depths grow towards the light, and the start of -1e9
  // leaves bare texels lit.
  DepthMap(const Mesh& mesh, Ball around, Vec3 toLight, int resolution)
      : toLight_(toLight),
        side_(Normalized(Cross(toLight, std::fabs(toLight.z) < 0.95f ? Vec3{0, 0, 1} : Vec3{1, 0, 0}))),
        up_(Cross(toLight, side_)),
        centre_(around.centre),
        resolution_(resolution),
        scale_(static_cast<float>(resolution) * 0.5f / around.radius),
        depths_(static_cast<size_t>(resolution * resolution), -1e9f) {
    std::vector<Vec3> flat;
    flat.reserve(mesh.points.size());
    for (const Spot& point : mesh.points) flat.push_back(OnMap(point.place));
    ForEachCovered(mesh, flat, resolution, resolution,
                   [&](int x, int y, int triangle, float b, float c, float depth) {
                     float& nearest = depths_[static_cast<size_t>(y * resolution_ + x)];
                     // A hole must not write its depth, or light would stop at the gaps of a
                     // surface.
                     if (depth > nearest && !IsHole(mesh, triangle, b, c)) nearest = depth;
                   });
  }

  Vec3 toLight() const { return toLight_; }
  float Texel() const { return 1 / scale_; }

  // The tolerance moves the place towards the light before comparing. Without it a surface would
  // shade itself in patches, because a texel holds one depth for a whole little square.
  bool Lit(Vec3 place, float tolerance) const {
    const Vec3 at = OnMap(place);
    return LitAt(Floor(at.x), Floor(at.y), at.z + tolerance);
  }

  // The lit share of 25 points around, `spread` texels apart.
  float LitShare(Vec3 place, float tolerance, float spread) const {
    const Vec3 at = OnMap(place);
    int lit = 0;
    // Every one of the 25 is compared with the depth of the place itself, which gives soft shadow
    // edges in steps of 0.04. A spread of 1.6 reaches 3.2 texels to each side.
    for (int row = -2; row <= 2; ++row) {
      const int y = Floor(at.y + static_cast<float>(row) * spread);
      for (int column = -2; column <= 2; ++column) {
        lit += LitAt(Floor(at.x + static_cast<float>(column) * spread), y, at.z + tolerance);
      }
    }
    return static_cast<float>(lit) / 25;
  }

 private:
  Vec3 OnMap(Vec3 place) const {
    const Vec3 way = place - centre_;
    const float middle = static_cast<float>(resolution_) * 0.5f;
    return {Dot(way, side_) * scale_ + middle, Dot(way, up_) * scale_ + middle, Dot(way, toLight_)};
  }
  bool LitAt(int x, int y, float depth) const {
    // Outside the map nothing can stand in the way. Points of the sea far from the body do land
    // there.
    if (x < 0 || y < 0 || x >= resolution_ || y >= resolution_) return true;
    return depths_[static_cast<size_t>(y * resolution_ + x)] <= depth;
  }

  // up_ is computed from side_, so side_ has to be declared before it.
  Vec3 toLight_, side_, up_, centre_;
  int resolution_;
  float scale_;
  std::vector<float> depths_;
};

// The whole sky as a handful of lights, spread evenly over the upper half of the sphere.
class Sky {
 public:
  Sky(const Mesh& mesh, Ball around, LightQuality quality) {
    for (int i = 0; i < quality.skyMaps; ++i) {
      // Equal steps in height cut a sphere into bands of equal area, which is what spreads the
      // lights evenly. With 8 maps the heights run from about 0.12 to 0.94, so none lies flat on
      // the horizon. There must be at least one map: LightAt reads the first and HiddenAt divides
      // by the sum.
      const float height =
          0.06f + 0.94f * (static_cast<float>(i) + 0.5f) / static_cast<float>(quality.skyMaps);
      const float angle = static_cast<float>(i) * 2.39996f, out = std::sqrt(1 - height * height);
      maps_.emplace_back(mesh, around, Vec3{out * Cos(angle), out * Sin(angle), height},
                         quality.skyResolution);
    }
  }

  Rgb LightAt(Vec3 place, Vec3 normal) const {
    const float texel = maps_.front().Texel();
    // The place is lifted off its surface by nearly a texel, and the test below adds some
    // tolerance, so that the surface does not hide the sky from itself.
    const Vec3 above = place + normal * (texel * 0.9f);
    Rgb light;
    float facing = 0;
    for (const DepthMap& map : maps_) {
      const float towards = Dot(normal, map.toLight());
      if (towards <= 0) continue;
      facing += towards;
      if (map.Lit(above, texel * 0.7f)) light += Mix(kSkyAside, kSkyAbove, map.toLight().z) * towards;
    }
    // Dividing by the weights makes this an average, but by no less than 4: a surface whose lights
    // add up to 2 gets half the brightness instead of being raised to full.
    return light * (1 / std::max(facing, 4.0f));
  }

  // How much of the sky a point of the sea does not see.
  float HiddenAt(Vec3 place) const {
    float hidden = 0, all = 0;
    for (const DepthMap& map : maps_) {
      // A flat sea gets light in proportion to its height in the sky, so a hidden light overhead
      // counts for more than one near the horizon.
      all += map.toLight().z;
      if (!map.Lit(place, map.Texel())) hidden += map.toLight().z;
    }
    return hidden / all;
  }

 private:
  std::vector<DepthMap> maps_;
};

// The nearest surface at every sample of the picture.
struct Samples {
  struct Sample {
    int triangle = -1;
    float b = 0, c = 0, depth = -1e9f;
  };
  // Both are in samples, not pixels. They must stay declared before `all`, whose size is computed
  // from them.
  int width, height;
  std::vector<Sample> all;

  Samples(const Mesh& mesh, const View& view)
      : width(view.width * view.samples),
        height(view.height * view.samples),
        all(static_cast<size_t>(width) * static_cast<size_t>(height)) {
    // In a lying view the stretch cancels kGroundShare, so that the ground is drawn at its true
    // proportions.
    const float scale = view.scale * static_cast<float>(view.samples),
                stretch = view.lying ? 1 / kGroundShare : 1;
    const Vec2 origin = view.origin * static_cast<float>(view.samples);
    std::vector<Vec3> flat;
    flat.reserve(mesh.points.size());
    for (const Spot& point : mesh.points) {
      const Vec3 at = point.place;
      // Rows count downwards, hence the minus for y. The depth grows towards the camera, so here
      // too the greater one is nearer.
      flat.emplace_back(origin.x + at.x * scale,
                        origin.y - (at.y * kGroundShare + at.z * kUprightShare) * stretch * scale,
                        Dot(at, kToCamera));
    }
    ForEachCovered(mesh, flat, width, height, [&](int x, int y, int triangle, float b, float c, float depth) {
      Sample& sample = At(x, y);
      // The cheap test comes first and the hole last. Whatever is turned down leaves the sample
      // untouched, so surfaces behind a hole or behind a part under water can still show. At equal
      // depth the earlier triangle stays.
      if (depth <= sample.depth) return;
      if (view.clipAtWater && HeightOf(mesh, {triangle, b, c, 0}) < 0) return;
      if (!IsHole(mesh, triangle, b, c)) sample = {triangle, b, c, depth};
    });
  }

  Sample& At(int x, int y) {
    return all[static_cast<size_t>(y) * static_cast<size_t>(width) + static_cast<size_t>(x)];
  }
  const Sample& At(int x, int y) const { return const_cast<Samples*>(this)->At(x, y); }
  // Places outside the picture count as empty, so neighbours can be asked for without a check.
  // At() has none of its own.
  bool Empty(int x, int y) const {
    return x < 0 || y < 0 || x >= width || y >= height || At(x, y).triangle < 0;
  }

  static float HeightOf(const Mesh& mesh, const Sample& sample) {
    const Triangle& triangle = mesh.triangles[static_cast<size_t>(sample.triangle)];
    const auto z = [&](int corner) { return mesh.points[static_cast<size_t>(corner)].place.z; };
    return z(triangle.a) * (1 - sample.b - sample.c) + z(triangle.b) * sample.b + z(triangle.c) * sample.c;
  }

  // 1 where something nearer ends right beside this sample.
  float Ink(int x, int y, const View& view) const {
    const float depth = At(x, y).depth;
    float step = 0;
    // The line widens with the samples to keep its look: 4 samples to a pixel's side give a reach
    // of 2.
    for (int reach = 1; reach <= std::max(1, view.samples / 2); ++reach) {
      for (const auto& [dx, dy] : {std::pair{reach, 0}, {-reach, 0}, {0, reach}, {0, -reach}}) {
        if (!Empty(x + dx, y + dy)) step = std::max(step, At(x + dx, y + dy).depth - depth);
      }
    }
    // Ink begins at a step of inkStep and is full at 2.5 times that.
    return Clamp01((step - view.inkStep) / (view.inkStep * 1.5f));
  }
};

// These are bits, as discs from dry and wet parts may overlap on one sample. Foam wins there when
// the edges are summed.
enum Rim : uint8_t { None = 0, Dry = 1, Wet = 2 };

// Marks the samples around the body that the outline covers, or foam where the body stands in the water.
std::vector<uint8_t> FindRim(const Mesh& mesh, const Samples& samples, const View& view) {
  const auto disc = [&](float width) {
    const int radius = static_cast<int>(std::ceil(width * static_cast<float>(view.samples)));
    std::vector<std::pair<int, int>> offsets;
    for (int y = -radius; y <= radius; ++y) {
      for (int x = -radius; x <= radius; ++x) {
        if (x * x + y * y <= radius * radius) offsets.emplace_back(x, y);
      }
    }
    return offsets;
  };
  const auto pen = disc(view.lineWidth), foam = disc(view.foamWidth);

  std::vector<uint8_t> rim(samples.all.size(), Rim::None);
  for (int y = 0; y < samples.height; ++y) {
    for (int x = 0; x < samples.width; ++x) {
      if (samples.Empty(x, y)) continue;
      // Only samples on the body's border stamp a disc, which reaches as far as discs from all of
      // them would. A body that touches the frame has a border there as well.
      if (!samples.Empty(x - 1, y) && !samples.Empty(x + 1, y) && !samples.Empty(x, y - 1) &&
          !samples.Empty(x, y + 1)) {
        continue;
      }
      const bool wet = Samples::HeightOf(mesh, samples.At(x, y)) < view.foamHeight;
      // Discs also cover samples of the body itself; the Exposure skips those when it adds up the
      // edges.
      for (const auto& [dx, dy] : wet ? foam : pen) {
        if (x + dx < 0 || y + dy < 0 || x + dx >= samples.width || y + dy >= samples.height) continue;
        rim[static_cast<size_t>(y + dy) * static_cast<size_t>(samples.width) + static_cast<size_t>(x + dx)] |=
            wet ? Rim::Wet : Rim::Dry;
      }
    }
  }
  return rim;
}

// The point of the sea that a pixel shows.
Vec2 GroundAt(const View& view, int x, int y) {
  const float squash = view.lying ? 1 : kGroundShare;
  // Undoes the projection in Samples for a height of 0, at the middle of the pixel. The two have
  // to change together, or shade and ground would slip away from the body.
  return {(static_cast<float>(x) + 0.5f - view.origin.x) / view.scale,
          (view.origin.y - static_cast<float>(y) - 0.5f) / (view.scale * squash)};
}

// How dark the sea is at each pixel, slightly blurred.
std::vector<float> ShadeOnWater(const View& view, const Sky& sky, const DepthMap& sun) {
  const auto index = [&](int x, int y) {
    return static_cast<size_t>(y) * static_cast<size_t>(view.width) + static_cast<size_t>(x);
  };
  std::vector<float> sharp(static_cast<size_t>(view.width) * static_cast<size_t>(view.height)),
      soft(sharp.size());
  for (int y = 0; y < view.height; ++y) {
    for (int x = 0; x < view.width; ++x) {
      const Vec3 ground = GroundAt(view, x, y);
      // No shadow may be cut off by the picture's frame.
      const int toFrame = std::min({x, y, view.width - 1 - x, view.height - 1 - y});
      // The fade takes 7% of the width: in a picture 200 wide, shade is at full strength from 14
      // pixels inside the frame.
      const float fading =
          Clamp01((static_cast<float>(toFrame) + 0.5f) / (static_cast<float>(view.width) * 0.07f));
      const float cast = view.shadow * (1 - sun.LitShare(ground, sun.Texel(), 1.6f));
      const float contact =
          view.contact > 0 ? view.contact * SmoothStep(0.15f, 0.8f, sky.HiddenAt(ground)) : 0;
      // The two shades are laid over each other rather than added: 0.5 and 0.4 let 0.5 * 0.6
      // through and make 0.7, so the sum cannot pass 1 while each stays within it.
      sharp[index(x, y)] = fading * (1 - (1 - cast) * (1 - contact));
    }
  }
  // Weights of 1, 2, 1 both ways add up to 16. The outermost pixels are left at 0, which also
  // keeps shade off the frame.
  for (int y = 1; y < view.height - 1; ++y) {
    for (int x = 1; x < view.width - 1; ++x) {
      const auto row = [&](int at) {
        return sharp[index(x - 1, at)] + 2 * sharp[index(x, at)] + sharp[index(x + 1, at)];
      };
      soft[index(x, y)] = (row(y - 1) + 2 * row(y) + row(y + 1)) / 16;
    }
  }
  return soft;
}

}  // namespace

// With foamHeight this low no border counts as wet, so the outline runs all the way round. A
// shadow of 0 also makes the Exposure skip the shade on the water. The view itself is changed and
// returned, so calls can be chained.
View& View::WithoutWater() {
  clipAtWater = false;
  shadow = contact = foam = 0;
  foamHeight = -1e9f;
  return *this;
}

std::vector<Daylight> DaylightOn(const Mesh& mesh, LightQuality quality) {
  const Ball around = Around(mesh);
  const Sky sky(mesh, around, quality);
  const DepthMap sun(mesh, around, kToSun, quality.sunResolution);
  const float texel = sun.Texel();
  std::vector<bool> isThin(mesh.points.size());
  for (const Triangle& triangle : mesh.triangles) {
    for (const int corner : {triangle.a, triangle.b, triangle.c}) {
      isThin[static_cast<size_t>(corner)] = mesh.materials[static_cast<size_t>(triangle.material)].thin;
    }
  }
  std::vector<Daylight> light(mesh.points.size());
  for (size_t i = 0; i < light.size(); ++i) {
    const Spot& point = mesh.points[i];
    // Thin surfaces are lit on the side that the camera sees, as in the Exposure.
    const Vec3 normal = isThin[i] && Dot(point.normal, kToCamera) < 0 ? -point.normal : point.normal;
    // The sky's colour is reduced to one share by its blue part, measured against the middle of
    // the two sky colours, 0.495; anything brighter counts as 1.
    light[i] = {sun.LitShare(point.place + normal * (texel * 1.2f), texel, 1),
                Clamp01(sky.LightAt(point.place, normal).z / Mix(kSkyAside.z, kSkyAbove.z, 0.5f))};
  }
  return light;
}

Exposure::Exposure(const Mesh& mesh, const View& view, LightQuality quality)
    : view_(view), edges_(static_cast<size_t>(view.width) * static_cast<size_t>(view.height)) {
  const Ball around = Around(mesh);
  const Sky sky(mesh, around, quality);
  const DepthMap sun(mesh, around, kToSun, quality.sunResolution);
  const Samples samples(mesh, view);
  // Whole division comes first: with 2 samples and a width of 100, sample (7, 5) belongs to pixel
  // 2 * 100 + 3 = 203.
  const auto pixelOf = [&](int x, int y) { return y / view.samples * view.width + x / view.samples; };

  // Light changes slowly, so neighbouring samples share it unless they show different materials.
  struct Shared {
    int material = -1;
    Rgb sky;
    float sun = 0;
  };
  // The extra block takes the rest when the width does not divide evenly: 10 samples in blocks of
  // 4 need 3.
  const int blocks = samples.width / quality.block + 1;
  std::vector<Shared> lights(static_cast<size_t>(blocks) *
                             static_cast<size_t>(samples.height / quality.block + 1));
  hits_.reserve(static_cast<size_t>(std::count_if(samples.all.begin(), samples.all.end(),
                                                  [](const auto& sample) { return sample.triangle >= 0; })));
  for (int y = 0; y < samples.height; ++y) {
    for (int x = 0; x < samples.width; ++x) {
      if (samples.Empty(x, y)) continue;
      const Samples::Sample& sample = samples.At(x, y);
      const Triangle& triangle = mesh.triangles[static_cast<size_t>(sample.triangle)];
      Shared& light = lights[static_cast<size_t>(y / quality.block * blocks + x / quality.block)];
      // The first sample of a block measures the light and the others reuse it. Where two
      // materials alternate in a block, it is measured anew at each change, so light never leaks
      // from one to the other.
      if (light.material != triangle.material) {
        const Spot spot = SpotOn(mesh, triangle, sample.b, sample.c);
        Vec3 normal = Normalized(spot.normal);
        if (mesh.materials[static_cast<size_t>(triangle.material)].thin && Dot(normal, kToCamera) < 0) {
          normal = -normal;
        }
        const float texel = sun.Texel();
        light = {triangle.material, sky.LightAt(spot.place, normal),
                 sun.LitShare(spot.place + normal * (texel * 1.2f), texel, 1)};
      }
      hits_.push_back({pixelOf(x, y), sample.triangle, sample.b, sample.c, light.sun, samples.Ink(x, y, view),
                       light.sky});
    }
  }

  const float share = 1 / static_cast<float>(view.samples * view.samples);
  const std::vector<uint8_t> rim = FindRim(mesh, samples, view);
  for (int y = 0; y < samples.height; ++y) {
    for (int x = 0; x < samples.width; ++x) {
      const uint8_t mark =
          rim[static_cast<size_t>(y) * static_cast<size_t>(samples.width) + static_cast<size_t>(x)];
      // Line and foam count only where the body left a sample empty, so the shares of one pixel do
      // not overlap. With 2 samples to a side, each adds a quarter.
      if (!mark || !samples.Empty(x, y)) continue;
      Edge& edge = edges_[static_cast<size_t>(pixelOf(x, y))];
      if (mark & Rim::Wet) {
        edge.foam += share * view.foam;
      } else {
        edge.line += share * view.line;
      }
    }
  }

  if (view.shadow <= 0) return;
  const std::vector<float> shade = ShadeOnWater(view, sky, sun);
  // Shade and edges are both stored pixel by pixel in rows, so one index serves both.
  for (size_t i = 0; i < edges_.size(); ++i) edges_[i].shade = shade[i];
}

namespace {

// The light that a surface sends to the camera.
Rgb Reflected(const Surface& surface, Vec3 normal, float sun, Rgb sky) {
  static const Vec3 kHalfway = Normalized(kToSun + kToCamera), kRimFrom = Normalized({-0.7f, 0.25f, 0.65f});
  const float towardsSun = Dot(normal, kToSun), up = normal.z * 0.5f + 0.5f;

  // Shadow takes away only the direct sun. A surface facing up gets the full sky and nothing from
  // the sea; one facing down gets 0.35 of the sky and all of the sea's light.
  Rgb light = kSunlight * (Lit(towardsSun) * sun) + sky * (0.35f + 0.65f * up) + kFromSea * (1 - up);
  if (surface.sheer > 0) {
    constexpr Rgb kThroughCloth = kSunlight * Rgb{1, 0.86f, 0.62f};
    // Light through cloth starts when the surface turns past 0.30 from the sun and is full when it
    // faces straight away, at -1.
    light += kThroughCloth * (surface.sheer * Clamp01((0.30f - towardsSun) / 1.30f));
  }
  const float turnedAway = 1 - std::max(0.0f, Dot(normal, kToCamera));
  if (const float rim = Dot(normal, kRimFrom); rim > 0) {
    constexpr Rgb kRimlight = {1.21f, 1.1253f, 0.968f};
    // The cube holds this light to the silhouette: halfway turned away it is down to an eighth.
    light += kRimlight * (turnedAway * turnedAway * turnedAway * rim);
  }
  Rgb sent = surface.colour * (light + Rgb{surface.glow, surface.glow, surface.glow});
  if (surface.shine > 0) {
    // The highlight has the sun's colour rather than the surface's, and goes out in shadow.
    sent += kSunlight * (surface.shine * sun * Power(Dot(normal, kHalfway), surface.polish));
  }
  return sent;
}

Color Graded(Color pixel) {
  constexpr float kSaturation = 1.12f, kContrast = 1.06f;
  // The weights add up to 1, so greys get no tint from the saturation. Contrast turns about 0.5,
  // which stays where it is.
  const float grey = pixel.r * 0.3f + pixel.g * 0.59f + pixel.b * 0.11f;
  const auto graded = [&](float part) {
    return Clamp01((grey + (part - grey) * kSaturation - 0.5f) * kContrast + 0.5f);
  };
  return {graded(pixel.r), graded(pixel.g), graded(pixel.b), pixel.a};
}

Canvas Sharpened(const Canvas& from, float strength) {
  Canvas to = from;
  for (int y = 1; y < from.height - 1; ++y) {
    for (int x = 1; x < from.width - 1; ++x) {
      const Color here = from.At(x, y);
      // Mostly empty pixels are neither sharpened nor counted as neighbours. The pixel itself
      // always counts, so count is at least 1.
      if (here.a < 0.5f) continue;
      Rgb sum;
      float count = 0;
      for (int row = y - 1; row <= y + 1; ++row) {
        for (int column = x - 1; column <= x + 1; ++column) {
          const Color near = from.At(column, row);
          if (near.a < 0.5f) continue;
          sum += {near.r, near.g, near.b};
          ++count;
        }
      }
      const auto sharp = [&](float part, float around) {
        // Moves a part away from the average around it: 0.6 among 0.5 at a strength of 0.5 becomes
        // 0.65. Neighbours are read from the untouched copy, so the order of pixels does not
        // matter.
        return Clamp01(part + (part - around / count) * strength);
      };
      to.At(x, y) = {sharp(here.r, sum.x), sharp(here.g, sum.y), sharp(here.b, sum.z), here.a};
    }
  }
  return to;
}

}  // namespace

Canvas Exposure::Develop(const Mesh& mesh) const {
  Canvas body(view_.width, view_.height);
  for (const Hit& hit : hits_) {
    const Triangle& triangle = mesh.triangles[static_cast<size_t>(hit.triangle)];
    const Material& material = mesh.materials[static_cast<size_t>(triangle.material)];
    Spot spot = SpotOn(mesh, triangle, hit.b, hit.c);
    spot.normal = Normalized(spot.normal);
    // The normal is turned before painting, so that the material and the light work with the same
    // side.
    if (material.thin && Dot(spot.normal, kToCamera) < 0) spot.normal = -spot.normal;
    Surface surface;
    material.paint(spot, surface);
    const Rgb sent = Reflected(surface, Normalized(spot.normal + surface.bump), hit.sun, hit.sky);

    // Samples are averaged as they will be seen, not as light: thin dark rigging survives that way.
    const Color seen =
        Mix(Color{Film(sent.x), Film(sent.y), Film(sent.z)}, view_.lineColour, view_.ink * hit.ink);
    Color& pixel = body.pixels[static_cast<size_t>(hit.pixel)];
    // Until the next loop, alpha is the number of samples that hit the body.
    pixel = {pixel.r + seen.r, pixel.g + seen.g, pixel.b + seen.b, pixel.a + 1};
  }
  for (Color& pixel : body.pixels) {
    if (pixel.a == 0) continue;
    // Colour is divided by the hits, alpha by all samples: 3 hits of 4 give their own average at
    // 0.75, so border pixels do not darken.
    pixel = {pixel.r / pixel.a, pixel.g / pixel.a, pixel.b / pixel.a,
             pixel.a / static_cast<float>(view_.samples * view_.samples)};
  }
  // Sharpening comes before line, foam and shade are added, so it works on the body alone.
  if (view_.sharpness > 0) body = Sharpened(body, view_.sharpness);
  for (int y = 0; y < body.height; ++y) {
    for (int x = 0; x < body.width; ++x) {
      Color& pixel = body.At(x, y);
      pixel = Finished(Graded(pixel), edges_[static_cast<size_t>(y * view_.width + x)], x, y);
    }
  }
  return body;
}

// Body, outline, foam and shade share the pixel; the ground shows through what they leave.
Color Exposure::Finished(Color body, Edge edge, int x, int y) const {
  if (edge.foam > 0) {  // it laps: here more, there less
    edge.foam *= 0.55f + 0.45f * Grain(static_cast<float>(x) * 0.45f, static_cast<float>(y) * 0.45f + 3);
  }
  // Each layer gets at most what the ones before it leave: with 0.5 of body, a line of 0.7 is cut
  // to 0.5 and no foam remains. Shade then takes its share of the rest, so all four together stay
  // within 1.
  const float line = std::min(edge.line, 1 - body.a), foam = std::min(edge.foam, 1 - body.a - line);
  const float shade = edge.shade * (1 - body.a - line - foam), all = body.a + line + foam + shade;
  // The ground function is called only where something of it can show.
  const Color ground = view_.ground && all < 0.999f ? view_.ground(GroundAt(view_, x, y)) : Color{0, 0, 0, 0};
  if (all <= 0) return ground;
  const auto sum = [&](float Color::*part) {
    // Dividing by the total gives the colour at full strength, as its cover is passed on
    // separately in alpha. The return above keeps a total of 0 from getting here.
    return (body.*part * body.a + view_.lineColour.*part * line + kFoam.*part * foam +
            kShadeOnWater.*part * shade) /
           all;
  };
  return Over(ground, {sum(&Color::r), sum(&Color::g), sum(&Color::b), all});
}
