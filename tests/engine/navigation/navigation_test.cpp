#include "engine/navigation/Navigation.h"

#include <gtest/gtest.h>

#include "engine/scene/App.h"
#include "tests/engine/navigation/RandomPosition.h"

using namespace engine;

namespace {

TEST(Navigation, FindsStreetsAndRoutes) {
  TestApp app;
  EXPECT_FALSE(Navigation::Nearest({85, 85, 0}, 10)) << "no mesh yet";
  SceneObject* city = new SceneObject;
  city->SetActive(false);
  city->Add<NavMesh>()->file = "city";
  city->SetActive(true);

  const vec3 boulevard(85, 85.2f, 0), park(-60, 85.2f, 200), nextStreet(-145, 85.2f, 300);
  ASSERT_TRUE(Navigation::Nearest(boulevard, 0.5f));
  EXPECT_FALSE(Navigation::Nearest(park, 5)) << "only streets count";
  EXPECT_TRUE(Navigation::Nearest(park, Navigation::anyDistance));
  for (int i = 0; i < 20; ++i) {
    const vec3 drawn = RandomPosition(Navigation::Area("Tier0"));
    EXPECT_TRUE(Navigation::Nearest(drawn, 0.1f, Navigation::Area("Tier0"))) << drawn.x << ' ' << drawn.z;
  }
  EXPECT_NEAR(Navigation::DistanceToEdge(boulevard, 50), 10, 1.1f) << "distance to the kerb, less one metre";

  std::vector<vec3> corners;
  ASSERT_EQ(Navigation::Route(boulevard, nextStreet, corners), RouteStatus::Complete);
  float length = 0;
  for (size_t i = 0; i + 1 < corners.size(); ++i) length += glm::distance(corners[i], corners[i + 1]);
  EXPECT_GT(length, glm::distance(boulevard, nextStreet));
  EXPECT_LT(length, 540) << "the route should follow the grid of streets";
  EXPECT_NE(Navigation::Route(boulevard, {-560, 85.2f, -300}, corners, Navigation::Area("Tier0")),
            RouteStatus::Complete)
      << "the other area is closed";
  EXPECT_EQ(Navigation::Area("Tier9"), 0u);
}

}  // namespace
