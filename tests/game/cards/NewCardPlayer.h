#pragma once
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/save/files/FileSave.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "tests/StepUntil.h"

// A new player of the card game, with the content that comes with the program. For tests and benchmarks.
struct NewCardPlayer {
  // Waits for files that are still being written at the end. Declared before `app`, so that it is destroyed after it.
  struct LastWrites {
    ~LastWrites() { FileSave::SaveAll(); }
  } lastWrites;
  TestApp app;
  Inventory* cards = nullptr;

  void StartUp() {
    Device::EditProfile().connectivity = Connectivity::None;
    SceneObject* program = new SceneObject("__app");
    QvGameManager* manager = program->Add<QvGameManager>();
    program->Add<AssetManager>();
    app.Step();
    manager->allowOfflineMode = manager->IsOfflineMode = true;
    manager->SetStage(LoadingStage::AssetBundleInit);
    if (!StepUntil(app, [] { return AssetManager::AssetBundlesReady(); }))
      throw std::runtime_error("the bundles can't be loaded");
    Load();
  }
  void Load() {
    Files::FinishWriting();                        // as main() does
    (new SceneObject("Player"))->Add<UserData>();  // also loads the cards
    cards = Inventory::Instance();
    app.Step();
  }
  const PlayerInfoStatic& Card(int id) const { return *cards->GetPlayerInfoStatic(id); }
};
