#include "render/Texture.h"

#include <SDL2/SDL_image.h>

#include <algorithm>
#include <fstream>
#include <stdexcept>

#include "base/Log.h"

namespace {

// A device takes no larger ones.
constexpr int kLargestSide = 16384;

struct SurfaceEnd {
  void operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
};
using Surface = std::unique_ptr<SDL_Surface, SurfaceEnd>;

Surface ReadPicture(const Path& file) {
  const Surface loaded(IMG_Load(file.c_str()));
  return Surface(loaded ? SDL_ConvertSurfaceFormat(loaded.get(), SDL_PIXELFORMAT_RGBA32, 0) : nullptr);
}

int BigEndian(const unsigned char* bytes) {
  return static_cast<int>(static_cast<unsigned>(bytes[0]) << 24 | bytes[1] << 16 | bytes[2] << 8 | bytes[3]);
}

// The size that a PNG states in its first bytes, so that it need not be decoded for it.
std::optional<Texture::Area> SizeOfPng(const Path& file) {
  std::array<unsigned char, 24> head{};
  std::ifstream(file, std::ios::binary).read(reinterpret_cast<char*>(head.data()), head.size());
  if (std::string_view(reinterpret_cast<const char*>(head.data()), 8) != "\x89PNG\r\n\x1a\n") return {};
  return Texture::Area{0, 0, BigEndian(&head[16]), BigEndian(&head[20])};
}

}  // namespace

Texture::Texture(int width, int height, Look look)
    : width_(width), height_(height), look_(look), change_(Area{0, 0, width, height}) {
  if (width < 1 || height < 1 || width > kLargestSide || height > kLargestSide) {
    throw std::invalid_argument(fmt::format("no texture can have {} by {} pixels", width, height));
  }
  pixels_.resize(static_cast<size_t>(width) * height * BytesPerPixel());
}

Texture::Texture(int width, int height, std::vector<uint8_t> pixels, Look look)
    : width_(width),
      height_(height),
      look_(look),
      pixels_(std::move(pixels)),
      change_(Area{0, 0, width, height}) {
  if (width < 1 || height < 1 || pixels_.size() != static_cast<size_t>(width) * height * BytesPerPixel()) {
    throw std::invalid_argument(
        fmt::format("{} bytes are no {} by {} pixels", pixels_.size(), width, height));
  }
}

std::shared_ptr<Texture> Texture::Open(const Path& file) {
  auto size = SizeOfPng(file);
  if (!size) {
    const Surface picture = ReadPicture(file);
    if (!picture) return nullptr;
    size = Area{0, 0, picture->w, picture->h};
  }
  if (size->width < 1 || size->height < 1 || size->width > kLargestSide || size->height > kLargestSide)
    return nullptr;
  auto texture = std::make_shared<Texture>(1, 1);
  texture->width_ = size->width;
  texture->height_ = size->height;
  texture->change_ = size;
  texture->pixels_.clear();
  texture->file_ = file;
  return texture;
}

void Texture::SetLook(Look look) {
  if (look.kind != look_.kind) throw std::invalid_argument("a texture keeps its kind");
  look_ = look;
  change_ = Area{0, 0, width_, height_};
}

std::span<const uint8_t> Texture::Pixels() const {
  if (IsInFile()) pixels_ = ReadFile();
  return pixels_;
}

std::vector<uint8_t> Texture::ReadFile() const {
  const size_t row = static_cast<size_t>(width_) * 4;
  std::vector<uint8_t> pixels(row * height_, 0x80);
  const Surface picture = ReadPicture(file_);
  if (!picture || picture->w != width_ || picture->h != height_) {
    LogWarning("[Texture] {} cannot be read and shows as a grey area", file_.string());
    return pixels;
  }
  for (int y = 0; y < height_; ++y) {
    const auto* from = static_cast<const uint8_t*>(picture->pixels) + static_cast<size_t>(picture->pitch) * y;
    std::copy_n(from, row, pixels.begin() + static_cast<std::ptrdiff_t>(row * (height_ - 1 - y)));
  }
  return pixels;
}

void Texture::Write(Area area, std::span<const uint8_t> pixels) {
  const size_t row = static_cast<size_t>(std::max(area.width, 0)) * BytesPerPixel();
  if (area.x < 0 || area.y < 0 || area.width < 0 || area.height < 0 || area.x + area.width > width_ ||
      area.y + area.height > height_ || pixels.size() != row * area.height) {
    throw std::invalid_argument("the pixels do not fit into the texture");
  }
  Pixels();
  for (int y = 0; y < area.height; ++y) {
    const size_t at = (static_cast<size_t>(area.y + y) * width_ + area.x) * BytesPerPixel();
    std::copy_n(pixels.begin() + static_cast<std::ptrdiff_t>(row * y), row,
                pixels_.begin() + static_cast<std::ptrdiff_t>(at));
  }
  if (!change_) {
    change_ = area;
    return;
  }
  const int right = std::max(change_->x + change_->width, area.x + area.width);
  const int top = std::max(change_->y + change_->height, area.y + area.height);
  change_->x = std::min(change_->x, area.x);
  change_->y = std::min(change_->y, area.y);
  change_->width = right - change_->x;
  change_->height = top - change_->y;
}

std::optional<Texture::Area> Texture::TakeChange() const {
  return std::exchange(change_, std::nullopt);
}
