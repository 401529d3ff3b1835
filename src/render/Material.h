// How a texture becomes colour. A plain value: an object with values of its own has its own copy.
#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

#include "base/Json.h"

struct Material {
  enum class Kind : uint8_t {
    Picture,
    Text,      // the texture holds distances to the outlines of glyphs
    Brighten,  // adds its light to what is below
    Water,     // a tile that flows, and over it the light on the waves
    Mist,      // a drifting tile that closes as the corners' colour becomes opaque
    Surf,      // waves that roll to the shore; the texture tells how far it is, the overlay what land hides
  };
  Kind kind = Kind::Picture;
  Color tint;

  // For water: how high the waves look, and how bright the light on them is.
  float relief = 1, glints = 1;

  // For text, in em: how much fatter the face is, and what lies behind it.
  float weight = 0;
  float outlineWidth = 0;
  Color outline = {0, 0, 0, 1};
  Vec2 shadowOffset;
  float shadowSoftness = 0;
  Color shadow = {0, 0, 0, 0};

  bool operator==(const Material&) const = default;
};
ENUM_NAMES(Material::Kind, Picture, Text, Brighten, Water, Mist, Surf)
JSON_RECORD(Material, kind, tint, relief, glints, weight, outlineWidth, outline, shadowOffset, shadowSoftness,
            shadow)

using MaterialPtr = std::shared_ptr<const Material>;

// Materials that come with the game, by their resource path: "SeaWater/Su_8_Gercekci". Each is one object per
// program.
class Materials {
 public:
  // Null when there is none; the next call looks again.
  static MaterialPtr Load(std::string_view path);
};
