#pragma once
#include <gtest/gtest.h>

#include "tests/game/driving/gameplay/MissionPlayer.h"

struct RaceFixture : testing::Test, MissionPlayer {
  void SetUp() override { StartUp(); }
};
