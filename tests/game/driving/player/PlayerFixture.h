#pragma once
#include <gtest/gtest.h>

#include "engine/platform/Files.h"
#include "game/driving/player/EnergyTimeHandler.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "tests/game/shared/save/SavedHere.h"

// A new player on this device, whose data folder is empty at first.
struct PlayerFixture : testing::Test {
  TestApp app;
  PlayerInfo* player = nullptr;

  void SetUp() override {
    SaveFileManager::TableOfContents.clear();
    (new SceneObject("__app"))->Add<SaveFileManager>();
    Load();
  }
  void Load() {
    Files::FinishWriting();  // as the program does first
    player = (new SceneObject)->Add<PlayerInfo>();
    LoadWhatIsSavedHere(app);
  }
  // The player has nothing and has done nothing yet.
  static void BecomeNew() { SaveFileManager::GetSaveFile("CarSave").OverwriteWithJson(""); }
  // Everything in memory is forgotten and read again, as by the next run.
  void Restart() {
    app.Step();
    SaveFileManager::FinishSaving();
    SaveFileManager::TableOfContents.clear();
    Destroy(player->object);
    app.Step();
    Load();
  }
};
