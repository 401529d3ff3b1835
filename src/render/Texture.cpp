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

Surface InOurFormat(Surface picture) {
  return Surface(picture ? SDL_ConvertSurfaceFormat(picture.get(), SDL_PIXELFORMAT_RGBA32, 0) : nullptr);
}

// What the library keeps for a thread, such as its last error, goes with the thread.
struct ThreadsEnd {
  ~ThreadsEnd() { SDL_TLSCleanup(); }
};

Surface ReadPicture(const Path& file) {
  thread_local const ThreadsEnd end;
  return InOurFormat(Surface(IMG_Load(file.c_str())));
}

// Rows of a surface begin above, ours below.
std::vector<uint8_t> PixelsOf(const SDL_Surface& picture) {
  const size_t row = static_cast<size_t>(picture.w) * 4;
  std::vector<uint8_t> pixels(row * picture.h);
  for (int y = 0; y < picture.h; ++y) {
    const auto* from = static_cast<const uint8_t*>(picture.pixels) + static_cast<size_t>(picture.pitch) * y;
    std::copy_n(from, row, pixels.begin() + static_cast<std::ptrdiff_t>(row * (picture.h - 1 - y)));
  }
  return pixels;
}

int BigEndian(std::string_view bytes) {
  uint32_t number = 0;
  for (const char each : bytes) number = number << 8 | static_cast<uint8_t>(each);
  return static_cast<int>(number);
}

constexpr size_t kPngHead = 24;

// The frame of a JPEG stands behind other segments, each of which says how long it is. Whoever decodes it
// also takes markers without a length, and would read on elsewhere: such a picture has no size.
std::optional<Vec2i> SizeOfJpeg(std::string_view picture) {
  for (size_t at = 2; at + 9 <= picture.size() && picture[at] == '\xFF';) {
    const auto kind = static_cast<uint8_t>(picture[at + 1]);
    if (kind < 0xC0 || (kind >= 0xD0 && kind <= 0xD9) || kind == 0xFF) return {};
    const bool isFrame = kind >= 0xC0 && kind <= 0xCF && kind != 0xC4 && kind != 0xC8 && kind != 0xCC;
    if (isFrame) return Vec2i{BigEndian(picture.substr(at + 7, 2)), BigEndian(picture.substr(at + 5, 2))};
    at += 2 + static_cast<size_t>(BigEndian(picture.substr(at + 2, 2)));
  }
  return {};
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
  // A PNG says its size in its first bytes, so it need not be decoded for it.
  std::string head(kPngHead, 0);
  std::ifstream(file, std::ios::binary).read(head.data(), kPngHead);
  std::optional<Vec2i> size = head[0] == '\xFF' ? std::nullopt : SizeOf(head);
  if (!size) {
    const Surface picture = ReadPicture(file);
    if (!picture) return nullptr;
    size = Vec2i{picture->w, picture->h};
  }
  if (size->x < 1 || size->y < 1 || size->x > kLargestSide || size->y > kLargestSide) return nullptr;
  auto texture = std::make_shared<Texture>(1, 1);
  texture->width_ = size->x;
  texture->height_ = size->y;
  texture->change_ = Area{0, 0, size->x, size->y};
  texture->pixels_.clear();
  texture->file_ = file;
  return texture;
}

std::optional<Vec2i> Texture::SizeOf(std::string_view picture) {
  if (picture.starts_with("\xFF\xD8\xFF")) return SizeOfJpeg(picture);
  if (picture.size() < kPngHead || !picture.starts_with("\x89PNG\r\n\x1a\n") ||
      picture.substr(12, 4) != "IHDR")
    return {};
  return Vec2i{BigEndian(picture.substr(16, 4)), BigEndian(picture.substr(20, 4))};
}

std::shared_ptr<Texture> Texture::Decode(std::string_view picture) {
  SDL_RWops* source = SDL_RWFromConstMem(picture.data(), static_cast<int>(picture.size()));
  const Surface decoded = InOurFormat(Surface(IMG_Load_RW(source, 1)));
  return decoded ? std::make_shared<Texture>(decoded->w, decoded->h, PixelsOf(*decoded)) : nullptr;
}

std::span<const uint8_t> Texture::Pixels() const {
  if (IsInFile()) pixels_ = ReadFile();
  return pixels_;
}

std::vector<uint8_t> Texture::ReadFile() const {
  const Surface picture = ReadPicture(file_);
  if (picture && picture->w == width_ && picture->h == height_) return PixelsOf(*picture);
  LogWarning("[Texture] {} cannot be read and shows as a grey area", file_.string());
  return std::vector<uint8_t>(static_cast<size_t>(width_) * 4 * height_, 0x80);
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
