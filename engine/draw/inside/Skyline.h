#pragma once
#include <array>

#include "engine/draw/Camera.h"

namespace engine {

// Occlusion culling: what is hidden behind houses needn't be drawn, which in a street is most of the city. For each of
// several distances, stores how high the houses up to there reach in each column of the picture.
//   skyline.Begin(frustum); skyline.Add(house) for each; skyline.Join(); then Hides(anything)
class Skyline {
 public:
  void Begin(const Frustum& frustum);
  void Add(const Bounds& house);  // solid from the ground to its roof
  void Join();                    // call this after the last Add()
  bool Hides(const Bounds& box) const;

 private:
  static constexpr int columns = 1024;
  // The columns reach this far to the left and right of the centre, as a tangent. That must be more than the picture
  // shows, otherwise things at its edges disappear: 65 degrees in a 32:9 window need 2.3.
  static constexpr float maxTangent = 2.5f;
  static constexpr std::array<float, 14> distances{14, 20, 28, 38, 50, 65, 85, 110, 140, 175, 215, 265, 325, 400};

  vec2 FromEye(float x, float z) const;  // metres to the right of the eye, and ahead of it
  void AddWall(vec2 from, vec2 to, float height);
  using Row = std::array<float, columns>;
  static void AddPiece(Row& row, vec2 from, vec2 to, float height);

  vec3 eye{0};
  vec2 right{1, 0}, ahead{0, 1};
  bool active = false;  // if false, nothing is hidden in this view
  // As tangents. Each row only contains the houses that are nearer than its distance.
  std::array<Row, distances.size()> heights;
};

}  // namespace engine
