#pragma once
#include <optional>
#include <vector>

#include "engine/base/Value.h"

namespace engine {

// A value over time. The curve is smooth between its keys, and constant before the first and after the last. In JSON:
// [[time, value], …]; a key can also be [time, value, slope before, slope after].
class Curve {
 public:
  struct Key {
    float time = 0, value = 0;
    std::optional<float> in, out;  // slopes; by default the curve is smooth and never overshoots its keys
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
  std::vector<Key> keys;  // sorted by time, with all slopes set
};

}  // namespace engine
