// Shortens a chain of points: from the last point kept it joins the farthest one that it can, probing at
// doubling distances and then halving the gap. Used with a different way of joining by each kind of route.
#pragma once

#include <algorithm>

#include "common/maps/navigation/SeaGridNav.h"

// `pointAt(i)` is the i-th of `count` points. `connect(from, to, legs)` fills `legs` or fails;
// `fallback(from, to, legs)` always fills it.
template <class PointAt, class Connect, class Fallback>
void GallopAlong(Vec2 start, int count, PointAt pointAt, Connect connect, Fallback fallback, Legs& output) {
  output.clear();
  Legs kept, attempt;
  const auto reaches = [&](int index) {
    if (!connect(start, pointAt(index), attempt)) return false;
    kept.swap(attempt);
    return true;
  };
  for (int anchor = -1; anchor < count - 1;) {
    int farthest = -1;
    int probe = anchor + 1;
    for (int stride = 1; probe < count && reaches(probe);) {
      farthest = probe;
      stride *= 2;
      probe = probe == count - 1 ? count : std::max(probe + 1, std::min(count - 1, anchor + stride));
    }
    if (farthest < 0) {
      farthest = anchor + 1;
      fallback(start, pointAt(farthest), kept);
    } else {
      for (int low = farthest + 1, high = probe - 1; low <= high;) {
        const int middle = (low + high) / 2;
        if (reaches(middle)) {
          farthest = middle;
          low = middle + 1;
        } else {
          high = middle - 1;
        }
      }
    }
    output.insert(output.end(), kept.begin(), kept.end());
    start = pointAt(farthest);
    anchor = farthest;
  }
}
