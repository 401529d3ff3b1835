/*
 * Turns an island's outline into two grids that can be read at any point: the signed distance to
 * the shore, and the depth of land behind a point. The constructor does all the work. It rounds
 * the outline into edges, fits the frame and grid to them, measures plain distances, and only then
 * finds which points are land and gives the rest a minus sign. Read blends the four grid points
 * around a place, for both grids.
 */
#include "world/islands/Shore.h"

namespace {

// A round line through the corners: the outline is made for colliders, the beach should not show its edges.
std::vector<Vec2> Rounded(const std::vector<Vec2>& corners) {
  constexpr int kPieces = 4;
  const size_t count = corners.size();
  std::vector<Vec2> line;
  for (size_t i = 0; i < count; ++i) {
    const Vec2 a = corners[(i + count - 1) % count], b = corners[i], c = corners[(i + 1) % count],
               d = corners[(i + 2) % count];
    for (int piece = 0; piece < kPieces; ++piece) {
      const float t = static_cast<float>(piece) / kPieces;
      line.push_back((b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) +
                      (b * 3 - a - c * 3 + d) * (t * t * t)) *
                     0.5f);
    }
  }
  return line;
}

struct Edge {
  Vec2 from, way;
  float squaredLength;

  float SquaredDistance(Vec2 at) const {
    // Clamped to the ends of the edge. It divides by the squared length, so edges without length
    // must stay out.
    const float t = Clamp01(Dot(at - from, way) / squaredLength);
    return (at - from - way * t).SquaredLength();
  }
  // Whether a line from the point to the right crosses this edge.
  bool RightOf(Vec2 at) const {
    // An end exactly at the point's height counts as below, so a corner shared by two edges is not
    // counted twice. Level edges fail the first test, which keeps way.y from being zero in the
    // division.
    return (from.y > at.y) != (from.y + way.y > at.y) && at.x < from.x + way.x * (at.y - from.y) / way.y;
  }
};

}  // namespace

Shore::Shore(const std::vector<Vec2>& outline, float seaAround) {
  std::vector<Edge> edges;
  const std::vector<Vec2> line = Rounded(outline);
  frame_ = {line.front(), line.front()};
  for (size_t i = 0; i < line.size(); ++i) {
    const Vec2 way = line[(i + 1) % line.size()] - line[i];
    if (way.SquaredLength() > 0) edges.push_back({line[i], way, way.SquaredLength()});
    frame_.min = {std::min(frame_.min.x, line[i].x), std::min(frame_.min.y, line[i].y)};
    frame_.max = {std::max(frame_.max.x, line[i].x), std::max(frame_.max.y, line[i].y)};
  }
  frame_ = frame_.Grown(seaAround);
  // One more point than steps: a width of 100 takes 34 steps and 35 points. The frame then grows
  // to 102 so that it ends on the last point.
  columns_ = static_cast<int>(std::ceil(frame_.Width() / kStep)) + 1;
  rows_ = static_cast<int>(std::ceil(frame_.Height() / kStep)) + 1;
  frame_.max = frame_.min + Vec2{static_cast<float>(columns_ - 1), static_cast<float>(rows_ - 1)} * kStep;
  inland_.resize(static_cast<size_t>(columns_ * rows_));
  roomBehind_.resize(inland_.size());

  // Square by square: only the edges near a square can be the nearest to a point in it.
  constexpr int kSquare = 16;
  // Half the diagonal of a square, 48 * 0.7072 = 34 pixels: no point of it is further from its
  // centre.
  constexpr float kReach = kSquare * kStep * 0.7072f;
  std::vector<float> distances(edges.size());
  std::vector<Edge> near;
  for (int top = 0; top < rows_; top += kSquare) {
    for (int left = 0; left < columns_; left += kSquare) {
      const Vec2 centre =
          frame_.min +
          Vec2{static_cast<float>(left) + kSquare / 2, static_cast<float>(top) + kSquare / 2} * kStep;
      float nearest = 1e9f;
      for (size_t i = 0; i < edges.size(); ++i) {
        distances[i] = std::sqrt(edges[i].SquaredDistance(centre));
        nearest = std::min(nearest, distances[i]);
      }
      near.clear();
      for (size_t i = 0; i < edges.size(); ++i) {
        // Moving from the centre to a point changes a distance by kReach at most, once for the
        // nearest edge and once for its rival. An edge beyond both cannot win. This holds for true
        // distances, not squared ones, hence the roots above.
        if (distances[i] <= nearest + 2 * kReach) near.push_back(edges[i]);
      }
      for (int row = top; row < std::min(top + kSquare, rows_); ++row) {
        for (int column = left; column < std::min(left + kSquare, columns_); ++column) {
          const Vec2 at = frame_.min + Vec2{static_cast<float>(column), static_cast<float>(row)} * kStep;
          float distance = 1e18f;
          for (const Edge& edge : near) distance = std::min(distance, edge.SquaredDistance(at));
          inland_[static_cast<size_t>(row * columns_ + column)] = std::sqrt(distance);
        }
      }
    }
  }

  float land = 0;
  for (int column = 0; column < columns_; ++column) {
    float room = 0;
    // From the far side towards the viewer, so that the land behind a point is already counted.
    // The third land point from the water gets 9.
    for (int row = rows_ - 1; row >= 0; --row) {
      const Vec2 at = frame_.min + Vec2{static_cast<float>(column), static_cast<float>(row)} * kStep;
      bool inside = false;
      // An odd number of crossings means land. All edges are needed here, not just the near ones.
      for (const Edge& edge : edges) inside ^= edge.RightOf(at);
      const auto index = static_cast<size_t>(row * columns_ + column);
      if (inside) {
        middle_ += at;
        ++land;
      } else {
        inland_[index] = -inland_[index];
      }
      room = inside ? room + kStep : 0;
      roomBehind_[index] = room;
    }
  }
  // The average of the land points, which on a crescent can lie in the water. The 1 avoids
  // dividing by zero when no grid point is land.
  middle_ = middle_ / std::max(1.0f, land);
}

float Shore::Read(const std::vector<float>& field, Vec2 at) const {
  const Vec2 cell = (at - frame_.min) / kStep;
  // Stops short of the last point because the blend also reads the next one: with 35 columns x
  // ends at 33.99, and columns 33 and 34 are read. Places outside the frame get the value at its
  // edge.
  const float x = std::clamp(cell.x, 0.0f, static_cast<float>(columns_) - 1.01f);
  const float y = std::clamp(cell.y, 0.0f, static_cast<float>(rows_) - 1.01f);
  const int column = static_cast<int>(x), row = static_cast<int>(y);
  const auto value = [&](int dx, int dy) {
    return field[static_cast<size_t>((row + dy) * columns_ + column + dx)];
  };
  const float right = x - static_cast<float>(column);
  return Mix(Mix(value(0, 0), value(1, 0), right), Mix(value(0, 1), value(1, 1), right),
             y - static_cast<float>(row));
}
