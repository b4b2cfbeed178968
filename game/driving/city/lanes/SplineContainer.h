#pragma once
#include "game/Game.h"

// A smooth curve through knots that say how it passes them. Tangents are offsets from their knot.
struct SplineKnot {
  vec3 position{0}, tangentIn{0}, tangentOut{0};
};

class BezierSpline {
 public:
  void Add(const SplineKnot& knot);
  size_t Count() const { return knots.size(); }
  float Length() const { return along.empty() ? 0 : along.back(); }
  vec3 At(float share) const;  // 0 to 1 of its length

 private:
  std::vector<SplineKnot> knots;
  std::vector<vec3> points;  // close enough for straight lines between them
  std::vector<float> along;  // metres up to each
};

// Keeps the curves of its object.
class SplineContainer : public Component {
 public:
  std::vector<BezierSpline> splines;
  MEMBERS(SplineContainer, Component)
};
