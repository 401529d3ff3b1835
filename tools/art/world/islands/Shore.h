// An island's outline and how far every point is from it. Lengths are pixels, 24 to a unit of the world.
#pragma once

#include <vector>

#include "world/render/Space.h"

constexpr float kPixelsPerUnit = 24;

class Shore {
 public:
  // The outline around the island's own place, and how much sea around it shows.
  Shore(const std::vector<Vec2>& outline, float seaAround);

  // Inside positive, outside negative.
  float Inland(Vec2 at) const { return Read(inland_, at); }
  // From a point of the land to the water behind it, straight up the picture.
  float RoomBehind(Vec2 at) const { return Read(roomBehind_, at); }

  Rect Frame() const { return frame_; }
  Vec2 Middle() const { return middle_; }  // of the land

 private:
  static constexpr float kStep = 3;
  float Read(const std::vector<float>& field, Vec2 at) const;

  Rect frame_;
  int columns_ = 0, rows_ = 0;
  std::vector<float> inland_, roomBehind_;
  Vec2 middle_;
};
