#include "engine/base/Spline.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

TEST(Spline, PassesThroughItsPointsWithoutLoops) {
  // Spaced as unevenly as the waypoints of a race: far apart on the straight, close together in the bend.
  const std::vector<vec3> corners = {{0, 0, 0}, {0, 0, 60}, {3, 0, 67}, {10, 0, 70}, {80, 0, 70}};
  const Spline line(corners);
  for (const vec3& corner : corners) EXPECT_LT(glm::distance(line.At(line.Nearest(corner)), corner), 0.01f);
  EXPECT_NEAR(line.Length(), 147, 3);
  for (float metres = 0; metres + 1 < line.Length(); ++metres) {
    EXPECT_NEAR(glm::distance(line.At(metres), line.At(metres + 1)), 1, 0.05f) << metres;
    EXPECT_GT(glm::dot(line.Direction(metres), line.Direction(metres + 1)), 0.9f) << metres;
  }
  EXPECT_EQ(line.At(-5), corners.front());
  EXPECT_EQ(line.At(1000), corners.back());
}

TEST(Spline, ClosedSplinesWrapAround) {
  std::vector<vec3> circle;
  for (int i = 0; i < 12; ++i)
    circle.push_back(50.f * vec3(std::sin(float(i) * pi / 6), 0, std::cos(float(i) * pi / 6)));
  const Spline ring(circle, true);
  EXPECT_NEAR(ring.Length(), 2 * pi * 50, 2);
  EXPECT_LT(glm::distance(ring.At(-10), ring.At(ring.Length() - 10)), 0.01f);
  EXPECT_LT(glm::distance(ring.At(ring.Length() * 3 + 7), ring.At(7)), 0.01f);
}

TEST(Spline, FindsTheNearestPointOfALeg) {
  const vec3 from(1, 0, 0), to(5, 0, 0);
  EXPECT_FLOAT_EQ(FractionAlong(vec3(2, 7, 3), from, to), 0.25f);
  EXPECT_FLOAT_EQ(FractionAlong(vec3(-9, 0, 0), from, to), 0);
  EXPECT_FLOAT_EQ(FractionAlong(vec3(9, 0, 0), from, to), 1);
  EXPECT_FLOAT_EQ(FractionAlong(vec3(9, 0, 0), from, from), 0);  // a leg of length 0
}

TEST(Spline, HandlesTooFewPoints) {
  EXPECT_EQ(Spline().At(3), vec3(0));
  EXPECT_EQ(Spline({{1, 2, 3}}).At(3), vec3(1, 2, 3));
  EXPECT_EQ(Spline({{0, 0, 0}, {0, 0, 0}}).Length(), 0);
}

}  // namespace
