#include "engine/motion/Curve.h"

#include <algorithm>

#include "engine/base/Spline.h"

namespace engine {

Curve::Curve(std::vector<Key> given) : keys(std::move(given)) {
  std::stable_sort(keys.begin(), keys.end(), [](const Key& a, const Key& b) { return a.time < b.time; });
  const auto slope = [&](size_t i) {  // from key i to the next
    return i + 1 < keys.size() && keys[i + 1].time > keys[i].time
               ? (keys[i + 1].value - keys[i].value) / (keys[i + 1].time - keys[i].time)
               : 0;
  };
  for (size_t i = 0; i < keys.size(); ++i) {
    const float before = i ? slope(i - 1) : slope(i), after = i + 1 < keys.size() ? slope(i) : before;
    // The curve is level at local maxima and minima.
    const float smooth = before * after > 0 ? 2 * before * after / (before + after) : 0;
    if (!keys[i].in) keys[i].in = smooth;
    if (!keys[i].out) keys[i].out = smooth;
  }
}

Curve Curve::EaseInOut() { return Curve({{0, 0, 0, 0}, {1, 1, 0, 0}}); }

float Curve::At(float time) const {
  if (keys.empty()) return 0;
  const auto next =
      std::upper_bound(keys.begin(), keys.end(), time, [](float t, const Key& key) { return t < key.time; });
  if (next == keys.begin()) return keys.front().value;
  if (next == keys.end()) return keys.back().value;
  const Key &a = *(next - 1), &b = *next;
  const float length = b.time - a.time;
  const HermiteWeights weights((time - a.time) / length);
  return weights.from * a.value + weights.leaving * length * *a.out + weights.to * b.value +
         weights.arriving * length * *b.in;
}

void Curve::ReadJson(const Json& json, ReadContext&) {
  std::vector<Key> read;
  for (const Json& key : json) {
    if (!key.is_array() || (key.size() != 2 && key.size() != 4)) throw std::runtime_error("not a key: " + key.dump());
    read.push_back({key[0], key[1]});
    if (key.size() == 4) {
      read.back().in = key[2].get<float>();
      read.back().out = key[3].get<float>();
    }
  }
  *this = Curve(std::move(read));
}

Json Curve::WriteJson() const {
  Json list = Json::array();
  for (const Key& key : keys) list.push_back({key.time, key.value, *key.in, *key.out});
  return list;
}

}  // namespace engine
