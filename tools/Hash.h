#pragma once
#include <cstdint>

// A pseudo-random number that only depends on the two arguments.
inline uint32_t Hash(int a, int b) {
  uint32_t h = uint32_t(a) * 0x8da6b343u ^ uint32_t(b) * 0xd8163841u;
  h ^= h >> 13;
  h *= 0x5bd1e995u;
  return h ^ (h >> 15);
}
