#pragma once
#include <gtest/gtest.h>

#include "game/cards/record/player/UserData.h"
#include "game/shared/save/files/FileSave.h"
#include "game/shared/save/files/FileSerializer.h"

// A new player of the card game, with an empty data folder.
struct PlayerRecord : testing::Test {
  TestApp app;
  UserData* player = nullptr;

  void SetUp() override { Load(); }
  void Load() { player = (new SceneObject("Card player"))->Add<UserData>(); }
  // Drops the save data from memory and loads it again, as the next run does.
  void Restart() {
    Destroy(player->object);
    app.Step();
    EXPECT_TRUE(FileSave::SaveAll());
    Load();
  }
  static std::string Path() {
    return StandardModules::Utils::QvFiles::FileSerializer::GetFilePath(Constants::FileType::Save);
  }
};
