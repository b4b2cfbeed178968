#pragma once
#include <optional>
#include <vector>

#include "engine/base/Value.h"

namespace engine {

// A value over time, smooth between its keys; before the first and after the last it stays as it is there. In texts
// [[time, value], …], or [time, value, slope before, slope after] where the slopes matter.
class Curve {
 public:
  struct Key {
    float time = 0, value = 0;
    std::optional<float> in, out;  // slopes; without them the curve runs through smoothly and never beyond its keys
  };

  Curve() = default;
  explicit Curve(std::vector<Key> keys);
  static Curve EaseInOut();  // from 0 to 1, in one second

  float At(float time) const;
  float Length() const { return keys.empty() ? 0 : keys.back().time; }
  const std::vector<Key>& Keys() const { return keys; }

  void ReadJson(const Json& json, ReadContext& context);
  Json WriteJson() const;

 private:
  std::vector<Key> keys;  // by time, with all slopes
};

}  // namespace engine
