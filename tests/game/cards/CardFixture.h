#pragma once
#include <gtest/gtest.h>

#include "game/shared/save/files/FileLoad.h"
#include "tests/game/cards/NewCardPlayer.h"

constexpr int lemonDrop = 0, fizzWagon = 1, grillBill = 8, tacoTom = 9, chipShip = 10;  // some cards

struct CardFixture : testing::Test, NewCardPlayer {
  void SetUp() override { StartUp(); }
  // Drops everything in memory and loads it again, as the next run does.
  void Restart() {
    Store();
    Forget();
    Load();
  }
  void Store() {
    app.Step();
    app.Step();
    EXPECT_TRUE(FileSave::SaveAll());
  }
  // Reads a file of the save data from the disk.
  static Json Stored(Constants::FileType file) {
    return ParseJson(FileLoad::LoadStringWithLegacyChecks(file).value_or("{}"));
  }
  void Forget() {
    Destroy(cards->object);
    Destroy(UserData::Instance->object);
    app.Step();
  }
};
