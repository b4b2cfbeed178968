#pragma once
#include "engine/platform/Files.h"
#include "game/driving/player/EnergyTimeHandler.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "tests/game/shared/save/LocalSave.h"

// A new player. The data folder is empty at first.
struct NewPlayer {
  TestApp app;
  PlayerInfo* player = nullptr;

  void StartUp() {
    SaveFileManager::TableOfContents.clear();
    (new SceneObject("__app"))->Add<SaveFileManager>();
    Load();
  }
  void Load() {
    Files::FinishWriting();  // as the game does when it starts
    player = (new SceneObject)->Add<PlayerInfo>();
    LoadLocalSave(app);
  }
  // Resets the save data to that of a new player.
  static void BecomeNew() { SaveFileManager::GetSaveFile("CarSave").OverwriteWithJson(""); }
  // Discards everything in memory and loads it again, as the next run does.
  void Restart() {
    app.Step();
    SaveFileManager::FinishSaving();
    SaveFileManager::TableOfContents.clear();
    Destroy(player->object);
    app.Step();
    Load();
  }
};
