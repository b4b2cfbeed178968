#pragma once
#include <cstdint>
#include <iterator>
#include <utility>

namespace engine {

// The game's random numbers. By default they all come from one sequence, so that a run can be repeated with the same
// seed.
struct Random {
  // A separate sequence, for results that must not depend on how many random numbers the rest of the game uses.
  class Sequence {
   public:
    explicit Sequence(uint64_t seed) : state(seed) {}
    uint32_t Next();
    float Value();  // 0 to 1, excluding 1
    float Range(float from, float to);
    int Range(int from, int end);  // excluding `end`
    bool Chance(float probability) { return Value() < probability; }
    template <class List>
    auto& OneOf(List& list) {
      return list[Range(0, int(std::size(list)))];
    }
    template <class List>
    void Shuffle(List& list) {
      for (size_t n = std::size(list); n > 1; --n) std::swap(list[Range(0, int(n))], list[n - 1]);
    }

   private:
    uint64_t state;
  };

  // A sequence for rewards, such as the contents of a chest, which then only depend on the seed and on earlier rewards.
  // The shared one also depends on the number of frames, which differs from run to run.
  static Sequence& ForRewards();

  static void Seed(uint64_t seed);
  static void Restart();  // restarts the shared sequence from the last seed
  static uint32_t Next();
  static float Value();
  static float Range(float from, float to);
  static int Range(int from, int end);
  static bool Chance(float probability) { return Value() < probability; }
  template <class List>
  static auto& OneOf(List& list) {  // any element; the list must not be empty
    return list[Range(0, int(std::size(list)))];
  }
};

}  // namespace engine
