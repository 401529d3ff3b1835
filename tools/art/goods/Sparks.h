// Stars of pure light, without any edge: what fireworks are made of, and the glitter that drifts on the sea.
// The game adds their light to the picture behind and tints them.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "Art.h"

struct Spark {
  int32_t rays = 4;           // long ones; as many short ones lie between them
  float shortRays = 0.5f;     // their length, of the long ones'
  float sharpness = 1;        // of the rays
  float core = 0.16f;         // radius of the bright middle, of the whole
  float ring = 0;             // radius of a ring of light
  Color tail = {1, 1, 1, 1};  // what the white turns into further out
};
JSON_RECORD(Spark, rays, shortRays, sharpness, core, ring, tail)

struct SparkRecipes {
  std::map<std::string, Spark> stars;  // "Combat/Fireworks/<name>"
  Spark glitter;  // twinkles on the goods of art/icons/glitter.json: "Glitter/<name>#0" … "#7"
};
JSON_RECORD(SparkRecipes, stars, glitter)

std::vector<std::function<void()>> SparkJobs(const ArtFolder& folder);
