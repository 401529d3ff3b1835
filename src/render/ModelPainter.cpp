/*
 * Paints a batch of posed models into parts of canvas textures, by way of a shared off-screen
 * sheet. Paint packs as many jobs as fit on the sheet, then runs three passes over them:
 * DrawShapes lays the lit bodies on a double-size sheet with nearness in alpha, DrawOnWater puts
 * foam in red and shade in green on a second sheet, and Finish reads both and writes the picture
 * into the canvas. Jobs that did not fit go round again, so a batch must be finished before the
 * next one clears the sheet. Programs, sheets and uploaded model buffers are kept between calls.
 */
#include "render/ModelPainter.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>
#include <numbers>

#include "render/Shaders.h"

namespace {

// The finishing shader has this 2 built in: it takes sheet pixel 10 from body texels 20 and 21
// along each axis. Changing the number here alone would make it read the wrong texels.
constexpr int kFiner = 2;   // bodies are drawn at twice the size of their pictures
constexpr int kMargin = 4;  // pixels between two pictures, since finishing one reads a little beyond its edge
// The least size of the sheet, so that many small pictures share one batch; a larger picture makes
// it grow.
constexpr int kSheetWidth = 1024, kSheetHeight = 512;

// Lights the corners as the art builder lights its pictures, so that a model looks like them. What it sends
// is the square root of light, which takes paint by a plain multiplication, and a bit more than 1 fits in.
constexpr const char* kShapeVertexSource = R"(#version 330 core
layout(location = 0) in vec3 place;
layout(location = 1) in vec4 normal;
layout(location = 2) in vec2 texturePlace;
layout(location = 3) in vec4 vertexColor;
layout(location = 4) in vec4 surface;
layout(location = 5) in vec4 sunWaves;
uniform vec4 joints[72];
uniform vec2 area;
uniform vec2 foot;
uniform vec2 tilt;
uniform vec4 yawWaves;
uniform float unit;
out vec2 at;
out vec4 colorAndHeight;
out vec2 shineAndNearness;
const vec3 kToSun = vec3(-0.4495, -0.3996, 0.7991);
const vec3 kSunlight = vec3(1.16, 1.04, 0.82);
const vec3 kSky = vec3(0.305, 0.32, 0.495);
const vec3 kFromSea = vec3(0.08, 0.15, 0.18);
void main() {
  int joint = int(normal.w + 0.5) * 3;
  mat3x4 turn = mat3x4(joints[joint], joints[joint + 1], joints[joint + 2]);
  vec3 world = vec4(place, 1.0) * turn;
  vec3 facing = normalize(vec4(normal.xyz, 0.0) * turn);
  vec2 seen = foot + vec2(world.x, world.y * tilt.x + world.z * tilt.y);
  float towards = world.z * tilt.x - world.y * tilt.y;
  gl_Position = vec4(seen / area * 2.0 - 1.0, -towards / 4096.0, 1.0);
  at = texturePlace;

  vec3 toCamera = vec3(0.0, -tilt.y, tilt.x);
  if (dot(facing, toCamera) < 0.0) facing = -facing;
  // Its mean share of the sun, and how that changes as the model turns.
  float sun = clamp(surface.a + dot(sunWaves * 2.0 - 1.0, yawWaves), 0.0, 1.0);
  float towardsSun = dot(facing, kToSun);
  float up = facing.z * 0.5 + 0.5;
  float soft = clamp((towardsSun + 0.18) / 1.18, 0.0, 1.0);
  float lit = mix(soft, smoothstep(0.18, 0.72, soft) * 0.95, 0.55) * sun;
  vec3 light = kSunlight * lit + kSky * surface.b * (0.35 + 0.65 * up) + kFromSea * (1.0 - up);
  light += kSunlight * vec3(1.0, 0.86, 0.62) * (surface.r * clamp((0.3 - towardsSun) / 1.3, 0.0, 1.0));
  float away = 1.0 - max(dot(facing, toCamera), 0.0);
  float rim = max(dot(facing, vec3(-0.709, 0.253, 0.658)), 0.0);
  light += vec3(1.21, 1.1253, 0.968) * (away * away * away * rim);
  float shine = surface.g * sun * 0.6 * pow(max(dot(facing, normalize(kToSun + toCamera)), 0.0), 10.0);
  shineAndNearness = vec2(shine, clamp(0.65 + towards / unit * 0.0025, 0.3, 1.0));
  colorAndHeight = vec4(vertexColor.rgb * sqrt(light) * 0.625, world.z);
}
)";

// Alpha carries nearness, not opacity. The vertex shader keeps it at 0.3 or more, while what lies
// under water gets a fixed 0.2, so the finishing shader can tell the two apart at 0.25. When
// depth.a is above 0, parts under the sea are tinted instead of dropped, and those from the
// surface up to the height depth.a are paled as foam. Texels less than half opaque are dropped
// outright, since nothing is blended here.
constexpr const char* kShapeSource = R"(#version 330 core
in vec2 at;
in vec4 colorAndHeight;
in vec2 shineAndNearness;
uniform sampler2D picture;
uniform float seaLevel;
uniform vec4 depth;
out vec4 result;
void main() {
  vec4 texel = texture(picture, at);
  if (texel.a < 0.5 || colorAndHeight.a < seaLevel) discard;
  result = vec4(texel.rgb * colorAndHeight.rgb + shineAndNearness.x, shineAndNearness.y);
  if (depth.a > 0.0) {
    if (colorAndHeight.a < 0.0) {
      result = vec4(mix(result.rgb, depth.rgb, 0.62), 0.2);
    } else if (colorAndHeight.a < depth.a) {
      result.rgb = mix(result.rgb, vec3(0.55), 0.6);
    }
  }
}
)";

// Casts a shape on the sea, along the light.
constexpr const char* kOnWaterVertexSource = R"(#version 330 core
layout(location = 0) in vec3 place;
layout(location = 1) in vec4 normal;
layout(location = 3) in vec4 vertexColor;
uniform vec4 joints[72];
uniform vec2 area;
uniform vec2 foot;
uniform vec2 tilt;
out vec2 color;
void main() {
  int joint = int(normal.w + 0.5) * 3;
  vec3 world = vec4(place, 1.0) * mat3x4(joints[joint], joints[joint + 1], joints[joint + 2]);
  vec2 ground = world.xy + vec2(0.5625, 0.5) * max(world.z, 0.0);
  gl_Position = vec4((foot + vec2(ground.x, ground.y * tilt.x)) / area * 2.0 - 1.0, 0.0, 1.0);
  color = vertexColor.rg;
}
)";

// Red is foam and green is shade. With a strength of 0 the corner colours drop out and a flat
// value is left, so one program serves both the cast shadow and the painted waterline.
constexpr const char* kOnWaterSource = R"(#version 330 core
in vec2 color;
uniform vec2 strength;
uniform vec2 least;
out vec4 result;
void main() { result = vec4(least + color * strength, 0.0, 1.0); }
)";

// One triangle with corners at (-1, -1), (3, -1) and (-1, 3) covers the whole viewport. It is
// worked out from the vertex number, so no vertex data is needed.
constexpr const char* kWholeSource = R"(#version 330 core
void main() { gl_Position = vec4(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0, 0.0, 1.0); }
)";

// Averages the finer sheet, whose alpha tells how near a body is and 0 where there is none. Draws lines where
// one thing stands before another and around it all; then foam and shade beside the body.
constexpr const char* kFinishSource = R"(#version 330 core
uniform sampler2D body;
uniform sampler2D water;
uniform vec2 corner;
uniform vec2 size;
uniform vec2 sheet;
uniform float line;
out vec4 result;
const vec3 kLine = vec3(0.106, 0.086, 0.149);
const vec3 kInk = vec3(0.065, 0.055, 0.090);  // the same as it stands on the sheet
const vec3 kFoam = vec3(0.875, 0.961, 0.933);
const vec3 kShade = vec3(0.043, 0.125, 0.220);
void main() {
  vec2 at = gl_FragCoord.xy - corner;
  vec2 onSheet = at + sheet;
  vec2 texel = 1.0 / vec2(textureSize(water, 0));
  vec2 middle = onSheet * texel;
  vec2 reach = line * 0.8 * texel;
  vec2 slant = vec2(reach.x, -reach.y);
  vec4 a = texture(body, middle + reach), b = texture(body, middle - reach), c = texture(body, middle + slant),
       d = texture(body, middle - slant);
  float nearest = max(max(a.a, b.a), max(c.a, d.a)), farthest = min(min(a.a, b.a), min(c.a, d.a));
  vec4 sum = vec4(0.0);
  if (nearest > 0.0) {
    ivec2 first = ivec2(onSheet) * 2;
    for (int i = 0; i < 4; ++i) {
      vec4 seen = texelFetch(body, first + ivec2(i & 1, i >> 1), 0);
      float ink = clamp((nearest - seen.a - 0.007) * 100.0, 0.0, 1.0);
      // What lies under water is faint, and has no lines.
      float cover = seen.a > 0.25 ? 1.0 : seen.a * 3.1;
      sum += vec4(mix(seen.rgb, kInk, seen.a > 0.25 ? 0.62 * ink : 0.0), 1.0) * cover;
    }
    if (sum.a > 0.0) {
      vec3 light = sum.rgb / sum.a;
      if (farthest > 0.25) light = max(light + 0.4 * (light - 0.25 * (a.rgb + b.rgb + c.rgb + d.rgb)), 0.0);  // sharper
      light *= light * 2.56;
      light = mix(light, 1.0 - 0.3 * exp((0.7 - light) / 0.3), step(0.7, light));
      vec3 color = max(1.055 * pow(light, vec3(1.0 / 2.4)) - 0.055, 0.0);
      float grey = dot(color, vec3(0.3, 0.59, 0.11));
      color = clamp((mix(vec3(grey), color, 1.12) - 0.5) * 1.06 + 0.5, 0.0, 1.0);
      sum = vec4(color, 1.0) * (sum.a * 0.25);
    }
  }
  if (sum.a < 1.0) {
    vec2 blur = 1.3 * texel;
    vec2 foamAndShade = texture(water, middle).rg;
    float shade = 0.4 * foamAndShade.g + 0.3 * (texture(water, middle + blur).g + texture(water, middle - blur).g);
    vec2 toFrame = min(at, size - at) / (size * 0.07);
    shade *= clamp(min(toFrame.x, toFrame.y), 0.0, 1.0);
    float left = 1.0 - sum.a;
    float foam = min(foamAndShade.r * 0.85, left);
    sum += vec4(kFoam, 1.0) * foam;
    left -= foam;
    float edge = min(clamp((nearest - 0.2) * 9.0, 0.0, 0.85) * (1.0 - foamAndShade.r), left);
    sum += vec4(kLine, 1.0) * edge;
    left -= edge;
    sum += vec4(kShade, 1.0) * (shade * left);
  }
  result = sum;
}
)";

// Reserves storage without filling it, and leaves the new texture bound to the active unit.
// Clamping keeps reads just past one edge of the sheet from bringing in the opposite edge. The
// caller owns the name.
unsigned MakeTexture(int width, int height, int format, unsigned parts, unsigned kind, int filter) {
  unsigned name = 0;
  glGenTextures(1, &name);
  glBindTexture(GL_TEXTURE_2D, name);
  glTexImage2D(GL_TEXTURE_2D, 0, format, width, height, 0, parts, kind, nullptr);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  return name;
}

// Takes its place in indices, and OpenGL wants bytes: index 300 lies at byte 600. The model's
// vertex array must be bound, since that is what names the index buffer.
void DrawPart(int firstIndex, int count) {
  glDrawElements(GL_TRIANGLES, count, GL_UNSIGNED_SHORT,
                 reinterpret_cast<const void*>(static_cast<size_t>(firstIndex) * sizeof(uint16_t)));
}

}  // namespace

// Asks OpenGL once for each name and remembers the answer, even the -1 for a uniform that the
// program does not have, which glUniform calls ignore. The program must be linked before the first
// call.
int ModelPainter::Program::At(const char* uniform) {
  const auto [found, isNew] = places.try_emplace(uniform);
  if (isNew) found->second = glGetUniformLocation(name, uniform);
  return found->second;
}

// Names that are still 0, as in a painter that never painted, are ignored by these OpenGL calls.
ModelPainter::~ModelPainter() {
  for (const auto& [model, stored] : buffers_) {
    glDeleteVertexArrays(1, &stored.vertexArray);
    glDeleteBuffers(1, &stored.corners);
    glDeleteBuffers(1, &stored.indices);
  }
  for (const unsigned texture : {body_, depth_, water_}) glDeleteTextures(1, &texture);
  for (const unsigned frame : {bodyFrame_, waterFrame_, canvasFrame_}) glDeleteFramebuffers(1, &frame);
  for (const Program* program : {&shape_, &onWater_, &finish_}) glDeleteProgram(program->name);
  glDeleteVertexArrays(1, &nothing_);
}

// The sheet grows with the largest picture.
void ModelPainter::Prepare(int width, int height) {
  // The name of the first program doubles as the sign that the lasting objects exist. Only the
  // textures further down are ever made anew.
  if (!shape_.name) {
    shape_.name = LinkShader(kShapeVertexSource, kShapeSource);
    onWater_.name = LinkShader(kOnWaterVertexSource, kOnWaterSource);
    finish_.name = LinkShader(kWholeSource, kFinishSource);
    glGenFramebuffers(1, &bodyFrame_);
    glGenFramebuffers(1, &waterFrame_);
    glGenFramebuffers(1, &canvasFrame_);
    glGenVertexArrays(1, &nothing_);
  }
  // Both sizes start at 0, so the first call gets past this and makes the sheet.
  if (width <= width_ && height <= height_) return;
  // Each side grows by itself and never shrinks: a need of 1100 by 300 turns a sheet of 1024 by
  // 512 into one of 1100 by 512.
  width_ = std::max({width, width_, kSheetWidth});
  height_ = std::max({height, height_, kSheetHeight});
  const int fineWidth = width_ * kFiner, fineHeight = height_ * kFiner;
  // What was on the sheet is lost here, so growing is only possible before a batch is drawn. The
  // frames stay, and get the new textures attached below.
  for (const unsigned texture : {body_, depth_, water_}) glDeleteTextures(1, &texture);
  body_ = MakeTexture(fineWidth, fineHeight, GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, GL_LINEAR);
  depth_ = MakeTexture(fineWidth, fineHeight, GL_DEPTH_COMPONENT24, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT,
                       GL_NEAREST);
  water_ = MakeTexture(width_, height_, GL_RG8, GL_RG, GL_UNSIGNED_BYTE, GL_LINEAR);
  glBindFramebuffer(GL_FRAMEBUFFER, bodyFrame_);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, body_, 0);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, depth_, 0);
  glBindFramebuffer(GL_FRAMEBUFFER, waterFrame_);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, water_, 0);
}

// Gives the model's buffers, uploading them at first use. The map goes by address, and a later
// model may come to lie where a dead one was; the weak pointer then no longer matches, and the
// same OpenGL objects are filled anew. Being weak, it does not keep models alive.
ModelPainter::Buffers& ModelPainter::Find(const ModelPtr& model) {
  Buffers& stored = buffers_[model.get()];
  // On this path no vertex array is bound, so callers bind it themselves.
  if (stored.owner.lock() == model) return stored;
  stored.owner = model;
  stored.bodyIndices = static_cast<int>(model->indices.size());
  stored.waterlineIndices = static_cast<int>(model->waterlineIndices.size());
  if (!stored.vertexArray) {
    glGenVertexArrays(1, &stored.vertexArray);
    glGenBuffers(1, &stored.corners);
    glGenBuffers(1, &stored.indices);
  }
  // The waterline stands behind the body.
  std::vector<Model::Corner> corners = model->corners;
  corners.insert(corners.end(), model->waterline.begin(), model->waterline.end());
  std::vector<uint16_t> indices = model->indices;
  // Waterline indices count from the waterline's own first corner, so they are moved past the
  // body's: after 1000 body corners, index 5 becomes 1005. Body and waterline together must stay
  // within what 16 bits can number.
  for (const uint16_t index : model->waterlineIndices) {
    indices.push_back(static_cast<uint16_t>(index + model->corners.size()));
  }
  // The vertex array comes first because it records the index buffer bound after it, and the
  // attribute layout further down.
  glBindVertexArray(stored.vertexArray);
  glBindBuffer(GL_ARRAY_BUFFER, stored.corners);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, stored.indices);
  const auto fill = [](unsigned target, const auto& values) {
    const auto bytes = std::as_bytes(std::span(values));
    glBufferData(target, static_cast<GLsizeiptr>(bytes.size()), bytes.data(), GL_STATIC_DRAW);
  };
  fill(GL_ARRAY_BUFFER, corners);
  fill(GL_ELEMENT_ARRAY_BUFFER, indices);
  // With isShare set, whole numbers arrive in the shader as 0 to 1, so a byte of 255 becomes 1.
  const auto attribute = [](unsigned index, int count, unsigned kind, bool isShare, size_t offset) {
    glEnableVertexAttribArray(index);
    glVertexAttribPointer(index, count, kind, isShare, sizeof(Model::Corner),
                          reinterpret_cast<const void*>(offset));
  };
  attribute(0, 3, GL_FLOAT, false, offsetof(Model::Corner, place));
  // Not scaled to shares, since the fourth number is a joint's index and must arrive whole. The
  // shader brings the normal itself to length 1.
  attribute(1, 4, GL_BYTE, false, offsetof(Model::Corner, normal));
  attribute(2, 2, GL_UNSIGNED_SHORT, true, offsetof(Model::Corner, texture));
  attribute(3, 4, GL_UNSIGNED_BYTE, true, offsetof(Model::Corner, color));
  attribute(4, 4, GL_UNSIGNED_BYTE, true, offsetof(Model::Corner, surface));
  attribute(5, 4, GL_UNSIGNED_BYTE, true, offsetof(Model::Corner, sun));
  return stored;
}

// Fills the sheet in rows from left to right, each as high as its highest picture, and returns the
// jobs placed before the first that did not fit. On a sheet 1024 wide, pictures 300 wide take 304
// with the margin: three stand at 0, 304 and 608, and the fourth would end at 1216, so it begins a
// new row.
std::span<ModelPainter::Job> ModelPainter::Place(std::span<Job> jobs) {
  int x = 0, y = 0, row = 0;
  for (size_t i = 0; i < jobs.size(); ++i) {
    const int width = jobs[i].shot->area.width + kMargin, height = jobs[i].shot->area.height + kMargin;
    // The sheet is fitted to the first job only, so at least that one is placed and the loop in
    // Paint always moves on. A larger job further back waits until it is first in a later batch.
    if (i == 0) Prepare(width, height);
    if (x + width > width_) {
      x = 0;
      y += std::exchange(row, 0);
    }
    if (width > width_ || y + height > height_) return jobs.first(i);
    jobs[i].x = x;
    jobs[i].y = y;
    x += width;
    row = std::max(row, height);
  }
  return jobs;
}

// Takes the jobs by value because Place writes their sheet positions into them. The caller's draw
// framebuffer is put back at the end, but other state is not: depth test, culling, blending and
// scissor end up off when jobs were painted, and the viewport stays where the last one left it.
void ModelPainter::Paint(std::vector<Job> jobs) {
  int target = 0;
  glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &target);
  // Zero means no body on the one sheet, and neither foam nor shade on the other.
  glClearColor(0, 0, 0, 0);
  glActiveTexture(GL_TEXTURE0);
  glEnable(GL_SCISSOR_TEST);
  for (std::span<Job> left = jobs; !left.empty();) {
    const std::span<Job> now = Place(left);
    DrawShapes(now);
    DrawOnWater(now);
    Finish(now);
    left = left.subspan(now.size());
  }
  glDisable(GL_SCISSOR_TEST);
  glBindFramebuffer(GL_FRAMEBUFFER, static_cast<unsigned>(target));
}

// Sets the viewport and the uniforms that both drawing programs share. The program must already be
// in use, since glUniform calls go to the current one. Only the viewport and scissor are scaled by
// `finer`; the area stays in picture pixels, because the shaders divide by it.
void ModelPainter::SetPlaces(Program& program, const Job& job, int finer) {
  const ModelShot& shot = *job.shot;
  const int width = shot.area.width * finer, height = shot.area.height * finer;
  glViewport(job.x * finer, job.y * finer, width, height);
  glScissor(job.x * finer, job.y * finer, width, height);
  std::vector<float> rows;
  for (const Transform& joint : shot.joints) {
    // The joint moves the point first, then the shot places it in the world, where z is up and the
    // sea is at 0.
    const Transform all = shot.place * joint;
    for (const auto part : {&Vec3::x, &Vec3::y, &Vec3::z}) {
      // Each joint becomes three rows of four numbers, so joint 2 starts at row 6, which is where
      // the shaders look for it. Their 72 rows are room for the 24 joints of Model::kMostJoints.
      rows.insert(rows.end(), {all.x.*part, all.y.*part, all.z.*part, all.origin.*part});
    }
  }
  glUniform4fv(program.At("joints"), static_cast<int>(rows.size() / 4), rows.data());
  glUniform2f(program.At("area"), static_cast<float>(shot.area.width), static_cast<float>(shot.area.height));
  glUniform2f(program.At("foot"), shot.foot.x, shot.foot.y);
  const float elevation = shot.elevation * std::numbers::pi_v<float> / 180;
  // The sine scales distances along the ground and the cosine scales heights. Seen from straight
  // above, at 90 degrees, they are 1 and 0: the ground keeps its full length and height
  // disappears.
  glUniform2f(program.At("tilt"), std::sin(elevation), std::cos(elevation));
  // The heading is read from where the model's z axis, ahead, leads on the ground. The shader
  // weighs the four sun values of each corner with these waves: at heading 0 they are 1, 0, 1, 0,
  // and at 90 degrees 0, 1, -1, 0.
  const float yaw = std::atan2(shot.place.z.y, shot.place.z.x);
  glUniform4f(program.At("yawWaves"), std::cos(yaw), std::sin(yaw), std::cos(2 * yaw), std::sin(2 * yaw));
}

void ModelPainter::DrawShapes(std::span<const Job> jobs) {
  glBindFramebuffer(GL_FRAMEBUFFER, bodyFrame_);
  // Clearing obeys the scissor box, which may still be that of an earlier job, so it is opened to
  // the whole sheet first.
  glScissor(0, 0, width_ * kFiner, height_ * kFiner);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
  glEnable(GL_DEPTH_TEST);
  // Alpha is nearness here, and blending would take it for opacity.
  glDisable(GL_BLEND);
  glUseProgram(shape_.name);
  for (const Job& job : jobs) {
    const Buffers& buffers = Find(job.shot->model);
    glBindVertexArray(buffers.vertexArray);
    SetPlaces(shape_, job, kFiner);
    glUniform1f(shape_.At("unit"), job.shot->unit);
    const Color depth = job.shot->depth;
    // Without a depth colour, everything below the sea is cut off at height 0. With one, the limit
    // is put out of reach and the shader tints those parts instead.
    glUniform1f(shape_.At("seaLevel"), depth.a > 0 ? -1e9f : 0);
    // As it stands on the sheet; alpha is how high the foam reaches.
    glUniform4f(shape_.At("depth"), depth.r * 0.55f, depth.g * 0.55f, depth.b * 0.55f,
                depth.a > 0 ? job.shot->unit * 0.3f : 0);
    // The shader's sampler is never set and so reads unit 0, which has to be the active one here.
    // The filter settings below stay with this texture, and need its smaller levels down to level
    // 2 to be there.
    glBindTexture(GL_TEXTURE_2D, job.colours);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_NEAREST);
    // Smaller ones mix the white corner of the picture with its neighbours.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 2);
    const auto solid = static_cast<int>(job.shot->model->solidIndices);
    // Solid bodies never show their back faces, so those are skipped. The rest of the indices,
    // such as sails, is drawn from both sides, and the shader turns normals that face away from
    // the camera.
    glEnable(GL_CULL_FACE);
    DrawPart(0, solid);
    glDisable(GL_CULL_FACE);
    DrawPart(solid, buffers.bodyIndices - solid);
  }
  glDisable(GL_DEPTH_TEST);
}

void ModelPainter::DrawOnWater(std::span<const Job> jobs) {
  glBindFramebuffer(GL_FRAMEBUFFER, waterFrame_);
  glScissor(0, 0, width_, height_);
  glClear(GL_COLOR_BUFFER_BIT);
  glEnable(GL_BLEND);
  glUseProgram(onWater_.name);
  for (const Job& job : jobs) {
    const ModelShot& shot = *job.shot;
    // The model's y is height, so this is its highest point: with the origin at -50, a top at 2
    // and a unit of 20 it lies at -10, and nothing is cast on the surface.
    const bool isAllBelow = shot.place.origin.z + shot.model->bounds.max.y * shot.unit < 0;
    if (isAllBelow) continue;
    const Buffers& buffers = Find(job.shot->model);
    glBindVertexArray(buffers.vertexArray);
    SetPlaces(onWater_, job, 1);
    // Of a ship the sails' shadows are all that shows beside the shade around the hull.
    const bool isFlying = shot.place.origin.z + shot.model->bounds.min.y * shot.unit > 0;
    const int waterline = isFlying ? 0 : buffers.waterlineIndices;
    // Where there is a waterline, the shadow starts after the solid indices and takes in only the
    // parts seen from both sides; otherwise it starts at 0.
    const int solid = waterline > 0 ? static_cast<int>(shot.model->solidIndices) : 0;
    glUniform2f(onWater_.At("strength"), 0, 0);
    glUniform2f(onWater_.At("least"), 0, 0.34f);
    // The flat shade replaces what is there, so overlapping triangles do not darken each other. It
    // must come before the waterline, whose foam it would wipe out.
    glBlendFunc(GL_ONE, GL_ZERO);
    DrawPart(solid, buffers.bodyIndices - solid);
    glUniform2f(onWater_.At("strength"), 1, 0.45f);
    glUniform2f(onWater_.At("least"), 0, 0);
    // Adds the new value only to what is still missing from 1: shade of 0.45 over 0.34 gives 0.34
    // + 0.45 * 0.66, about 0.64. Overlaps thus never run past 1.
    glBlendFunc(GL_ONE_MINUS_DST_COLOR, GL_ONE);
    glDrawElements(
        GL_TRIANGLES, waterline, GL_UNSIGNED_SHORT,
        reinterpret_cast<const void*>(static_cast<size_t>(buffers.bodyIndices) * sizeof(uint16_t)));
  }
  glDisable(GL_BLEND);
}

// At its first use a canvas gets its true size.
void ModelPainter::MakeRoom(const ModelCanvas& canvas, unsigned name) {
  int width = 0, height = 0;
  // Unit 2, because Finish keeps the two sheets on units 0 and 1 while it goes through the jobs.
  glActiveTexture(GL_TEXTURE2);
  glBindTexture(GL_TEXTURE_2D, name);
  glGetTexLevelParameteriv(GL_TEXTURE_2D, 0, GL_TEXTURE_WIDTH, &width);
  glGetTexLevelParameteriv(GL_TEXTURE_2D, 0, GL_TEXTURE_HEIGHT, &height);
  if (width != canvas.width || height != canvas.height) {
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, canvas.width, canvas.height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 nullptr);
    // The default filter expects smaller levels, which this texture does not get.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  }
  glActiveTexture(GL_TEXTURE0);
}

void ModelPainter::Finish(std::span<const Job> jobs) {
  glBindFramebuffer(GL_FRAMEBUFFER, canvasFrame_);
  glUseProgram(finish_.name);
  // The core profile draws nothing without a vertex array, even when the shader reads no
  // attributes.
  glBindVertexArray(nothing_);
  int unit = 0;
  for (const auto& [name, texture] : {std::pair{"body", body_}, {"water", water_}}) {
    glActiveTexture(GL_TEXTURE0 + static_cast<unsigned>(unit));
    glBindTexture(GL_TEXTURE_2D, texture);
    glUniform1i(finish_.At(name), unit++);
  }
  // The next batch binds its models' pictures to whichever unit is active, and must find unit 0.
  glActiveTexture(GL_TEXTURE0);
  unsigned canvas = 0;
  for (const Job& job : jobs) {
    const Texture::Area area = job.shot->area;
    // Starting from 0, the first job attaches its canvas; after that it happens only when the
    // canvas changes, so jobs for one canvas are best kept together.
    if (std::exchange(canvas, job.canvas) != job.canvas) {
      MakeRoom(job.shot->canvas, canvas);
      glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, canvas, 0);
    }
    glViewport(area.x, area.y, area.width, area.height);
    glScissor(area.x, area.y, area.width, area.height);
    // The shader takes off the corner and adds the sheet position: with the area at 200 and the
    // job at 304, canvas pixel 210 reads sheet pixel 314.
    glUniform2f(finish_.At("corner"), static_cast<float>(area.x), static_cast<float>(area.y));
    glUniform2f(finish_.At("size"), static_cast<float>(area.width), static_cast<float>(area.height));
    glUniform2f(finish_.At("sheet"), static_cast<float>(job.x), static_cast<float>(job.y));
    // Lines widen with the scale of the model within limits: a unit of 1 gives 0.9, and a unit of
    // 2 is held at 1.4. The upper limit also bounds how far the shader reads past a picture, which
    // kMargin must cover.
    glUniform1f(finish_.At("line"), std::clamp(job.shot->unit * 0.9f, 0.6f, 1.4f));
    // Blending is off, so the whole area is replaced, its empty parts with full transparency.
    // Colours are written already multiplied by their alpha.
    glDrawArrays(GL_TRIANGLES, 0, 3);
  }
}
