#pragma once
#include <gtest/gtest.h>

#include "tests/game/driving/player/NewPlayer.h"

struct PlayerFixture : testing::Test, NewPlayer {
  void SetUp() override { StartUp(); }
};
