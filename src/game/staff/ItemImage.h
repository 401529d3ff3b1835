// A picture that administrators have put in the place of goods' own one, and how it travels.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "net/Wire.h"

struct ItemImage {
  std::string key;   // the goods' name or id
  std::string hash;  // of the picture

  static constexpr size_t MaxImageBytes = 512 << 10;
  static constexpr int MaxSide = 1024;
  static constexpr size_t MaxOverrides = 300;

  // The key as it is kept. Nothing for one that may not become a file's name.
  static std::optional<std::string> CleanKey(std::string_view text);
  // A PNG or JPEG that does no harm. A small file can be a huge picture.
  static bool LooksLikeImage(std::string_view picture);
  static std::string Hash(std::string_view picture);
  static bool IsHash(std::string_view text);
};

// Pictures travel in pieces, in their order.
class ItemImagePieces {
 public:
  struct Piece {
    std::string key, hash;  // a client does not say the hash
    int32_t index = 0, total = 0;
    Bytes data;
  };
  static int32_t CountOf(std::string_view picture);
  static Piece Cut(const ItemImage& image, std::string_view picture, int32_t index);

  // The first one begins a new picture. False for one that does not go on where the last one ended.
  bool Add(const Piece& piece);
  bool IsWhole() const { return next_ > 0 && next_ == total_; }
  std::string Take();

 private:
  // A command from a client has no room for more.
  static constexpr size_t kBytes = 8 << 10;

  std::string key_, picture_;
  int32_t next_ = 0, total_ = 0;
};
