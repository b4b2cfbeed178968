#include "engine/base/Random.h"

#include <random>

namespace engine {
namespace {

uint64_t lastSeed = std::random_device{}();
Random::Sequence shared(lastSeed), rewards(lastSeed);

}  // namespace

uint32_t Random::Sequence::Next() {  // splitmix
  uint64_t z = state += 0x9E3779B97F4A7C15ull;
  z = (z ^ (z >> 30)) * 0xBF58476D1CE4E5B9ull;
  z = (z ^ (z >> 27)) * 0x94D049BB133111EBull;
  return uint32_t((z ^ (z >> 31)) >> 32);
}
float Random::Sequence::Value() { return float(Next() >> 8) * (1.f / 16777216.f); }
float Random::Sequence::Range(float from, float to) { return from + (to - from) * Value(); }
int Random::Sequence::Range(int from, int end) {
  return end <= from ? from : from + int(uint64_t(Next()) * uint64_t(end - from) >> 32);
}

void Random::Seed(uint64_t seed) {
  lastSeed = seed;
  Restart();
  rewards = Sequence(lastSeed);
}
Random::Sequence& Random::ForRewards() { return rewards; }
void Random::Restart() { shared = Sequence(lastSeed); }
uint32_t Random::Next() { return shared.Next(); }
float Random::Value() { return shared.Value(); }
float Random::Range(float from, float to) { return shared.Range(from, to); }
int Random::Range(int from, int end) { return shared.Range(from, end); }

}  // namespace engine
