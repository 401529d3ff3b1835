#include "game/staff/ItemImage.h"

#include <algorithm>

#include "base/Crypto.h"
#include "base/Text.h"
#include "render/Texture.h"

std::optional<std::string> ItemImage::CleanKey(std::string_view text) {
  constexpr size_t kLongest = 64;
  const std::string_view key = Trim(text);
  if (key.empty() || Utf16Length(key) > kLongest || key.find("..") != key.npos) return std::nullopt;
  for (size_t at = 0; at < key.size();) {
    const char32_t character = NextCharacter(key, at);
    if (!IsLetterOrDigit(character) &&
        std::u32string_view(U" -._").find(character) == std::u32string_view::npos)
      return std::nullopt;
  }
  return std::string(key);
}

bool ItemImage::LooksLikeImage(std::string_view picture) {
  if (picture.size() > MaxImageBytes) return false;
  const auto size = Texture::SizeOf(picture);
  return size && size->x >= 1 && size->y >= 1 && size->x <= MaxSide && size->y <= MaxSide;
}

std::string ItemImage::Hash(std::string_view picture) {
  constexpr size_t kDigits = 16;
  return ToHex(Sha1(picture)).substr(0, kDigits);
}

bool ItemImage::IsHash(std::string_view text) {
  return text.size() == 16 && text.find_first_not_of("0123456789abcdef") == text.npos;
}

int32_t ItemImagePieces::CountOf(std::string_view picture) {
  return static_cast<int32_t>((picture.size() + kBytes - 1) / kBytes);
}

ItemImagePieces::Piece ItemImagePieces::Cut(const ItemImage& image, std::string_view picture, int32_t index) {
  const std::string_view data = picture.substr(static_cast<size_t>(index) * kBytes, kBytes);
  return {image.key, image.hash, index, CountOf(picture), Bytes(data.begin(), data.end())};
}

bool ItemImagePieces::Add(const Piece& piece) {
  constexpr auto kMost = static_cast<int32_t>(ItemImage::MaxImageBytes / kBytes);
  if (piece.index == 0) *this = {};
  const bool isFirst = next_ == 0;
  if (piece.index != next_ || piece.index >= piece.total || piece.total > kMost ||
      piece.data.size() > kBytes || (!isFirst && (piece.total != total_ || piece.key != key_)))
    return false;
  key_ = piece.key;
  total_ = piece.total;
  ++next_;
  picture_.append(piece.data.begin(), piece.data.end());
  return true;
}

std::string ItemImagePieces::Take() {
  return std::exchange(*this, {}).picture_;
}
