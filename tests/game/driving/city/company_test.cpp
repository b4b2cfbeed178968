// Checks how many cars and people are in view for a player who stands beside a street of the built city.
#include <gtest/gtest.h>

#include "tests/game/driving/city/StreetWatch.h"

namespace {

struct StreetCompany : testing::Test, StreetWatch {};

TEST_F(StreetCompany, CarsAndPeopleAreInViewOfAStandingPlayer) {
  const vec2 positions[] = {{96, 520}, {405, 200}, {128, 955}, {232, 1154}};
  for (const vec2 near : positions) {
    SCOPED_TRACE(fmt::format("at {:.0f} {:.0f}", near.x, near.y));
    const auto [position, heading] = PoseOnStreet(near);
    StandAt(position, heading, 180);
    EXPECT_GE(cars.Mean(), 8);
    EXPECT_GE(people.Mean(), 10);
    EXPECT_LT(std::max(cars.longest, people.longest), 10) << "seconds with nobody in view";
    EXPECT_EQ(cars.popIns + people.popIns, 0) << "popped in or out in view";
    EXPECT_LT(jams.carSeconds, 180);
  }
}

}  // namespace
