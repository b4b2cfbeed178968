#include "engine/draw/inside/Skyline.h"

#include <gtest/gtest.h>

#include "engine/scene/App.h"

using namespace engine;

namespace {

// A house 30 to 40 m ahead, 20 m wide and 12 m high, seen from the street.
TEST(Skyline, HidesObjectsBehindHouses) {
  TestApp app;
  (new SceneObject("Eye"))->transform->SetWorldPosition({0, 2, 0});
  Camera* eye = FindByName("Eye")->Add<Camera>();
  const Bounds house{{-10, 0, 30}, {10, 12, 40}};
  struct Case {
    const char* what;
    Bounds box;
    bool hidden;
  };
  const Case cases[] = {
      {"low and behind the house", {{-8, 0, 60}, {8, 10, 80}}, true},
      {"high enough to be seen above the house", {{-8, 0, 60}, {8, 30, 80}}, false},
      {"high, but far away", {{-8, 0, 150}, {8, 30, 160}}, true},
      {"partly beside the house", {{0, 0, 60}, {30, 10, 80}}, false},
      {"in front of the house", {{-5, 0, 15}, {5, 3, 20}}, false},
      {"the house itself", house, false},
      {"behind the camera", {{-8, 0, -80}, {8, 10, -60}}, false},
  };
  Skyline skyline;
  for (const float pitch : {0.f, 15.f}) {
    eye->transform->SetWorldRotation(FromEuler({pitch, 0, 0}));
    skyline.Begin(eye->GetFrustum(16 / 9.f));
    skyline.Add(house);
    skyline.Join();
    for (const Case& c : cases) EXPECT_EQ(skyline.Hides(c.box), c.hidden) << c.what << ", pitch " << pitch;
  }
  skyline.Begin(eye->GetFrustum(16 / 9.f));
  skyline.Join();
  EXPECT_FALSE(skyline.Hides(cases[0].box)) << "without a house";
}

}  // namespace
