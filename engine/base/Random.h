#pragma once
#include <cstdint>
#include <iterator>
#include <utility>

namespace engine {

// The one source of chance in the game, so that a seed repeats everything.
struct Random {
  // A separate sequence, for what must not depend on how often the rest of the game uses chance.
  class Sequence {
   public:
    explicit Sequence(uint64_t seed) : state(seed) {}
    uint32_t Next();
    float Value();  // 0 up to, not including, 1
    float Range(float from, float to);
    int Range(int from, int beyond);  // never `beyond` itself
    bool Chance(float probability) { return Value() < probability; }
    template <class List>
    auto& OneOf(List& list) {
      return list[size_t(Range(0, int(std::size(list))))];
    }
    template <class List>
    void Shuffle(List& list) {
      for (size_t n = std::size(list); n > 1; --n) std::swap(list[size_t(Range(0, int(n)))], list[n - 1]);
    }

   private:
    uint64_t state;
  };

  // For what players get, as out of a chest: every frame draws from the common source, and no two runs have as many.
  static Sequence& Gifts();

  static void Seed(uint64_t seed);
  static void Restart();  // from the last seed
  static uint32_t Next();
  static float Value();
  static float Range(float from, float to);
  static int Range(int from, int beyond);
  static bool Chance(float probability) { return Value() < probability; }
  template <class List>  // any element; the list must not be empty
  static auto& OneOf(List& list) {
    return list[size_t(Range(0, int(std::size(list))))];
  }
};

}  // namespace engine
