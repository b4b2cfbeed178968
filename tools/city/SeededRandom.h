#pragma once
#include <cstdint>
#include <vector>

// A random number generator with a seed: the same seed always builds the same street.
class SeededRandom {
 public:
  explicit SeededRandom(uint32_t seed) : state(seed * 2654435761u + 0x9E3779B9u) {
    Next();
    Next();
  }
  uint32_t Next() {
    state ^= state << 13;
    state ^= state >> 17;
    state ^= state << 5;
    return state;
  }
  float Value() { return float(Next() >> 8) * (1.f / 16777216.f); }
  float Between(float a, float b) { return a + (b - a) * Value(); }
  int Between(int a, int b) { return a + int(Next() % uint32_t(b - a + 1)); }
  bool Chance(float probability) { return Value() < probability; }
  template <class T>
  const T& Pick(const std::vector<T>& from) {
    return from[Next() % from.size()];
  }

 private:
  uint32_t state;
};
