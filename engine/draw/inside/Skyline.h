#pragma once
#include <array>

#include "engine/draw/Camera.h"

namespace engine {

// What stands behind a row of houses and is no higher than they look need not be drawn: in a street that is most of the
// city. Each column of the picture knows how high the houses in it reach, up to several distances.
//   skyline.Begin(sight); skyline.Add(house) for each; skyline.Join(); then Hides(anything)
class Skyline {
 public:
  void Begin(const Sight& sight);
  void Add(const Bounds& house);  // solid from the ground to its roof
  void Join();
  bool Hides(const Bounds& box) const;

 private:
  static constexpr int columns = 1024;
  // The tangent to the left and right of the middle that the columns reach to. It has to lie outside of the picture, or
  // what only shows beyond it disappears: 65 degrees in a window of 32:9 need 2.3.
  static constexpr float side = 2.5f;
  static constexpr std::array<float, 14> distances{14, 20, 28, 38, 50, 65, 85, 110, 140, 175, 215, 265, 325, 400};

  vec2 Flat(float x, float z) const;  // metres to the right and ahead
  void AddWall(vec2 from, vec2 to, float height);
  using Row = std::array<float, columns>;
  static void AddPiece(Row& row, vec2 from, vec2 to, float height);

  vec3 eye{0};
  vec2 right{1, 0}, ahead{0, 1};
  bool any = false;                           // else nothing is hidden in this view
  std::array<Row, distances.size()> heights;  // as tangents; of houses nearer than the distance
};

}  // namespace engine
