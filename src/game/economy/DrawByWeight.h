// One row of a list by its weight; the first when none weighs anything.
#pragma once

#include <vector>

#include "base/Random.h"

template <class Row>
const Row& DrawByWeight(const std::vector<Row>& rows) {
  double all = 0;
  for (const Row& row : rows) all += row.weight;
  double left = Random::Current().Draw() * all;
  for (const Row& row : rows) {
    if ((left -= row.weight) < 0) return row;
  }
  return rows.front();
}
