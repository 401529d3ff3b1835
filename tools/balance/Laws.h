// What must hold in the economy whatever the numbers are. Each law was found by calculation: without it the
// fun or the money breaks.
#pragma once

#include <string>
#include <vector>

#include "Career.h"

// One line for each breach.
std::vector<std::string> BrokenLaws(const Catalogues& catalogues, const Career& career);
