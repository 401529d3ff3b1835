#include "render/OpenGL.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <stdexcept>
#include <thread>

#include "base/Log.h"
#include "engine/Program.h"
#include "engine/Workers.h"
#include "render/Shaders.h"

namespace {

// How long a frame waits for new pictures, so that a window seldom opens without its frame.
constexpr std::chrono::milliseconds kPatience{8};

constexpr const char* kVertexSource = R"(#version 330 core
layout(location = 0) in vec2 place;
layout(location = 1) in vec2 texturePlace;
layout(location = 2) in vec4 vertexColor;
uniform vec2 screen;
out vec2 at;
out vec4 color;
void main() {
  at = texturePlace;
  color = vertexColor;
  gl_Position = vec4(place / screen * 2.0 - 1.0, 0.0, 1.0);
}
)";

// Textures hold their colour multiplied by alpha. Light that is added to the picture has no alpha of its own.
constexpr const char* kPictureSource = R"(#version 330 core
in vec2 at;
in vec4 color;
uniform sampler2D picture;
uniform float glow;
out vec4 result;
void main() {
  vec4 texel = texture(picture, at, -0.5);
  result = vec4(min(texel.rgb * color.rgb, texel.aaa), texel.a * (1.0 - glow)) * color.a;
}
)";

// The tile flows slowly, and the light on it faster; both sway a little. Broad waves that fit no tile bend
// and shade them and stir the light in some places: so no two repeats look alike.
constexpr const char* kWaterSource = R"(#version 330 core
in vec2 at;
in vec4 color;
uniform sampler2D picture;
uniform sampler2D overlay;
uniform vec2 waterShift;
uniform vec2 lightShift;
uniform float phase;
uniform float relief;
uniform float glints;
out vec4 result;
// Like a sine with a period of 1, for a fraction of its price: this covers the whole screen.
vec2 Wave(vec2 at) {
  vec2 side = fract(at) * 2.0 - 1.0;
  return 4.0 * side * (abs(side) - 1.0);
}
void main() {
  vec2 sway = 0.003 * Wave(phase + at.yx * vec2(4.0, 3.0));
  vec2 broad = Wave(vec2(at.x * 0.27 + at.y * 0.1, at.y * 0.21 - at.x * 0.08));
  vec2 narrow = Wave(at.yx * vec2(0.37, 0.31) + 0.12 * broad.yx);
  vec2 bent = at + 0.09 * narrow + 0.05 * broad.yx;
  vec2 turned = mat2(0.80, 0.17, -0.17, 0.80) * bent;
  vec2 swell = Wave(vec2(at.x * 0.83 + at.y * 1.31, at.y * 0.71 - at.x * 0.47) + 0.35 * narrow);
  float mood = 0.5 * (broad.x + narrow.y);
  vec4 water = texture(picture, bent + waterShift + sway, -0.5);
  vec4 light = texture(overlay, turned + lightShift - sway, -0.5) * (glints * clamp(0.75 + 0.75 * mood, 0.1, 1.5));
  // Depth takes more of the green than of the blue.
  vec3 depth = vec3(0.08, 0.13, 0.09) * relief * (mood + 0.6 * swell.x * swell.y);
  vec3 sea = min(water.rgb * color.rgb * (1.0 + depth), 1.0);
  result = vec4(sea * (1.0 - light.a) + light.rgb, 1.0) * color.a;
}
)";

// Two layers of one tile drift over each other. Its alpha is how thick the mist is there, and never 0.
constexpr const char* kMistSource = R"(#version 330 core
in vec2 at;
in vec4 color;
uniform sampler2D picture;
uniform vec2 waterShift;
uniform vec2 lightShift;
out vec4 result;
void main() {
  vec4 low = texture(picture, at + waterShift);
  vec4 high = texture(picture, at.yx * 1.7 - lightShift);
  float wisps = low.a + high.a - 1.0;
  float cover = smoothstep(0.0, 1.0, color.a + wisps * 1.6 * color.a * (1.0 - color.a));
  result = vec4(low.rgb / low.a * color.rgb, 1.0) * cover;
}
)";

// Crests come in from the sea, thin and broken at first, whiter and closer to the beach; behind them the foam
// tears into lace. Where they end the water laps at the sand. Each edge takes two pixels, or it shows steps.
constexpr const char* kSurfSource = R"(#version 330 core
in vec2 at;
in vec4 color;
uniform sampler2D picture;
uniform sampler2D overlay;
uniform float phase;
out vec4 result;
float Chance(vec2 cell) { return fract(sin(dot(cell, vec2(12.9898, 78.233))) * 43758.547); }
float Grain(vec2 at) {
  vec2 cell = floor(at), share = smoothstep(0.0, 1.0, at - cell);
  return mix(mix(Chance(cell), Chance(cell + vec2(1, 0)), share.x),
             mix(Chance(cell + vec2(0, 1)), Chance(cell + vec2(1, 1)), share.x), share.y);
}
void main() {
  float away = texture(picture, at).r;
  vec2 place = mat2(0.8, 0.6, -0.6, 0.8) * at * vec2(textureSize(picture, 0)) / 4.0;
  float edge = 1.5 * fwidth(place.x);
  float open = smoothstep(0.0, edge / 3.0, away) * (1.0 - smoothstep(0.9, 0.98, texture(overlay, at).a));
  if (away <= 0.0 || away >= 1.0 || open <= 0.0) discard;
  float broad = Grain(place * 0.45), fine = Grain(place * 2.3);
  float veins = 1.0 - abs(2.0 * Grain(place * 3.4 + 2.0 * broad) - 1.0);
  float wave = sqrt(away) * 3.0 + 0.9 * broad + 0.16 * fine + phase + edge;
  float behind = fract(wave) - edge, number = mod(floor(wave), 64.0), near = 1.0 - away;
  float strength = smoothstep(0.3, 0.6, Grain(place * 0.5 + number * 7.3) + 0.5 * near * near) * min(near * 1.6, 1.0);
  float front = smoothstep(-edge, 0.0, behind);
  float crest = front * smoothstep(0.24, 0.04, behind);
  float trail = front * smoothstep(0.8, 0.1, behind) * smoothstep(0.72, 0.98, veins + 0.25 - behind * 0.35);
  float lap = smoothstep(0.14, 0.04, away + 0.06 * sin(6.2832 * (phase + broad)));
  float foam = max(max(crest, trail * 0.6) * strength, lap * 0.85) * open * color.a;
  result = vec4(color.rgb * vec3(0.96, 1.0, 0.98), 1.0) * foam * 0.9;
}
)";

// The glyph textures have 48 texels for each em, and their distances reach 6 texels to both sides of the
// outline.
constexpr const char* kTextSource = R"(#version 330 core
in vec2 at;
in vec4 color;
uniform sampler2D picture;
uniform float weight;
uniform float outlineWidth;
uniform vec4 outline;
uniform vec2 shadowOffset;
uniform float shadowSoftness;
uniform vec4 shadow;
out vec4 result;
const float kTexels = 48.0;
const float kReach = 12.0 / kTexels;

float Distance(vec2 place) { return (texture(picture, place).r - 0.5) * kReach + weight; }

// How much of a glyph that grew by `growth` lies here. One that grew farther than the distances reach, or with a
// softer edge, would fill its whole box.
float Cover(float distance, float growth, float softness) {
  growth = min(growth, 0.5 * kReach - weight - 0.01);
  float softest = kReach - 2.0 * (weight + growth);
  return clamp((distance + growth) / min(softness, softest) + 0.5, 0.0, 1.0);
}

void main() {
  vec2 size = vec2(textureSize(picture, 0));
  float pixel = max(length(dFdx(at) * size), length(dFdy(at) * size)) / kTexels;
  float distance = Distance(at);
  float letter = Cover(distance, 0.0, pixel * 0.85);
  result = vec4(min(color.rgb, 1.0), 1.0) * letter * color.a;
  // The letters come later, on top. Where they let it show through, nothing lies under them.
  float under = color.a < 1.0 ? 1.0 - letter : 1.0;
  if (outlineWidth > 0.0)
    result = vec4(color.rgb * outline.rgb, 1.0) * Cover(distance, outlineWidth, pixel) * outline.a * color.a * under;
  if (shadow.a > 0.0) {
    float behind = Distance(at - shadowOffset * kTexels / size);
    float shade = Cover(behind, outlineWidth, max(pixel, shadowSoftness)) * shadow.a * color.a * under;
    result += vec4(shadow.rgb, 1.0) * shade * (1.0 - result.a);
  }
}
)";

// Smooth edges blend right only when colour is stored multiplied by alpha.
std::vector<uint8_t> MultiplyAlpha(std::vector<uint8_t> pixels) {
  for (size_t i = 0; i + 3 < pixels.size(); i += 4) {
    const unsigned alpha = pixels[i + 3];
    if (alpha == 255) continue;
    for (size_t channel = i; channel < i + 3; ++channel) {
      pixels[channel] = static_cast<uint8_t>((pixels[channel] * alpha + 127) / 255);
    }
  }
  return pixels;
}

// Makes room for the bound texture and says how it is to be read.
void Shape(const Texture& texture) {
  const Texture::Look look = texture.look();
  const bool isColor = look.kind == Texture::Kind::Color;
  glTexImage2D(GL_TEXTURE_2D, 0, isColor ? GL_RGBA8 : GL_R8, texture.width(), texture.height(), 0,
               isColor ? GL_RGBA : GL_RED, GL_UNSIGNED_BYTE, nullptr);
  const int wrap = look.repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, look.smooth ? GL_LINEAR : GL_NEAREST);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                  look.smooth && isColor ? GL_LINEAR_MIPMAP_LINEAR
                  : look.smooth          ? GL_LINEAR
                                         : GL_NEAREST);
}

// Whole rows from `firstRow` on, colours already multiplied.
void UploadRows(const Texture& texture, int firstRow, std::span<const uint8_t> rows) {
  const bool isColor = texture.look().kind == Texture::Kind::Color;
  const int count =
      static_cast<int>(rows.size() / (static_cast<size_t>(texture.width()) * texture.BytesPerPixel()));
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glTexSubImage2D(GL_TEXTURE_2D, 0, 0, firstRow, texture.width(), count, isColor ? GL_RGBA : GL_RED,
                  GL_UNSIGNED_BYTE, rows.data());
  if (texture.look().smooth && isColor) glGenerateMipmap(GL_TEXTURE_2D);
}

void UploadChange(const Texture& texture, Texture::Area change) {
  const size_t row = static_cast<size_t>(texture.width()) * texture.BytesPerPixel();
  const auto rows = texture.Pixels().subspan(row * change.y, row * change.height);
  if (texture.look().kind == Texture::Kind::Distance) return UploadRows(texture, change.y, rows);
  UploadRows(texture, change.y, MultiplyAlpha({rows.begin(), rows.end()}));
}

// Whatever the texture's own look says. The sea has one size on the whole screen, so one level of detail is
// enough.
void RepeatBound() {
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_NEAREST);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_REPEAT);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_REPEAT);
}

void SetColor(int place, Color color) {
  glUniform4f(place, color.r, color.g, color.b, color.a);
}

}  // namespace

OpenGL::Shader OpenGL::MakeShader(const char* fragmentSource) {
  const unsigned program = LinkShader(kVertexSource, fragmentSource);
  const auto place = [program](const char* name) { return glGetUniformLocation(program, name); };
  glUseProgram(program);
  glUniform1i(place("overlay"), 1);
  return {program,
          place("screen"),
          place("glow"),
          place("waterShift"),
          place("lightShift"),
          place("phase"),
          place("relief"),
          place("glints"),
          place("weight"),
          place("outlineWidth"),
          place("outline"),
          place("shadowOffset"),
          place("shadowSoftness"),
          place("shadow")};
}

OpenGL::OpenGL() {
  if (epoxy_gl_version() < 31) {
    throw std::runtime_error(
        fmt::format("the game needs OpenGL 3.1, and this machine offers {}.{}: a newer graphics "
                    "driver may help",
                    epoxy_gl_version() / 10, epoxy_gl_version() % 10));
  }
  pictures_ = MakeShader(kPictureSource);
  texts_ = MakeShader(kTextSource);
  waters_ = MakeShader(kWaterSource);
  mists_ = MakeShader(kMistSource);
  surfs_ = MakeShader(kSurfSource);
  glGenVertexArrays(1, &vertexArray_);
  glGenBuffers(1, &vertexBuffer_);
  glGenBuffers(1, &indexBuffer_);
  glBindVertexArray(vertexArray_);
  glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer_);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer_);
  const auto attribute = [](unsigned index, int count, size_t offset) {
    glEnableVertexAttribArray(index);
    glVertexAttribPointer(index, count, GL_FLOAT, GL_FALSE, sizeof(DrawVertex),
                          reinterpret_cast<const void*>(offset));
  };
  attribute(0, 2, offsetof(DrawVertex, at));
  attribute(1, 2, offsetof(DrawVertex, texture));
  attribute(2, 4, offsetof(DrawVertex, color));
  white_ = std::make_shared<Texture>(1, 1, std::vector<uint8_t>(4, 255));
  clear_ = std::make_shared<Texture>(1, 1);
}

OpenGL::~OpenGL() {
  for (const auto& [texture, stored] : textures_) glDeleteTextures(1, &stored.name);
  for (const Reading& reading : readings_) {
    glDeleteSync(static_cast<GLsync>(reading.fence));
    glDeleteBuffers(1, &reading.buffer);
  }
  glDeleteProgram(pictures_.program);
  glDeleteProgram(texts_.program);
  glDeleteProgram(waters_.program);
  glDeleteProgram(mists_.program);
  glDeleteProgram(surfs_.program);
  glDeleteBuffers(1, &vertexBuffer_);
  glDeleteBuffers(1, &indexBuffer_);
  glDeleteVertexArrays(1, &vertexArray_);
}

void OpenGL::Draw(const DrawList& list, int width, int height, Missing missing) {
  ForgetUnused();
  PaintModels(missing);
  shader_ = nullptr;
  screen_ = {static_cast<float>(width), static_cast<float>(height)};
  glViewport(0, 0, width, height);
  time_ = list.time;
  glDisable(GL_SCISSOR_TEST);
  glClearColor(list.background.r, list.background.g, list.background.b, 1);
  glClear(GL_COLOR_BUFFER_BIT);
  glEnable(GL_BLEND);
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  glBindVertexArray(vertexArray_);
  glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer_);

  batches_.Make(list);
  ReadPictures(missing);
  const auto bytes = [](const auto& values) {
    return static_cast<GLsizeiptr>(std::span(values).size_bytes());
  };
  glBufferData(GL_ARRAY_BUFFER, bytes(list.vertices()), list.vertices().data(), GL_STREAM_DRAW);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, bytes(batches_.indices()), batches_.indices().data(), GL_STREAM_DRAW);
  for (const DrawBatches::Batch& batch : batches_.batches()) {
    Use(*batch.look);
    glDrawElements(GL_TRIANGLES, static_cast<int>(batch.indexCount), GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(batch.firstIndex * sizeof(uint32_t)));
  }
}

void OpenGL::Use(const DrawList::Item& item) {
  const Material& material = item.material;
  const bool isMist = material.kind == Material::Kind::Mist,
             isSea = isMist || material.kind == Material::Kind::Water,
             isSurf = material.kind == Material::Kind::Surf;
  const Shader& shader = isMist                                  ? mists_
                         : isSurf                                ? surfs_
                         : isSea                                 ? waters_
                         : material.kind == Material::Kind::Text ? texts_
                                                                 : pictures_;
  if (std::exchange(shader_, &shader) != &shader) {
    glUseProgram(shader.program);
    glUniform2f(shader.screen, screen_.x, screen_.y);
  }
  if (isSea || isSurf) {
    glActiveTexture(GL_TEXTURE1);
    Bind(item.overlay ? item.overlay : clear_);
    if (isSea) RepeatBound();
    glActiveTexture(GL_TEXTURE0);
  }
  if (&shader == &pictures_) {
    glUniform1f(shader.glow, material.kind == Material::Kind::Brighten ? 1 : 0);
  } else if (isSurf) {
    constexpr double kWavesPerSecond = 0.2;
    glUniform1f(shader.phase, static_cast<float>(std::fmod(time_ * kWavesPerSecond, 64)));
  } else if (isSea) {
    // In tiles a second, against the way that the waves run.
    const auto shift = [this](int place, double x, double y) {
      glUniform2f(place, static_cast<float>(std::fmod(time_ * x, 1)),
                  static_cast<float>(std::fmod(time_ * y, 1)));
    };
    shift(shader.waterShift, -0.006, 0.004);
    shift(shader.lightShift, -0.016, 0.011);
    glUniform1f(shader.phase, static_cast<float>(std::fmod(time_ * 0.15, 1)));
    glUniform1f(shader.relief, material.relief);
    glUniform1f(shader.glints, material.glints);
  } else {
    glUniform1f(shader.weight, material.weight);
    glUniform1f(shader.outlineWidth, material.outlineWidth);
    SetColor(shader.outline, material.outline);
    glUniform2f(shader.shadowOffset, material.shadowOffset.x, material.shadowOffset.y);
    glUniform1f(shader.shadowSoftness, material.shadowSoftness);
    SetColor(shader.shadow, material.shadow);
  }
  if (item.clip) {
    const auto low = [](float edge) { return static_cast<int>(std::lround(std::max(edge, 0.0f))); };
    const int x = low(item.clip->min.x), y = low(item.clip->min.y);
    glEnable(GL_SCISSOR_TEST);
    glScissor(x, y, std::max(low(item.clip->max.x) - x, 0), std::max(low(item.clip->max.y) - y, 0));
  } else {
    glDisable(GL_SCISSOR_TEST);
  }
  Bind(item.texture ? item.texture : white_);
  if (isSea) RepeatBound();
}

OpenGL::Stored& OpenGL::Find(const TexturePtr& texture) {
  auto [found, isNew] = textures_.try_emplace(texture.get());
  Stored& stored = found->second;
  // Another texture may have lived at the same address.
  if (!isNew && !stored.owner.expired()) {
    stored.lastPicture = pictureNumber_;
    return stored;
  }
  if (!isNew) glDeleteTextures(1, &stored.name);
  stored = {texture, 0, pictureNumber_, {}};
  glGenTextures(1, &stored.name);
  glBindTexture(GL_TEXTURE_2D, stored.name);
  Shape(*texture);
  texture->TakeChange();
  if (texture->IsInFile()) {
    stored.reading = Program::Current().workers.Run([texture] { return MultiplyAlpha(texture->ReadFile()); });
  } else {
    UploadChange(*texture, {0, 0, texture->width(), texture->height()});
  }
  return stored;
}

void OpenGL::PaintModels(Missing missing) {
  std::vector<ModelPainter::Job> jobs;
  for (const ModelShot& shot : ModelShots::Current()) {
    Stored& colours = Find(shot.model->texture);
    if (colours.reading) {
      if (missing == Missing::StaysOut && !colours.reading->IsDone()) continue;
      glBindTexture(GL_TEXTURE_2D, colours.name);
      UploadRows(*shot.model->texture, 0, colours.reading->Wait());
      colours.reading.reset();
    }
    jobs.push_back({&shot, colours.name, Find(shot.canvas.texture).name});
    if (shot.isPainted) *shot.isPainted = true;
  }
  if (!jobs.empty()) models_.Paint(std::move(jobs));
}

void OpenGL::ReadPictures(Missing missing) {
  std::vector<std::pair<Stored*, Missing>> reading;
  for (const DrawBatches::Batch& batch : batches_.batches()) {
    // Without the water under it, the whole picture would flash.
    const bool isWater = batch.look->material.kind == Material::Kind::Water;
    for (const TexturePtr& texture : {batch.look->texture, batch.look->overlay}) {
      if (!texture) continue;
      if (Stored& stored = Find(texture); stored.reading)
        reading.emplace_back(&stored, isWater ? Missing::IsWaitedFor : missing);
    }
  }
  const auto deadline = std::chrono::steady_clock::now() + kPatience;
  for (const auto& [stored, ifMissing] : reading) {
    if (!stored->reading) continue;  // a picture may be shown more than once
    while (ifMissing == Missing::StaysOut && !stored->reading->IsDone() &&
           std::chrono::steady_clock::now() < deadline) {
      std::this_thread::sleep_for(std::chrono::microseconds(300));
    }
    const auto texture = stored->owner.lock();
    if (ifMissing == Missing::StaysOut && !stored->reading->IsDone()) continue;
    glBindTexture(GL_TEXTURE_2D, stored->name);
    UploadRows(*texture, 0, stored->reading->Wait());
    stored->reading.reset();
  }
}

void OpenGL::Bind(const TexturePtr& texture) {
  const Stored& stored = Find(texture);
  if (stored.reading) return Bind(clear_);
  glBindTexture(GL_TEXTURE_2D, stored.name);
  if (const auto change = texture->TakeChange()) UploadChange(*texture, *change);
}

void OpenGL::ForgetUnused() {
  // Every few seconds. What comes from a file can be read again, and goes after half a minute out of sight.
  constexpr int kPicturesBetween = 300, kPicturesKept = 1800;
  if (++pictureNumber_ % kPicturesBetween != 0) return;
  const int64_t oldest = pictureNumber_ - kPicturesKept;
  std::erase_if(textures_, [oldest](const auto& entry) {
    const TexturePtr owner = entry.second.owner.lock();
    if (owner && !(owner->IsInFile() && entry.second.lastPicture < oldest)) return false;
    glDeleteTextures(1, &entry.second.name);
    return true;
  });
}

std::shared_ptr<Texture> OpenGL::Read(int width, int height) {
  std::vector<uint8_t> pixels(static_cast<size_t>(width) * height * 4);
  glPixelStorei(GL_PACK_ALIGNMENT, 1);
  glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
  for (size_t alpha = 3; alpha < pixels.size(); alpha += 4) pixels[alpha] = 255;
  return std::make_shared<Texture>(width, height, std::move(pixels));
}

void OpenGL::ReadLater(int width, int height, std::function<void(TexturePtr)> take) {
  Reading reading = {0, nullptr, width, height, std::move(take)};
  glGenBuffers(1, &reading.buffer);
  glBindBuffer(GL_PIXEL_PACK_BUFFER, reading.buffer);
  glBufferData(GL_PIXEL_PACK_BUFFER, static_cast<GLsizeiptr>(width) * height * 4, nullptr, GL_STREAM_READ);
  glPixelStorei(GL_PACK_ALIGNMENT, 1);
  glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
  glBindBuffer(GL_PIXEL_PACK_BUFFER, 0);
  reading.fence = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
  readings_.push_back(std::move(reading));
}

void OpenGL::HandOver() {
  while (!readings_.empty()) {
    const auto fence = static_cast<GLsync>(readings_.front().fence);
    if (glClientWaitSync(fence, GL_SYNC_FLUSH_COMMANDS_BIT, 0) == GL_TIMEOUT_EXPIRED) return;
    const Reading reading = std::move(readings_.front());
    readings_.pop_front();
    std::vector<uint8_t> pixels(static_cast<size_t>(reading.width) * reading.height * 4);
    glBindBuffer(GL_PIXEL_PACK_BUFFER, reading.buffer);
    glGetBufferSubData(GL_PIXEL_PACK_BUFFER, 0, static_cast<GLsizeiptr>(pixels.size()), pixels.data());
    glBindBuffer(GL_PIXEL_PACK_BUFFER, 0);
    glDeleteSync(fence);
    glDeleteBuffers(1, &reading.buffer);
    reading.take(std::make_shared<Texture>(reading.width, reading.height, std::move(pixels)));
  }
}
