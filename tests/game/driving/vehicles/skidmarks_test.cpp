#include <gtest/gtest.h>

#include "game/driving/vehicles/kit/VKX_Skidmarks.h"

namespace {

TEST(SkidMarks, FormOneBandAndReplaceTheOldest) {
  TestApp app;
  VKX_Skidmarks& marks = VKX_Skidmarks::Instance();
  EXPECT_EQ(&VKX_Skidmarks::Instance(), &marks);
  const auto at = [](float z) { return vec3(0, 0, z); };
  const vec3 up(0, 1, 0);
  int last = marks.AddSkidMark(at(0), up, 1, -1);
  EXPECT_EQ(marks.AddSkidMark(at(0.1f), up, 1, last), last) << "pieces that are too short to be seen are skipped";
  for (int i = 1; i < 10000; ++i) last = marks.AddSkidMark(at(float(i)), up, 1, last);
  EXPECT_EQ(last, 9999);
  EXPECT_EQ(marks.AddSkidMark(at(9950), up, 1, last), 10000) << "the car was moved";
  app.Step();

  float farthest = 0, longest = 0;
  for (const MeshRenderer* renderer : marks.object->AllInChildren<MeshRenderer>()) {
    const std::vector<Vertex>& corners = renderer->levels[0].mesh->Data().vertices;
    for (size_t i = 0; i < corners.size(); i += 4) {
      farthest = std::max(farthest, corners[i + 2].position.z);
      longest = std::max(longest, std::abs(corners[i + 2].position.z - corners[i].position.z));
    }
  }
  EXPECT_EQ(farthest, 9999);
  EXPECT_LT(longest, 1.01f);
  EXPECT_NE(marks.AddSkidMark(at(0), up, 1, 5), 5) << "a mark that was overwritten can't be continued";
}

}  // namespace
