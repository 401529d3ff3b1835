// Thousands of ships lie all over the memory, and a look at one that the processor has not seen lately takes
// as long as two hundred additions. A loop that knows which come next asks for them ahead, and goes on
// meanwhile.
#pragma once

#include <cstddef>

inline void FetchAhead(const void* place, size_t bytes = 1) {
  constexpr size_t kLine = 64;
  for (size_t at = 0; place && at < bytes; at += kLine)
    __builtin_prefetch(static_cast<const char*>(place) + at);
}
