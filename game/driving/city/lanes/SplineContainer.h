#pragma once
#include "game/Game.h"

// A point that a Bézier curve passes through. Tangents are offsets from its position.
struct SplineKnot {
  vec3 position{0}, tangentIn{0}, tangentOut{0};
};

// A curve through knots, on which positions are found by their distance from its start.
class BezierSpline {
 public:
  void Add(const SplineKnot& knot);
  size_t Count() const { return knots.size(); }
  float Length() const { return distances.empty() ? 0 : distances.back(); }
  vec3 At(float fraction) const;  // of its length, 0 to 1

 private:
  std::vector<SplineKnot> knots;
  std::vector<vec3> points;      // dense enough for straight lines between them
  std::vector<float> distances;  // from the start of the curve to each point, in metres
};

// Holds the curve along which a guide line is drawn.
class SplineContainer : public Component {
 public:
  std::vector<BezierSpline> splines;
  MEMBERS(SplineContainer, Component)
};
